import { onRuntimeChange } from '../session/active-session';
import { apiBase } from './api-base';

// Every successful write is told to this page by a window event and, over a channel that carries the name of
// the books, to every other page that shows them.

export const DATA_CHANGED = 'zarvo-data-changed';

const listeners = new Set<() => void>();
let channel: BroadcastChannel | null = null;
let stopFollowing: (() => void) | null = null;

export function announceDataChanged(): void {
  window.dispatchEvent(new Event(DATA_CHANGED));
  if (channel) {
    // A channel doesn't hear its own messages, so this page asks again only once.
    channel.postMessage('changed');
    return;
  }
  const brief = openChannel();
  brief?.postMessage('changed');
  brief?.close();
}

/** Calls back when this page or any other has changed the open books. */
export function onDataChanged(listener: () => void): () => void {
  listeners.add(listener);
  window.addEventListener(DATA_CHANGED, listener);
  stopFollowing ??= followBooks();
  return () => {
    listeners.delete(listener);
    window.removeEventListener(DATA_CHANGED, listener);
    if (listeners.size > 0) return;
    stopFollowing?.();
    stopFollowing = null;
  };
}

/** Keeps one channel open, always that of the books the page shows. */
function followBooks(): () => void {
  const reopen = () => {
    if (channel?.name === channelName()) return;
    channel?.close();
    channel = openChannel();
    channel?.addEventListener('message', () => {
      for (const listener of [...listeners]) listener();
    });
  };
  reopen();
  const stop = onRuntimeChange(reopen);
  return () => {
    stop();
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
