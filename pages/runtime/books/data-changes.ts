import { ChangeListeners } from '../change-listeners';
import { onRuntimeChange } from '../session/active-session';
import { apiBase } from './api-base';

// Every successful write is told to this page by a window event and, over a channel that carries the name of
// the books, to every other page that shows them.

export const DATA_CHANGED = 'zarvo-data-changed';

const listeners = new ChangeListeners(followBooks);
let channel: BroadcastChannel | null = null;

export function announceDataChanged(): void {
  window.dispatchEvent(new Event(DATA_CHANGED));
  if (channel) {
    // A channel doesn't hear its own messages, so this page doesn't ask a second time.
    channel.postMessage('changed');
    return;
  }
  const brief = openChannel();
  brief?.postMessage('changed');
  brief?.close();
}

/** Calls back when this page or any other has changed the open books. */
export const onDataChanged = listeners.subscribe;

/** Keeps one channel open, always that of the books that the page shows. */
function followBooks(): () => void {
  const tell = () => listeners.tell();
  const reopen = () => {
    if (channel?.name === channelName()) return;
    channel?.close();
    channel = openChannel();
    channel?.addEventListener('message', tell);
  };
  reopen();
  const stop = onRuntimeChange(reopen);
  window.addEventListener(DATA_CHANGED, tell);
  return () => {
    stop();
    window.removeEventListener(DATA_CHANGED, tell);
    channel?.close();
    channel = null;
  };
}

function channelName(): string {
  return `zarvo-data:${apiBase()}`;
}

function openChannel(): BroadcastChannel | null {
  return typeof BroadcastChannel === 'undefined' ? null : new BroadcastChannel(channelName());
}
