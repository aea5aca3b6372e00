import { userEvent } from 'vitest/browser';

// Letters that follow each other quickly are one text to a list, and no answer to a question that has just come up. A
// busy computer would make pauses of its own between the keys of a test. So those typed in one go come as from a quick
// hand, and `{Pause}` between them is somebody who has looked at the screen first.

const BETWEEN_KEYS_MS = 20;
const PAUSE_MS = 1_000;

const press = userEvent.keyboard;
let keyAt: number | null = null;

userEvent.keyboard = async text => {
  const startedAt = performance.now();
  for (const [pauses, keys] of text.split('{Pause}').entries()) {
    keyAt = startedAt + pauses * PAUSE_MS;
    if (keys) await press(keys);
  }
  keyAt = null;
};

const comeAsTyped = (event: KeyboardEvent) => {
  if (keyAt === null || !event.isTrusted) return;
  keyAt += BETWEEN_KEYS_MS;
  Object.defineProperty(event, 'timeStamp', { value: keyAt });
};
window.addEventListener('keydown', comeAsTyped, { capture: true });
