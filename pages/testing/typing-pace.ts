import { userEvent } from 'vitest/browser';
import { keysAhead } from '~/kit/keyboard/keys-ahead';
import { nextFrameDrawn } from '~/kit/keyboard/next-frame';
import { keysArrive } from './keys-arrive';

// Letters that follow each other quickly are one text to a list, and no answer to a question that has just come up. A
// busy computer would make pauses of its own between the keys of a test. So those typed in one go come as from a quick
// hand, and `{Pause}` between them is somebody who has looked at the screen first.

const BETWEEN_KEYS_MS = 20;
const PAUSE_MS = 960;

const { keyboard: press, fill, selectOptions } = userEvent;
let keyAt: number | null = null;
/** The keys come faster than they tell, so this may be still to come. */
let latestAt = 0;

userEvent.keyboard = async text => {
  const now = performance.now();
  keyAt = text.startsWith('{Pause}') ? Math.max(now, latestAt) : now;
  for (const [pauses, keys] of text.split('{Pause}').entries()) {
    if (pauses) keyAt += PAUSE_MS;
    if (keys) await press(keys);
  }
  keyAt = null;
  // A hand goes to the mouse once its last key is written. On a busy computer the next step would overtake it.
  while (keysAhead.isPlaying) await nextFrameDrawn();
};

// These set their field by a call, and would overtake keys that still wait for the lists of the screen.
userEvent.fill = async (...field) => {
  await keysArrive();
  await fill(...field);
};
userEvent.selectOptions = async (...choice) => {
  await keysArrive();
  await selectOptions(...choice);
};

const comeAsTyped = (event: KeyboardEvent) => {
  if (keyAt === null || !event.isTrusted) return;
  keyAt += BETWEEN_KEYS_MS;
  latestAt = Math.max(latestAt, keyAt);
  Object.defineProperty(event, 'timeStamp', { value: keyAt });
};
window.addEventListener('keydown', comeAsTyped, { capture: true });
