import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { keysAhead, typeAheadOf } from './keys-ahead';

const address = location.href;
const field = document.createElement('input');

afterEach(() => {
  keysAhead.drop();
  field.value = '';
  field.remove();
  history.replaceState(null, '', address);
});

test('keys wait for the next entry only on its own screen', async () => {
  document.body.append(field);
  field.focus();
  keysAhead.hold();
  await userEvent.keyboard('urea');
  expect(field.value).toBe('');
  history.replaceState(null, '', '/elsewhere');
  await userEvent.keyboard('dap');
  expect(field.value).toBe('dap');
});

test('what is typed while a save leads to another screen waits for that one, with all of its parts', async () => {
  document.body.append(field);
  field.focus();
  await typeAheadOf(() => userEvent.keyboard('neem'));
  history.replaceState(null, '', '/next');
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
  dropKeys();
  keysAhead.arrive();
  await expect.poll(() => field.value).toBe('neem');
});

test('on a busy computer, too, a held key waits for the field that the one before it leads to', async () => {
  const next = document.createElement('input');
  document.body.append(field, next);
  onTestFinished(() => next.remove());
  const draw = requestAnimationFrame;
  vi.stubGlobal('requestAnimationFrame', (act: FrameRequestCallback) => setTimeout(() => draw(act), 150));
  onTestFinished(() => void vi.unstubAllGlobals());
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
  const written = () => {
    vi.advanceTimersByTime(10_000);
    return field.value;
  };
  await expect.poll(written).toBe('neem');
});

test('a save that leads nowhere lets the keys go on where they are', async () => {
  document.body.append(field);
  field.focus();
  await typeAheadOf(async () => false);
  await userEvent.keyboard('urea');
  expect(field.value).toBe('urea');
});
