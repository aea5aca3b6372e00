import { randomBytes } from 'node:crypto';
import { KEY_BYTES, openSealedText, sealText } from '@zarvo/service/sealed-text';
import { KeyDelayed, type KeyPlace } from './key-places';
import type { Secrets } from './platform';

interface Key {
  place: string;
  id: string;
  value: Buffer;
}

/**
 * Encrypts with a key that the operating system keeps where it can. What is encrypted names its key in a first line,
 * and a key is never replaced, so a keyring that doesn't answer today loses nothing.
 */
export function openSecrets(places: readonly KeyPlace[]): Secrets {
  /** The keys that were asked for, by their ids: asking the system again would take as long again. */
  const asked = new Map<string, Promise<Key>>();
  /** The key that encrypts what comes next: the first one that was needed, unless it can't be had. */
  let current: Promise<Key> | null = null;

  const use = (key: Promise<Key>): Promise<Key> => {
    current ??= key;
    key.catch(() => {
      if (current === key) current = null;
    });
    return key;
  };

  const read = async (place: string, id: string): Promise<Key> => {
    const value = await places.find(({ name }) => name === place)?.read(id);
    if (value?.length !== KEY_BYTES) throw new Error('The key of this secret cannot be read');
    return { place, id, value };
  };

  const readOnce = (place: string, id: string): Promise<Key> => {
    const key = asked.get(id) ?? read(place, id);
    asked.set(id, key);
    key.catch(() => asked.delete(id));
    return use(key);
  };

  const make = async (): Promise<Key> => {
    const id = randomBytes(8).toString('hex');
    const value = randomBytes(KEY_BYTES);
    for (const place of places) {
      if (await keeps(place, id, value)) return { place: place.name, id, value };
    }
    throw new Error('No place keeps the key of this secret');
  };

  return {
    encrypt: async text => {
      const { place, id, value } = await (current ?? use(make()));
      const header = Buffer.from(`${JSON.stringify({ place, id })}\n`);
      return Buffer.concat([header, sealText(value, text, header)]);
    },
    decrypt: async data => {
      const start = data.indexOf('\n') + 1;
      const header = data.subarray(0, start);
      const { place, id } = JSON.parse(header.toString());
      const key = await readOnce(place, id);
      return openSealedText(key.value, data.subarray(start), header);
    },
  };
}

/** Whether a place keeps a key: only one that comes back counts as kept. */
async function keeps(place: KeyPlace, id: string, value: Buffer): Promise<boolean> {
  try {
    await place.store(id, value);
    return (await place.read(id))?.equals(value) === true;
  } catch (error) {
    if (error instanceof KeyDelayed) return false;
    throw error;
  }
}
