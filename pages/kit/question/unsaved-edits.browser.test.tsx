/*
 * Runs the places screen in a real browser and checks the question that guards unsaved edits. The
 * tests make an edit, try to leave through the router or the browser's history, and then look at
 * the path, the focus and the cells. Along the way they check that keys typed too soon do not
 * answer the question.
 */
import { createBrowserHistory, type RouterHistory } from '@tanstack/react-router';
import { listPackings } from '@zarvo/native-contract/books/packings/packings';
import { listPlaces } from '@zarvo/native-contract/books/places/places';
import { afterEach, expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '~/app/page.css';
import { answered } from '~/testing/answered';
import { keysArrive } from '~/testing/keys-arrive';
import { closeApp, openApp } from '~/testing/open-app';

afterEach(closeApp);

const question = () => page.getByRole('alertdialog');

/**
 * Returns only once the row is visible and keys arrive, so a test can type at once. `isDirty`
 * reads the latest tab update that mentions `dirty` and skips those that do not.
 */
async function openPlaces(history?: RouterHistory) {
  const open = await openApp('/accounts/places', {
    ...(history && { history }),
    answers: [
      answered(listPlaces, { data: [{ id: 'p1', name: 'TENALI' }] }),
      answered(listPackings, { data: [] }),
    ],
  });
  await expect.element(page.getByRole('gridcell', { name: 'TENALI' })).toBeVisible();
  await keysArrive();
  const isDirty = () => open.tabs.update.mock.calls.findLast(([{ dirty }]) => dirty !== undefined)?.[0].dirty;
  return { ...open, isDirty };
}

/** Keys that come at once belong to the next screen. */
async function answer(keys: string) {
  // Waits for the question to stand before the keys and to be gone after them, so the next step
  // never meets an old one.
  await expect.element(question()).toBeVisible();
  await userEvent.keyboard(`{Pause}${keys}`);
  await expect.element(question()).not.toBeInTheDocument();
}

test('whoever leaves edits is asked, and keys typed for the next screen are no answer', async () => {
  const { path, isDirty, router } = await openPlaces();
  // Not awaited: the move is held until the question is answered.
  const leave = () => void router.navigate({ to: '/stock/packings' });
  await userEvent.keyboard('Guntur{Enter}');
  await expect.poll(isDirty).toBe(true);

  leave();
  // None of these keys may answer: the letters and digits are kept from the page, and the Enter
  // comes too soon after them. The later Enter falls on Cancel, which has the initial focus.
  await userEvent.keyboard('500ml{Enter}');
  await expect.element(question()).toHaveTextContent('This screen has unsaved changes. Leave and lose them?');
  await answer('{Enter}');
  expect(path()).toBe('/accounts/places');
  await expect.element(page.getByRole('grid')).toHaveFocus();
  await expect.element(page.getByRole('gridcell')).toHaveTextContent('GUNTUR');
  await expect
    .element(page.getByText("What you typed for the next screen wasn't taken.").first())
    .toBeVisible();

  // The field of a cell is gone by the time that the question is answered.
  await userEvent.keyboard('{F9}Repalle');
  leave();
  await answer('{Enter}');
  await expect.element(page.getByRole('grid')).toHaveFocus();
  await expect.element(page.getByRole('gridcell', { name: 'REPALLE' })).toBeVisible();

  leave();
  await expect.element(question()).toBeVisible();
  await answer('{Alt>}x{/Alt}');
  await expect.poll(path).toBe('/stock/packings');
  await expect.poll(isDirty).toBe(false);
});

test('half a second between two keys is a slow hand, and not somebody who has read the question', async () => {
  const { router } = await openPlaces();
  await userEvent.keyboard('Guntur{Enter}');
  void router.navigate({ to: '/stock/packings' });
  await expect.element(question()).toBeVisible();
  const askedAt = performance.now();
  // Sets the event's time by hand, so no real waiting is needed, and tells whether the question
  // swallowed the key.
  const isKept = (key: string, afterMs: number) => {
    const press = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
    Object.defineProperty(press, 'timeStamp', { value: askedAt + afterMs });
    document.activeElement?.dispatchEvent(press);
    return press.defaultPrevented;
  };
  // The 5 raises the pause that is needed from 300 ms to `REST_MS`, so Enter 500 ms later is still
  // swallowed. Shift follows after 1000 ms of rest and passes.
  expect([isKept('5', 500), isKept('Enter', 1000), isKept('Shift', 2000)]).toEqual([true, true, false]);
  await answer('{Escape}');
});

test('the way back in the history asks too, and leads on to where it goes', async () => {
  const address = location.href;
  const history = createBrowserHistory();
  // The test moves the page's real address, which has to be put back for whatever runs next.
  onTestFinished(() => {
    history.destroy();
    window.history.replaceState(null, '', address);
  });
  for (const path of ['/stock/packings', '/accounts/places']) {
    history.push(path);
    // Writes each push to the browser at once, so that there are two entries and one step back
    // leads to the packings.
    history.flush();
  }
  const { path } = await openPlaces(history);
  // What is still being typed counts as well.
  await userEvent.keyboard('Gun');
  window.history.back();
  await expect.element(question()).toBeVisible();
  // The browser has already stepped back, and is returned to this address before the question
  // appears.
  expect(location.pathname).toBe('/accounts/places');
  await answer('{Escape}');
  await expect.element(page.getByRole('gridcell')).toHaveTextContent('GUN');
  window.history.back();
  // Agreeing repeats the same step of -1, this time past the blocker.
  await question().getByRole('button', { name: 'Leave' }).click();
  await expect.poll(path).toBe('/stock/packings');
  await expect.element(page.getByRole('heading', { name: 'Packings' })).toBeVisible();
});
