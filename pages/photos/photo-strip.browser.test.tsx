/*
 * Drives `PhotoStrip` in a real browser against the real photo store. `Strip` joins the two, and
 * `showStrip` empties the store, renders and returns helpers that put files into the strip's
 * inputs and read the result back. Pictures differ only in width, so a list of widths tells which
 * photos there are and in what order. The store and `onAdded` outlive a test, so each test has to
 * begin with `showStrip`.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '~/app/page.css';
import {
  photoBillState,
  resetPhotoBill,
  updatePhotoBill,
  usePhotoBill,
} from '~/runtime/photo-bill/photo-bill-store';
import { accessibilityFaults } from '~/testing/accessibility';
import { emptyPicture } from '~/testing/photographed-bill';
import { PhotoStrip } from './photo-strip';
import type { ChangePhotos } from './strip/use-add-photos';

/** A picture that is told by its width. */
const file = (width: number) => emptyPicture(width, 100);

const onAdded = vi.fn();

function Strip() {
  const { photos } = usePhotoBill();
  // The change is applied to the list the store holds at that moment, not to the `photos` of this
  // render, so photos that come in one after the other don't overwrite each other.
  const change = (by: ChangePhotos) => updatePhotoBill(bill => ({ ...bill, photos: by(bill.photos) }));
  return <PhotoStrip photos={photos} onChange={change} what="bill" max={4} onAdded={onAdded} />;
}

async function showStrip() {
  onAdded.mockReset();
  resetPhotoBill();
  const screen = await render(<Strip />);
  const give = async (input: string, ...widths: number[]) => {
    const field = screen.container.querySelector<HTMLInputElement>(input);
    // An input's `files` takes a `FileList` and no array, and a `DataTransfer` is the way to build
    // one.
    const files = new DataTransfer();
    for (const width of widths) files.items.add(await file(width));
    if (!field) throw new Error(`no ${input}`);
    field.files = files.files;
    // Setting `files` from a script fires no event, so it is sent by hand. It has to bubble, since
    // React listens at the root.
    field.dispatchEvent(new Event('change', { bubbles: true }));
  };
  return {
    screen,
    // Reads the store afresh at each call, so the function itself can be handed to `expect.poll`.
    widths: () => photoBillState().photos.map(({ width }) => width),
    choose: (...widths: number[]) => give('[multiple]', ...widths),
    /** What comes back from the camera. */
    photograph: (...widths: number[]) => give('[capture]', ...widths),
    // The place is part of the group's name, so finding `2 of 4` also proves which photo is shown.
    group: (text: string) => screen.getByRole('group', { name: `Photos of the bill, ${text}` }),
  };
}

test('photos come in the order given, as many as there is room for, and one can be taken again', async () => {
  const { screen, widths, choose, photograph, group } = await showStrip();
  await expect.element(screen.getByRole('button', { name: 'Photograph the bill' })).toBeEnabled();
  await choose(10, 20, 30);
  await expect.element(group('3 of 3')).toBeVisible();
  expect(widths()).toEqual([10, 20, 30]);

  // Three photos are in and the most is 4, so only 40 still fits; 50 and 60 are dropped with a
  // message.
  await choose(40, 50, 60);
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Read at most 4 photos at a time.');
  await expect.poll(widths).toEqual([10, 20, 30, 40]);
  await expect.element(screen.getByRole('button', { name: 'Take another' })).toBeDisabled();

  await screen.getByRole('button', { name: 'Photo 2' }).click();
  await screen.getByRole('button', { name: 'Retake' }).click();
  // A retake replaces one photo: 25 takes the place of 20, 26 is left out, and the strip stays at
  // the second photo.
  await photograph(25, 26);
  await expect.poll(widths).toEqual([10, 25, 30, 40]);
  await expect.element(group('2 of 4')).toBeVisible();
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
  // Calls come in the order of adding, not of place, so the retaken 25 is last although it stands
  // second.
  expect(onAdded.mock.calls.map(([photo]) => photo.width)).toEqual([10, 20, 30, 40, 25]);
});

test('keys, buttons and fingers leaf through the photos, and the last one shows when the current one goes', async () => {
  const { screen, widths, choose, group } = await showStrip();
  await choose(10, 20, 30);
  await expect.element(group('3 of 3')).toBeVisible();
  group('3 of 3').element().focus();
  // Leafing wraps around: from index 2 a step right gives (2 + 1 + 3) % 3 = 0. Two steps left then
  // go by way of index 2 to index 1.
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(group('1 of 3')).toHaveFocus();
  await userEvent.keyboard('{ArrowLeft}{ArrowLeft}');
  await expect.element(group('2 of 3')).toHaveFocus();

  // The element is kept, since its name changes with the photo and the locator would then no
  // longer match.
  const view = group('2 of 3').element();
  const swipe = (aside: number, down: number) => {
    view.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, clientX: 200, clientY: 100 }));
    const end = { bubbles: true, clientX: 200 + aside, clientY: 100 + down };
    view.dispatchEvent(new PointerEvent('pointerup', end));
  };
  // Neither a short move nor a steep one leafs. The third swipe goes as far aside as the second
  // but less far down, and it does.
  swipe(-30, 0);
  swipe(-50, 40);
  await expect.element(group('2 of 3')).toBeVisible();
  swipe(-50, 20);
  await expect.element(group('3 of 3')).toBeVisible();

  await screen.getByRole('button', { name: 'Turn' }).click();
  // A turn swaps the sides, so the picture of 30 by 100 becomes 100 wide.
  await expect.poll(widths).toEqual([10, 20, 100]);
  // The focus is still on Turn after the click. The second press may come while the first picture
  // is being made; it has to build on that one to reach 3 turns.
  await userEvent.keyboard('{Enter}{Enter}');
  await expect.poll(() => photoBillState().photos.map(({ turns }) => turns)).toEqual([0, 0, 3]);
  // The position stays at index 2 while only two photos are left, so the strip shows the lower of
  // 2 and 1: the second photo.
  await screen.getByRole('button', { name: 'Remove' }).click();
  await expect.element(group('2 of 2')).toBeVisible();

  expect(await accessibilityFaults()).toEqual([]);
  await screen.getByRole('button', { name: 'View' }).click();
  const dialog = screen.getByRole('dialog', { name: 'Photo 2 of 2' });
  await expect.element(dialog.getByAltText('Photo 2 of the bill, full size')).toBeVisible();
  await dialog.getByRole('button', { name: 'Next' }).click();
  await expect.element(screen.getByRole('dialog', { name: 'Photo 1 of 2' })).toBeVisible();
});

test('a pasted picture is added unless it is pasted into a field, and what is no picture is told', async () => {
  const { screen, widths } = await showStrip();
  const paste = (target: Element, ...files: File[]) => {
    const clipboardData = new DataTransfer();
    for (const one of files) clipboardData.items.add(one);
    // Without `cancelable`, `preventDefault` would have no effect and the helper would return
    // false even for a paste that was taken.
    const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
    target.dispatchEvent(event);
    return event.defaultPrevented;
  };
  const field = screen.container.appendChild(document.createElement('input'));
  expect(paste(field, await file(10))).toBe(false);
  expect(paste(document.body)).toBe(false);
  expect(paste(document.body, await file(20))).toBe(true);
  await expect.poll(widths).toEqual([20]);
  // A file of another type raises no alert, while one that is called a PNG but holds no picture
  // does.
  paste(document.body, new File(['%PDF'], 'a.pdf', { type: 'application/pdf' }));
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
  paste(document.body, new File(['nothing'], 'a.png', { type: 'image/png' }));
  await expect.element(screen.getByRole('alert')).toBeVisible();
  expect(widths()).toEqual([20]);
});
