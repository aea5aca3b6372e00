/*
 * Checks in a real browser that keys and clicks made while an entry is being saved or a screen is
 * loading are held back and arrive later, in order, where they belong. A test typically focuses
 * the shared field, starts one of the holds of `keysAhead`, types through `userEvent`, then plays
 * or releases what waits and looks at which element got it. The field, the page's address and
 * `keysAhead` itself are shared by all tests, so what one leaves behind would reach the next
 * unless it is cleared. Results are polled where the test doesn't wait for the playing to end.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { keysAhead, typeAheadOf } from './keys-ahead';
import { watchReading } from './typed-on';

const address = location.href;
const field = document.createElement('input');

// Held keys are dropped before the field is cleared, so that none is left to be written into the
// next test. The address is put back because tests change it.
afterEach(() => {
  keysAhead.drop();
  field.value = '';
  field.remove();
  history.replaceState(null, '', address);
});

/** As a busy computer does, until the test ends. */
function drawSlowly(): void {
  // The real function is taken before the stub replaces it; otherwise the stub would call itself
  // and never draw.
  const draw = requestAnimationFrame;
  vi.stubGlobal('requestAnimationFrame', (act: FrameRequestCallback) => setTimeout(() => draw(act), 150));
  onTestFinished(() => void vi.unstubAllGlobals());
}

test('keys wait for the next entry only on its own screen', async () => {
  document.body.append(field);
  field.focus();
  keysAhead.hold();
  await userEvent.keyboard('urea');
  expect(field.value).toBe('');
  // Only the address changes: the field stays in the page and keeps the focus. So "dap" alone in
  // it shows that the hold has ended and that "urea" didn't come along.
  history.replaceState(null, '', '/elsewhere');
  await userEvent.keyboard('dap');
  expect(field.value).toBe('dap');
});

test('what is typed while a save leads to another screen waits for that one, with all of its parts', async () => {
  document.body.append(field);
  field.focus();
  await typeAheadOf(() => userEvent.keyboard('neem'));
  history.replaceState(null, '', '/next');
  // This second hold begins before `arrive`, so " gold" still waits although the screen is there.
  // Only `listsLoaded` lets both parts go, in the order they were typed.
  const listsLoaded = keysAhead.holdForScreen();
  keysAhead.arrive();
  await userEvent.keyboard(' gold');
  expect(field.value).toBe('');
  listsLoaded();
  await expect.poll(() => field.value).toBe('neem gold');
});

test('a save that ends after its user has left drops nothing of what is typed for the next screen', async () => {
  document.body.append(field);
  field.focus();
  const dropKeys = keysAhead.hold();
  keysAhead.holdForRoute();
  await userEvent.keyboard('neem');
  // The first hold ends after `holdForRoute` has taken over, so ending it must leave "neem" in
  // place for `arrive`.
  dropKeys();
  keysAhead.arrive();
  await expect.poll(() => field.value).toBe('neem');
});

test('on a busy computer, too, a held key waits for the field that the one before it leads to', async () => {
  const next = document.createElement('input');
  document.body.append(field, next);
  onTestFinished(() => next.remove());
  drawSlowly();
  // Enter moves the focus only in a slowed frame, at least 150 ms later. A "b" played sooner would
  // end up in the first field, as "ab".
  field.addEventListener(
    'keydown',
    ({ key }) => key === 'Enter' && requestAnimationFrame(() => next.focus()),
  );
  field.focus();
  keysAhead.hold();
  await userEvent.keyboard('a{Enter}b');
  void keysAhead.play();
  await expect.poll(() => [field.value, next.value]).toEqual(['a', 'b']);
});

test('keys that are on their way to their field all arrive, however long they take', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  document.body.append(field);
  field.focus();
  keysAhead.hold();
  await userEvent.keyboard('neem');
  void keysAhead.play();
  // Each poll moves the faked clock on by 10 seconds, so a time limit that still ran during the
  // writing would soon cut the word short.
  const written = () => {
    vi.advanceTimersByTime(10_000);
    return field.value;
  };
  await expect.poll(written).toBe('neem');
});

test('keys that were held tell when they were typed, so that a busy computer joins and parts no words', async () => {
  const typedAt: number[] = [];
  field.addEventListener('keydown', ({ timeStamp }) => typedAt.push(timeStamp));
  document.body.append(field);
  field.focus();
  keysAhead.hold();
  await userEvent.keyboard('ng{Pause}1');
  void keysAhead.play();
  await expect.poll(() => field.value).toBe('ng1');
  const [first = 0, second = 0, third = 0] = typedAt;
  // Gaps are compared, as the times themselves differ from run to run: the second press comes 20
  // ms after the first, the third 980 ms after the second.
  expect([second - first, third - second].map(Math.round)).toEqual([20, 980]);
});

test('a held Tab leads from the page itself to its first field', async () => {
  document.body.append(field);
  // Nothing has been focused here, so "urea" can only reach the field if the played Tab moves the
  // focus there.
  keysAhead.hold();
  await userEvent.keyboard('{Tab}urea');
  await keysAhead.play();
  expect(field.value).toBe('urea');
});

test('keys that go through the choices of a select do so, too, when they were held', async () => {
  const select = document.createElement('select');
  select.append(...['Cash', 'Petty Cash', 'Safe'].map(name => new Option(name)));
  document.body.append(select);
  onTestFinished(() => select.remove());
  const chosen: string[] = [];
  select.addEventListener('change', () => chosen.push(select.value));
  select.focus();
  keysAhead.hold();
  await userEvent.keyboard('{ArrowDown}{End}{ArrowDown}{ArrowUp}{Home}');
  void keysAhead.play();
  // Five keys make four changes: from Cash down to Petty Cash, End to Safe, down again stays on
  // Safe and tells nothing, up to Petty Cash, Home to Cash.
  await expect.poll(() => chosen).toEqual(['Petty Cash', 'Safe', 'Petty Cash', 'Cash']);
});

test.each([
  ['opens a menu at once where nothing else was typed', '', ['1']],
  ['keeps its place behind what was typed', 'ne', []],
])('a menu key that comes while an entry is being saved %s', async (_, typed, atOnce) => {
  const pressed: string[] = [];
  field.addEventListener('keydown', ({ key }) => key !== 'Alt' && pressed.push(key));
  document.body.append(field);
  field.focus();
  const { release } = keysAhead.holdForSave();
  await userEvent.keyboard(`${typed}{Alt>}1{/Alt}`);
  expect(pressed).toEqual(atOnce);
  await userEvent.keyboard('b');
  // Playing is asked for while the save still holds the keys; `release` then lets them go. With
  // "ne" typed first, the order is n, e, 1, b.
  void keysAhead.play();
  release();
  await expect.poll(() => pressed).toEqual([...typed, '1', 'b']);
});

test('keys wait for a save as long as it takes, and 15 seconds for the screen behind it', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  document.body.append(field);
  field.focus();
  const { release } = keysAhead.holdForSave();
  await userEvent.keyboard('neem');
  vi.advanceTimersByTime(170_000);
  // The hold for the screen starts before the save lets go, so there is no gap in which the keys
  // could be played. The faked clock stands still between the two calls, and 14 + 1 seconds later
  // the keys are gone.
  const listsLoaded = keysAhead.holdForScreen();
  release();
  vi.advanceTimersByTime(14_000);
  expect(keysAhead.hasKeys).toBe(true);
  vi.advanceTimersByTime(1_000);
  expect(keysAhead.hasKeys).toBe(false);
  listsLoaded();
});

test('what a menu has kept is pressed before the keys that wait behind it', async () => {
  document.body.append(field);
  field.focus();
  keysAhead.hold();
  await userEvent.keyboard('cd');
  // A new event carries the present time on the same clock as real key presses.
  const { timeStamp } = new Event('keydown');
  const press = { code: '', altKey: false, shiftKey: false, ctrlKey: false, metaKey: false, timeStamp };
  void keysAhead.write(['a', 'b'].map(key => ({ ...press, key })));
  await expect.poll(() => field.value).toBe('abcd');
});

test('Escape overtakes nothing that is being written', async () => {
  const pressed: string[] = [];
  field.addEventListener('keydown', ({ key }) => pressed.push(key));
  document.body.append(field);
  drawSlowly();
  field.focus();
  keysAhead.hold();
  await userEvent.keyboard('urea');
  void keysAhead.play();
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => pressed).toEqual(['u', 'r', 'e', 'a', 'Escape']);
});

test('a save that leads nowhere lets the keys go on where they are', async () => {
  document.body.append(field);
  field.focus();
  await typeAheadOf(async () => false);
  await userEvent.keyboard('urea');
  expect(field.value).toBe('urea');
});

test('a click waits for the keys typed before it, and those typed behind it go where it leads', async () => {
  const next = document.createElement('input');
  next.value = 'urea';
  document.body.append(field, next);
  onTestFinished(() => next.remove());
  field.focus();
  keysAhead.hold();
  await userEvent.keyboard('ne');
  await userEvent.click(next);
  expect(document.activeElement).toBe(field);
  await userEvent.keyboard(' 2');
  void keysAhead.play();
  // The click is played as a press that begins editing, so " 2" is added to "urea" instead of
  // replacing it.
  await expect.poll(() => [field.value, next.value]).toEqual(['ne', 'urea 2']);
  expect(document.activeElement).toBe(next);
});

test('a button is pressed at once, and gets none of the keys that waited for a screen', async () => {
  const button = document.createElement('button');
  const pressed = vi.fn();
  button.addEventListener('click', pressed);
  document.body.append(field, button);
  onTestFinished(() => button.remove());
  field.focus();
  keysAhead.hold();
  await userEvent.keyboard('3{Enter}');
  await userEvent.click(button);
  expect(pressed).toHaveBeenCalledOnce();
  await keysAhead.play();
  // The count is taken again after playing: a held Enter that reached the focused button could
  // have pressed it a second time.
  expect([pressed.mock.calls.length, field.value]).toEqual([1, '']);
});

test('a click into a field that has gone by then takes the keys behind it along', async () => {
  const gone = document.createElement('input');
  document.body.append(field, gone);
  field.focus();
  keysAhead.hold();
  await userEvent.keyboard('ne');
  await userEvent.click(gone);
  await userEvent.keyboard('5');
  // The pressed field leaves before its click is played, and no like element stands in its place.
  // The "5" was meant for that field, so it is dropped rather than added to "ne".
  gone.remove();
  await keysAhead.play();
  expect(field.value).toBe('ne');
});

test('a click into an entry that is being saved leads to the same field of the next one', async () => {
  const entry = document.createElement('fieldset');
  const draw = () => {
    entry.innerHTML = '<input id="party" />';
  };
  draw();
  document.body.append(field, entry);
  onTestFinished(() => entry.remove());
  entry.disabled = true;
  keysAhead.hold();
  await userEvent.keyboard('5');
  // Without `force` the click would wait for the input to be enabled, which happens only further
  // down.
  await userEvent.click(page.elementLocator(entry.querySelector('input') ?? entry), { force: true });
  await userEvent.keyboard('ravi');
  // Drawing anew replaces the pressed input by another with the same tag and id in the same place,
  // which is how the held click finds its successor.
  draw();
  entry.disabled = false;
  field.focus();
  await keysAhead.play();
  expect([field.value, entry.querySelector('input')?.value]).toEqual(['5', 'ravi']);
});

test('whoever types for the next screen has read nothing on this one, however long he waits', async () => {
  const isRead = watchReading();
  keysAhead.holdWhileKept();
  await userEvent.keyboard('urea');
  // The later time is worked out before the clock is replaced. It then stands still, so only
  // dropping the keys can turn the answer from false to true.
  const later = performance.now() + 10_000;
  const clock = vi.spyOn(performance, 'now').mockReturnValue(later);
  onTestFinished(() => clock.mockRestore());
  expect(isRead()).toBe(false);
  keysAhead.drop();
  expect(isRead()).toBe(true);
});
