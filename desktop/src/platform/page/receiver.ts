import { RECEIVER } from './messages';

/** Takes the binding before the page's own scripts run, so that only these scripts ever hold it. */
export function takeBinding<Message>(name: string): (message: Message) => void {
  const binding: unknown = Reflect.get(window, name);
  Reflect.deleteProperty(window, name);
  return message => {
    if (typeof binding === 'function') binding(JSON.stringify(message));
  };
}

export function offerReceiver(receiver: object): void {
  Object.defineProperty(window, Symbol.for(RECEIVER), { value: Object.freeze(receiver) });
}
