/*
 * Tests reading shared files at two levels: `readSharedPages` alone with PDFs built here by hand,
 * and the whole screen with a scripted shop, from choosing a company to the finished set of
 * photos. The PDFs are written as text so that each test decides the pages, the codes on them and
 * the trailer. Bill and shop are global state, which is reset after each test.
 */
import encodeQR from 'qr';
import { afterEach, expect, test, vi } from 'vitest';
import '~/app/page.css';
import { startSharedFileIntake } from '~/runtime/host/shared-files';
import { photoBillState, resetPhotoBill } from '~/runtime/photo-bill/photo-bill-store';
import { activeSession, setActiveSession } from '~/runtime/session/active-session';
import { authorityOf, storeOf } from '~/stores/testing/sample-stores';
import { forgetShop, HERE, scriptShop, showInPage } from '~/stores/testing/scripted-shop';
import { holdPhone } from '~/testing/hold-phone';
import { einvoiceToken, emptyPicture } from '~/testing/photographed-bill';
import { readSharedPages } from './read-shared-pages';
import { Screen } from './screen';

afterEach(async () => {
  resetPhotoBill();
  await forgetShop();
});

/** A4 pages, each with what is drawn on it; a trailer may say more of the document. */
function pdf(pages: readonly string[], trailer = ''): File {
  // An object's number is its place in this list plus one: 1 is the catalog, 2 the page tree, then
  // two for each page. Page 0 is object 3 with its drawing in 4, page 1 is 5 with 6. Adding an
  // object in front would break these references.
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    `<</Type/Pages/Count ${pages.length}/Kids[${pages.map((_, index) => `${2 * index + 3} 0 R`).join(' ')}]>>`,
    ...pages.flatMap((drawing, index) => [
      `<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents ${2 * index + 4} 0 R>>`,
      `<</Length ${drawing.length}>>stream\n${drawing}\nendstream`,
    ]),
  ];
  // Where each object starts, in characters. These equal bytes only while the text is plain ASCII,
  // so drawings and trailers must stay within it.
  const offsets: number[] = [];
  let text = '%PDF-1.4\n';
  for (const [index, object] of objects.entries()) {
    offsets.push(text.length);
    text += `${index + 1} 0 obj\n${object}\nendobj\n`;
  }
  // Each entry of the cross-reference table must be exactly 20 bytes long, which is why there is a
  // space before the line break.
  const places = offsets.map(offset => `${String(offset).padStart(10, '0')} 00000 n \n`).join('');
  // One more than the objects, for the free entry 0 that heads the table.
  const size = objects.length + 1;
  const table = `xref\n0 ${size}\n0000000000 65535 f \n${places}`;
  // `text.length` is evaluated before the addition takes effect, so it is the position where the
  // table starts, as `startxref` requires.
  text += `${table}trailer\n<</Size ${size}/Root 1 0 R${trailer}>>\nstartxref\n${text.length}\n%%EOF`;
  return new File([text], 'bill.pdf', { type: 'application/pdf' });
}

/** In the drawing language of PDFs: 4 cm wide, at the top of the page. */
function drawnCode(text: string): string {
  const rows = encodeQR(text, 'raw', { ecc: 'low' });
  // 113 points are 4 cm at 72 points to the inch, shared among the code's rows.
  const side = 113 / rows.length;
  // The y axis of a PDF points upwards, so later rows get smaller values. Each dark module is a
  // rectangle, and the one `f` at the end fills them all.
  const dots = rows.flatMap((row, y) =>
    row.flatMap((isDark, x) => (isDark ? `${400 + x * side} ${780 - y * side} ${side} ${side} re` : [])),
  );
  return `${dots.join('\n')}\nf`;
}

const given = (...files: File[]) => files.map(file => async () => file);

test('pages and pictures become photos, six at most, with the first code of an e-invoice', async () => {
  const said: string[] = [];
  const bill = pdf([drawnCode('upi://pay'), drawnCode(einvoiceToken())]);
  const picture = await emptyPicture(30, 20);
  // The two-page bill and three pictures take five of six places. The four-page PDF gets one page
  // in, and the last picture none: 2 + 3 + 4 + 1 = 10 seen, less 6 taken, leaves 4 out.
  const files = given(bill, picture, picture, picture, pdf(['', '', '', '']), picture);
  const { photos, qr, leftOut } = await readSharedPages(files, text => said.push(text));
  // The pictures keep their height of 20, so the order of heights shows which places came from
  // PDFs.
  expect(photos.map(({ height }) => height)).toEqual([2048, 2048, 20, 20, 20, 2048]);
  expect([qr?.number, leftOut]).toEqual(['GC/26-27/0418', 4]);
  expect(said).toContain('Drawing the pages of bill.pdf…');
});

test.each([
  [
    'locked',
    pdf(
      [''],
      '/Encrypt<</Filter/Standard/V 1/R 2/P -4/O(12345678901234567890123456789012)/U(12345678901234567890123456789012)>>/ID[(a)(a)]',
    ),
    /locked with a password/,
  ],
  ['damaged', new File(['%PDF-1.4 and nothing more'], 'a.pdf', { type: 'application/pdf' }), /damaged/],
  ['empty', pdf([]), /no pages to read/],
])('a PDF that is %s is told in a sentence', async (_, file, sentence) => {
  await expect(readSharedPages(given(file), () => undefined)).rejects.toThrow(sentence);
});

test('a shared file waits for its company, whose books open, and becomes a bill from photos', async () => {
  await holdPhone();
  const authority = authorityOf({ primary_device_id: HERE, primary_label: 'Phone' });
  const { bridge } = scriptShop({
    stores: [
      storeOf({ authority }),
      storeOf({ authority, store_id: 'annapurna', trade_name: 'Annapurna Seeds' }),
    ],
  });
  const clearSharedFiles = vi.fn(async () => undefined);
  const bytes = new Uint8Array(await (await emptyPicture(30, 20)).arrayBuffer());
  Object.assign(bridge, {
    sharedFiles: async () => ({
      id: 'a',
      files: [{ name: 'bill.png', mimeType: 'image/png', size: 1_240_000 }],
      skipped: 0,
    }),
    readSharedFile: async () => btoa(String.fromCharCode(...bytes)),
    clearSharedFiles,
  });
  startSharedFileIntake(() => undefined);
  // The session starts in the other company's books, so the choice below has to switch them.
  setActiveSession(await bridge.openLedger({ storeId: 'lakshmi', ledgerId: 'year-25', mode: 'local' }));
  const { router, screen } = await showInPage(<Screen />);
  await expect.element(screen.getByRole('listitem')).toHaveTextContent(/bill\.png.*Picture, 1\.2 MB/);
  await screen.getByRole('button', { name: /^Annapurna Seeds/ }).click();
  await expect.poll(() => activeSession()?.storeId).toBe('annapurna');

  const bill = screen.getByRole('button', { name: /^Purchase bill/ });
  // Focus comes only once reading is allowed, so this also waits until the books are open and the
  // button works.
  await expect.element(bill).toHaveFocus();
  await bill.click();
  // Its code is looked for first, by a reader that has to start.
  await expect
    .poll(() => router.state.location.pathname, { timeout: 30_000 })
    .toBe('/transactions/invoice-inward/photos');
  expect(photoBillState().photos).toHaveLength(1);
  expect(clearSharedFiles).toHaveBeenCalledExactlyOnceWith({ id: 'a' });
  await expect.element(screen.getByText('No shared file is waiting.')).toBeVisible();
});
