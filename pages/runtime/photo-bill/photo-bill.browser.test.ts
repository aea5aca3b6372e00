/*
 * Checks how a photo bill is kept per year, shared between pages and brought back, and how its
 * pictures are prepared for sending. The store, the database and the canvas are the browser's own.
 * Tests move between years with `openYear`, which makes the store write the former bill and load
 * the next. Writing through `writePhotoBill` directly goes past the store and so plays another
 * page, which the store learns of only by a message or a new load.
 */
import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { setActiveSession } from '../session/active-session';
import { emptyPhotoBill } from './photo-bill';
import { answerOf, hasPhotoBill, inPhotoBills } from './photo-bill-database';
import { readPhotoBill, writePhotoBill } from './photo-bill-records';
import {
  isPhotoBillReady,
  keepPhotoBill,
  loadPhotoBill,
  photoBillState,
  resetPhotoBill,
  updatePhotoBill,
} from './photo-bill-store';
import { photoForUpload, photoFromFile, photosSizeLabel, turnPhoto } from './photos';
import { traceBillRead } from './trace';

/**
 * Counts up over all tests, so that no test meets the record of an earlier one unless it names the
 * year.
 */
let years = 0;

/** Another year, whose bill is loaded. */
async function openYear(ledgerId = `year-${++years}`): Promise<string> {
  const session: LedgerSession = {
    apiBaseUrl: 'http://127.0.0.1:4100',
    headers: {},
    mode: 'managed_primary',
    storeId: 's1',
    ledgerId,
  };
  // The session comes first, because loadPhotoBill takes its key from the open year.
  setActiveSession(session);
  await loadPhotoBill();
  return ledgerId;
}

/**
 * Whatever `draw` leaves untouched stays transparent, which the PNG keeps.
 */
async function picture(
  width: number,
  height: number,
  draw?: (context: OffscreenCanvasRenderingContext2D) => void,
) {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d');
  if (!context) throw new Error('no canvas');
  draw?.(context);
  return canvas.convertToBlob({ type: 'image/png' });
}

beforeEach(() => openYear());
afterEach(() => {
  localStorage.clear();
  vi.restoreAllMocks();
});

test('each year has a bill of its own, which outlives the page', async () => {
  const first = await openYear();
  const photo = await photoFromFile(await picture(30, 20));
  // `scanning` belongs to the moment: the record is stored with false, as the check after
  // reopening shows.
  updatePhotoBill(bill => ({ ...bill, photos: [photo], scanning: true }));
  const second = await openYear();
  // The very same object is expected, not just an equal one: the store compares with it to tell
  // whether a loaded bill may still be shown.
  expect(photoBillState()).toBe(emptyPhotoBill);
  expect(await hasPhotoBill(second)).toBe(false);

  await openYear(first);
  const [kept] = photoBillState().photos;
  expect(photoBillState().scanning).toBe(false);
  expect(kept).toMatchObject({ id: photo.id, width: 30, height: 20 });
  // The old URL was revoked when the year was put away, and reading the record makes a new one for
  // the stored picture.
  expect(kept?.url).not.toBe(photo.url);
  expect((await fetch(kept?.url ?? '')).ok).toBe(true);

  resetPhotoBill();
  // Writing an empty bill deletes its record, so the year counts as having none.
  await keepPhotoBill();
  expect(await hasPhotoBill(first)).toBe(false);
});

test('a page that changed nothing leaves alone what another has written since', async () => {
  const year = await openYear();
  const photo = await photoFromFile(await picture(3, 2));
  // The store knows nothing of this write and has no change of its own, so the `pagehide` below
  // must not put its empty bill over it.
  await writePhotoBill(year, { ...emptyPhotoBill, photos: [photo] });
  window.dispatchEvent(new Event('pagehide'));
  await keepPhotoBill();
  expect(await hasPhotoBill(year)).toBe(true);

  // Now there is a change to keep, and hiding the page writes it without waiting for the timer.
  // The turned photo has a picture key of its own, ending in `:1`.
  updatePhotoBill(bill => ({ ...bill, photos: [{ ...photo, turns: 1 }] }));
  window.dispatchEvent(new Event('pagehide'));
  await keepPhotoBill();
  expect((await readPhotoBill(year))?.photos).toMatchObject([{ id: photo.id, turns: 1 }]);
});

test('a bill that goes on in another tab goes on in this one, and what is saved there is gone here', async () => {
  const year = await openYear();
  const photo = await photoFromFile(await picture(3, 2));
  // A second channel object is needed, since the store's own would not hear what it posts itself.
  const other = new BroadcastChannel('zarvo-photo-bill');
  onTestFinished(() => other.close());
  await writePhotoBill(year, { ...emptyPhotoBill, photos: [photo], unseen: true });
  other.postMessage(year);
  await expect.poll(photoBillState).toMatchObject({ photos: [{ id: photo.id }], unseen: true });
  await writePhotoBill(year, emptyPhotoBill);
  other.postMessage(year);
  await expect.poll(photoBillState).toBe(emptyPhotoBill);
});

test('what is done while the bill loads wins over it, and a record of another form is as none', async () => {
  // The store writes version 2, so this record is passed over although the rest of its form fits.
  const old = { ...emptyPhotoBill, unseen: true, version: 1 };
  await inPhotoBills('readwrite', bills => answerOf(bills.put(old, 'old')));
  await openYear('old');
  expect(photoBillState()).toBe(emptyPhotoBill);

  const photo = await photoFromFile(await picture(3, 2));
  await writePhotoBill('late', { ...emptyPhotoBill, photos: [photo] });
  // Not awaited on purpose: the call has begun the load when it returns, but the record isn't read
  // yet.
  const opened = openYear('late');
  expect(isPhotoBillReady()).toBe(false);
  // A change during the load wins as a whole. The loaded bill is dropped with its photo, not
  // merged, and the page's own state is written later.
  updatePhotoBill(bill => ({ ...bill, failed: { key: 'k', photos: '', message: 'mine' } }));
  await opened;
  expect(photoBillState()).toMatchObject({ photos: [], failed: { message: 'mine' } });
  // Without photos, code, header or a read there is no bill to keep.
  await expect.poll(() => hasPhotoBill('late')).toBe(false);
});

// The longer side is brought down to 2048: 4000 by 3000 is scaled by 0.512 to 2048 by 1536.
// Smaller pictures aren't enlarged, and a quarter turn swaps the sides.
test.each([
  { source: [4000, 3000], turns: 0, sent: [2048, 1536] },
  { source: [4000, 3000], turns: 1, sent: [1536, 2048] },
  { source: [1000, 800], turns: 0, sent: [1000, 800] },
] as const)('a picture of $source turned $turns times is sent as $sent', async ({ source, turns, sent }) => {
  let photo = await photoFromFile(await picture(source[0], source[1]));
  for (let turn = 0; turn < turns; turn += 1) photo = await turnPhoto(photo);
  expect([photo.width, photo.height, photo.turns]).toEqual([...sent, turns]);
});

test('a photo that the camera took on its side stands upright', async () => {
  const lying = await photoFromFile(await picture(40, 20));
  // The cut falls behind the two bytes that open every JPEG, where the note can be put in without
  // touching the picture data.
  const [start, rest] = [lying.blob.slice(0, 2), lying.blob.slice(2)];
  // What cameras write in front: the picture's right side is its top.
  const note = [0xff, 0xe1, 0, 34, ...new TextEncoder().encode('Exif\0\0MM\0*'), 0, 0, 0, 8, 0, 1];
  const orientation = [0x01, 0x12, 0, 3, 0, 0, 0, 1, 0, 6, 0, 0, 0, 0, 0, 0];
  const photo = await photoFromFile(new Blob([start, new Uint8Array([...note, ...orientation]), rest]));
  expect([photo.width, photo.height]).toEqual([20, 40]);
});

test('a photo is turned clockwise, on white, and four turns bring it back', async () => {
  // A red square in the upper left corner of a transparent picture, 40 by 20.
  const red = await picture(40, 20, context => {
    context.fillStyle = '#f00';
    context.fillRect(0, 0, 10, 10);
  });
  const first = await photoFromFile(red);
  const turned = await turnPhoto(first);
  // A clockwise turn takes the square to the upper right of a picture 20 wide, to x from 10 to 20,
  // so (15, 5) is red. The point (5, 5) was transparent and must now be white. The bounds leave
  // room for loss in compression.
  expect(await greenAt(turned.blob, 15, 5)).toBeLessThan(30);
  expect(await greenAt(turned.blob, 5, 5)).toBeGreaterThan(225);
  let back = turned;
  // Three more turns make four, and `turns` is back at 0 instead of 4.
  for (let turn = 0; turn < 3; turn += 1) back = await turnPhoto(back);
  expect(back).toMatchObject({ id: first.id, turns: 0, width: 40, height: 20 });
});

/**
 * Green tells white (255) from red and also from black (both 0), which transparent parts could
 * turn into without a white ground.
 */
async function greenAt(blob: Blob, x: number, y: number): Promise<number | undefined> {
  const bitmap = await createImageBitmap(blob);
  const context = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d');
  context?.drawImage(bitmap, 0, 0);
  return context?.getImageData(x, y, 1, 1).data[1];
}

test('a damaged picture is refused in words that say what to do', async () => {
  const whole = await picture(40, 20, context => context.fillRect(0, 0, 10, 10));
  // Thirty bytes are too few for a picture, whatever the name and type claim.
  const refused = photoFromFile(new File([whole.slice(0, 30)], 'bill.jpg', { type: 'image/jpeg' }));
  await expect(refused).rejects.toThrow('This file is damaged, or not a picture. Take the photo again');
});

test('a photo that stays too large is made smaller, three times at most', async () => {
  // Noise hardly compresses, so the photo stays large even at the greatest size allowed.
  const noise = await picture(2048, 2048, context => {
    const image = context.createImageData(2048, 2048);
    // A view on the same buffer, in which one number is a whole pixel of four bytes.
    const words = new Uint32Array(image.data.buffer);
    let seed = 1;
    for (let index = 0; index < words.length; index += 1) {
      // The fixed seed and 32-bit arithmetic give the same noise in each run, which the exact size
      // below depends on.
      seed = (Math.imul(seed, 1664525) + 1013904223) | 0;
      // Sets the highest byte, the opacity on little-endian machines, so that no pixel is
      // see-through.
      words[index] = seed | 0xff000000;
    }
    context.putImageData(image, 0, 0);
  });
  const photo = await photoFromFile(noise);
  expect([photo.width, photo.height]).toEqual([1258, 1258]);
  const { data } = await photoForUpload(photo);
  // Base64 with padding rounds up to whole groups: 10 bytes would make 16 characters.
  expect(data.length).toBe(Math.ceil(photo.blob.size / 3) * 4);
  expect(photosSizeLabel([photo])).toBe(`${Math.round(photo.blob.size / 1000)} KB`);
});

test('steps of a read are kept only once somebody asks for them, the last 500', () => {
  vi.spyOn(console, 'groupCollapsed').mockReturnValue();
  vi.spyOn(console, 'log').mockReturnValue();
  traceBillRead('unseen');
  localStorage.setItem('zarvo.debug.billRead', '1');
  // These are 501 steps, from 0 to 500, one more than is kept, so step 0 falls out and step 1
  // comes first.
  for (let step = 0; step <= 500; step += 1) traceBillRead(`step ${step}`, { step });
  expect(window.__billReadTrace).toHaveLength(500);
  expect(window.__billReadTrace?.[0]).toMatchObject({ step: 'step 1', data: { step: 1 } });
  expect(JSON.parse(window.__billReadTraceText?.() ?? '')).toEqual(window.__billReadTrace);
});
