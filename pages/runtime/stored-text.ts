type StorageName = 'localStorage' | 'sessionStorage';

/** What the browser keeps under a key; null for nothing, and where it refuses its storage. */
export function readStoredText(key: string, storage: StorageName = 'localStorage'): string | null {
  try {
    return globalThis[storage].getItem(key);
  } catch {
    return null;
  }
}

/**
 * Stores a text, or takes it away for null. False when the storage is full or refused: the page works on and only
 * forgets.
 */
export function writeStoredText(
  key: string,
  text: string | null,
  storage: StorageName = 'localStorage',
): boolean {
  try {
    if (text === null) globalThis[storage].removeItem(key);
    else globalThis[storage].setItem(key, text);
    return true;
  } catch {
    return false;
  }
}
