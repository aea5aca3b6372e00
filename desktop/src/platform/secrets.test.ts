/*
 * Encrypts and decrypts short texts with keys kept in a temporary folder or in a keyring made of a
 * map. A later start of the application is played by calling openSecrets again, which begins with
 * no key in memory and must find it through the header of the secret.
 */
import { mkdtemp, rm, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { KeyDelayed, type KeyPlace, ownerFile } from './key-places';
import { openSecrets } from './secrets';

let folder: string;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'zarvo-secrets-'));
});

afterEach(() => rm(folder, { recursive: true }));

/**
 * While closed, it neither stores nor finds anything and throws no error, but the keys it already
 * has stay for when it opens again.
 */
function keyring(isOpen: () => boolean): KeyPlace {
  const keys = new Map<string, Buffer>();
  return {
    name: 'keyring',
    store: async (id, key) => isOpen() && keys.set(id, key),
    read: async id => (isOpen() ? (keys.get(id) ?? null) : null),
  };
}

test('a later start reads what an earlier one has encrypted, and both write under one key', async () => {
  const places = [ownerFile(folder)];
  const first = await openSecrets(places).encrypt('पासवर्ड');
  const later = openSecrets(places);
  // Decrypting comes first on purpose: it makes the old key the current one, so the encryption
  // below uses it instead of making a new key.
  expect(await later.decrypt(first)).toBe('पासवर्ड');
  const second = await later.encrypt('पासवर्ड');
  const header = (data: Buffer): string => data.toString('latin1').split('\n')[0] ?? '';
  expect(header(second)).toBe(header(first));
  // The same text under the same key must still give different bytes.
  expect(second.equals(first)).toBe(false);
  const { id } = JSON.parse(header(first));
  // The key is its owner's alone. Windows has other means than a file's mode.
  const { mode } = await stat(join(folder, `master-${id}.key`));
  if (process.platform !== 'win32') expect(mode & 0o077).toBe(0);
});

test('a copied folder opens nothing on another computer', async () => {
  const on = (computer: string) => openSecrets([ownerFile(folder, async () => computer)]);
  // An earlier version has said of no computer that the key is its own.
  const secret = await on('').encrypt('1000');
  expect(await on('counter').decrypt(secret)).toBe('1000');
  await expect(on('office').decrypt(secret)).rejects.toThrow('The key of this secret cannot be read');
  // The refused attempt from the other computer must not have taken the key from its owner.
  expect(await on('counter').decrypt(secret)).toBe('1000');
});

test('a keyring that does not answer today loses nothing', async () => {
  let isOpen = true;
  const places = [keyring(() => isOpen), ownerFile(folder)];
  const secret = await openSecrets(places).encrypt('first');
  isOpen = false;
  const closed = openSecrets(places);
  await expect(closed.decrypt(secret)).rejects.toThrow('The key of this secret cannot be read');
  // The closed keyring does not give the new key back, so the key goes to the owner file, and the
  // header names that place.
  const other = await closed.encrypt('second');
  isOpen = true;
  const reopened = openSecrets(places);
  expect([await reopened.decrypt(secret), await reopened.decrypt(other)]).toEqual(['first', 'second']);
});

test('a key is asked for once, whoever needs it and however long the system takes', async () => {
  const place = ownerFile(folder);
  const secret = await openSecrets([place]).encrypt('1000');
  const asked = vi.fn(place.read);
  const secrets = openSecrets([{ ...place, read: asked }]);
  // Both calls start before the key has arrived, so they must share one pending read.
  expect(await Promise.all([secrets.decrypt(secret), secrets.decrypt(secret)])).toEqual(['1000', '1000']);
  await secrets.encrypt('2000');
  expect(asked).toHaveBeenCalledOnce();

  asked.mockRejectedValueOnce(new KeyDelayed('Windows'));
  const late = openSecrets([{ ...place, read: asked }]);
  await expect(late.decrypt(secret)).rejects.toThrow('Windows has not answered yet');
  // A failed read is forgotten, so the second attempt asks the place again.
  expect(await late.decrypt(secret)).toBe('1000');
});

test('a changed secret is refused', async () => {
  const secrets = openSecrets([ownerFile(folder)]);
  const secret = await secrets.encrypt('1000');
  // Flipping one bit of the last byte leaves the header whole: the key is still found, and it is
  // the sealed text that is refused.
  secret[secret.length - 1] = (secret.at(-1) ?? 0) ^ 1;
  await expect(secrets.decrypt(secret)).rejects.toThrow();
});
