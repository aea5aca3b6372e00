/*
 * Seals a text into one buffer of nonce, tag and encrypted bytes, and opens it by cutting at the
 * same places. Other lengths or another order would make texts sealed earlier unreadable.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';

export const KEY_BYTES = 32;
const ALGORITHM = 'aes-256-gcm';
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

/** Encrypts a text, which then opens only with the same key and the same open `label` beside it. */
export function sealText(key: Uint8Array, text: string, label: Uint8Array): Buffer {
  // GCM must not see the same nonce twice under one key, so each text gets a fresh one.
  const nonce = randomBytes(NONCE_BYTES);
  const cipher = createCipheriv(ALGORITHM, key, nonce).setAAD(label);
  const body = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
  return Buffer.concat([nonce, cipher.getAuthTag(), body]);
}

export function openSealedText(key: Uint8Array, sealed: Buffer, label: Uint8Array): string {
  const nonce = sealed.subarray(0, NONCE_BYTES);
  const tag = sealed.subarray(NONCE_BYTES, NONCE_BYTES + TAG_BYTES);
  const decipher = createDecipheriv(ALGORITHM, key, nonce, { authTagLength: TAG_BYTES });
  decipher.setAAD(label).setAuthTag(tag);
  const body = sealed.subarray(NONCE_BYTES + TAG_BYTES);
  // final() throws if key, label or any sealed byte differs.
  return Buffer.concat([decipher.update(body), decipher.final()]).toString('utf8');
}
