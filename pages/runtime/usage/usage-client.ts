import type { UsageMessage } from '@zarvo/native-contract/usage-message';
import type { AnalyticsClient, AnalyticsGroups, AnalyticsUser, Properties } from '../analytics/events';

const SEND_AFTER_MS = 5_000;
/** The most that a page may still send while it goes away. */
const MOST_BYTES = 60_000;

/** Sends what it is told to the product's own receiver, a few events at a time. */
export function usageClient(receiver: string): AnalyticsClient {
  let user: AnalyticsUser | null = null;
  let groups: AnalyticsGroups = {};
  let messages: UsageMessage[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;

  const send = () => {
    clearTimeout(timer);
    timer = undefined;
    while (messages.length) {
      const part = firstPart(messages);
      messages = messages.slice(part.length);
      // What doesn't arrive is lost: nobody's work waits for it.
      navigator.sendBeacon(receiver, new Blob([JSON.stringify(part)], { type: 'application/json' }));
    }
  };
  const add = (event: string, properties: Properties, at: Date) => {
    messages.push({ event, at: at.toISOString(), user, groups, properties });
    timer ??= setTimeout(send, SEND_AFTER_MS);
  };
  const exception = (error: unknown, properties: Properties) => {
    const { name, message, stack } = error instanceof Error ? error : new Error(String(error));
    add('$exception', { ...properties, name, message, stack }, new Date());
  };
  // What the browser itself complains of comes as a message without an error.
  window.addEventListener('error', ({ error, message }) => {
    // A list that gives way to what grows around it brings this one, and nothing is wrong.
    if (!message.startsWith('ResizeObserver loop')) exception(error ?? message, {});
  });
  window.addEventListener('unhandledrejection', ({ reason }) => exception(reason, {}));
  window.addEventListener('pagehide', send);
  return {
    event: (name, properties, at) => add(name, properties, at),
    exception,
    identify: next => {
      user = next;
    },
    setGroups: next => {
      groups = next;
    },
  };
}

/** The first messages, as many as one sending has room for, and at least one. */
function firstPart(messages: readonly UsageMessage[]): UsageMessage[] {
  let bytes = 0;
  const end = messages.findIndex((message, place) => {
    bytes += JSON.stringify(message).length;
    return place > 0 && bytes > MOST_BYTES;
  });
  return messages.slice(0, end < 0 ? messages.length : end);
}
