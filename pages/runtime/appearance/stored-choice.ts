import { ChangeListeners } from '../change-listeners';
import { readStoredText, writeStoredText } from '../stored-text';

/** The choice that the device keeps under `key`; null for none, an unknown one or a closed storage. */
export function storedId<Id extends string>(key: string, choices: readonly { readonly id: Id }[]): Id | null {
  const stored = readStoredText(key);
  return choices.find(choice => choice.id === stored)?.id ?? null;
}

interface Options<Id extends string> {
  key: string;
  choices: readonly { readonly id: Id }[];
  fallback: Id;
  /** Puts the choice on the document root. */
  apply: (id: Id) => void;
  /** Follows whatever else decides the look, such as the system's dark mode, while somebody subscribes. */
  follow?: (applyAgain: () => void) => () => void;
}

/** A choice of appearance that the device keeps: every tab and window shares it. */
interface StoredChoice<Id extends string> {
  read: () => Id;
  choose: (id: Id) => void;
  subscribe: (listener: () => void) => () => void;
}

export function storedChoice<Id extends string>(options: Options<Id>): StoredChoice<Id> {
  const { key, choices, fallback, apply, follow } = options;
  let unsaved: Id | null = null;

  const read = (): Id => unsaved ?? storedId(key, choices) ?? fallback;

  const applyAgain = () => {
    apply(read());
    listeners.tell();
  };

  const startFollowing = () => {
    const changedElsewhere = (event: StorageEvent) => {
      if (event.key !== key && event.key !== null) return;
      unsaved = null;
      applyAgain();
    };
    window.addEventListener('storage', changedElsewhere);
    const stop = follow?.(applyAgain);
    return () => {
      window.removeEventListener('storage', changedElsewhere);
      stop?.();
    };
  };
  const listeners = new ChangeListeners(startFollowing);

  return {
    read,
    choose: id => {
      unsaved = writeStoredText(key, id) ? null : id;
      applyAgain();
    },
    subscribe: listeners.subscribe,
  };
}
