/*
 * Builds objects whose methods turn calls into messages and gives back the two functions that
 * bring results in. A request waits under its number until `answer` settles it, while `push` hands
 * a value to a channel's listeners.
 */
import type { ViewMessage, ViewReceiver } from './messages';

type Listener = (value: unknown) => void;

interface Waiting {
  resolve(value: unknown): void;
  reject(error: Error): void;
}

/** Puts the bridge's frozen objects on the page's window. */
export function openBridge(
  objects: Record<string, readonly string[]>,
  post: (message: ViewMessage) => void,
): Pick<ViewReceiver, 'answer' | 'push'> {
  const waiting = new Map<number, Waiting>();
  const listeners = new Map<string, Set<Listener>>();
  let lastId = 0;

  const request =
    (channel: string) =>
    (...args: unknown[]): Promise<unknown> =>
      new Promise((resolve, reject) => {
        lastId += 1;
        waiting.set(lastId, { resolve, reject });
        post({ kind: 'request', id: lastId, channel, args });
      });
  const listen = (channel: string) => {
    const own = new Set<Listener>();
    // The set exists before anyone listens, and a push to it then does nothing.
    listeners.set(channel, own);
    return (listener: Listener): (() => void) => {
      own.add(listener);
      return () => own.delete(listener);
    };
  };

  for (const [name, methods] of Object.entries(objects)) {
    const entries = methods.map(method => {
      const channel = `${name}.${method}`;
      // A capital after "on" decides: `onChange` takes a listener, while `once` would be a
      // request.
      return [method, /^on[A-Z]/.test(method) ? listen(channel) : request(channel)];
    });
    // Defined this way, the property can't be reassigned or deleted by the page's scripts.
    Object.defineProperty(window, name, { value: Object.freeze(Object.fromEntries(entries)) });
  }

  return {
    answer: (id, failure, value) => {
      const caller = waiting.get(id);
      // Once removed, a second answer with the same number finds no caller and is ignored.
      waiting.delete(id);
      if (failure === null) caller?.resolve(value);
      else caller?.reject(new Error(failure));
    },
    push: (channel, value) => {
      for (const listener of listeners.get(channel) ?? []) listener(value);
    },
  };
}
