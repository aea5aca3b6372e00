import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { keysAhead } from './keys-ahead';

const address = location.href;
const field = document.createElement('input');

afterEach(() => {
  keysAhead.drop();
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
