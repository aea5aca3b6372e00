import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import type { KeyPlace } from './key-places';
import type { Secrets } from './platform';

interface Key {
  place: string;
  id: string;
  value: Buffer;
}

const ALGORITHM = 'aes-256-gcm';
const KEY_BYTES = 32;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

/**
 * Encrypts with a key that the operating system keeps where it can. What is encrypted names its key in a first line,
 * and a key is never replaced, so a keyring that doesn't answer today loses nothing.
 */
export function openSecrets(places: readonly KeyPlace[]): Secrets {
  let current: Promise<Key> | null = null;

  const read = async (place: string, id: string): Promise<Key> => {
    const value = await places.find(({ name }) => name === place)?.read(id);
    if (value?.length !== KEY_BYTES) throw new Error('The key of this secret cannot be read');
    return { place, id, value };
  };

  const make = async (): Promise<Key> => {
    const id = randomBytes(8).toString('hex');
    const value = randomBytes(KEY_BYTES);
    for (const place of places) {
      await place.store(id, value);
      if ((await place.read(id))?.equals(value)) return { place: place.name, id, value };
    }
    throw new Error('No place keeps the key of this secret');
  };

  return {
    encrypt: async text => {
      current ??= make();
      current.catch(() => {
        current = null;
      });
      const { place, id, value } = await current;
      const header = Buffer.from(`${JSON.stringify({ place, id })}\n`);
      const nonce = randomBytes(NONCE_BYTES);
      const cipher = createCipheriv(ALGORITHM, value, nonce).setAAD(header);
      const body = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
      return Buffer.concat([header, nonce, cipher.getAuthTag(), body]);
    },
    decrypt: async data => {
      const start = data.indexOf('\n') + 1;
      const header = data.subarray(0, start);
      const { place, id } = JSON.parse(header.toString());
      const key = await read(place, id);
      const nonce = data.subarray(start, start + NONCE_BYTES);
      const tag = data.subarray(start + NONCE_BYTES, start + NONCE_BYTES + TAG_BYTES);
      const decipher = createDecipheriv(ALGORITHM, key.value, nonce, { authTagLength: TAG_BYTES });
      decipher.setAAD(header).setAuthTag(tag);
      const body = data.subarray(start + NONCE_BYTES + TAG_BYTES);
      const text = Buffer.concat([decipher.update(body), decipher.final()]).toString('utf8');
      current ??= Promise.resolve(key);
      return text;
    },
  };
}
