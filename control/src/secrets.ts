import { createHash, randomBytes, timingSafeEqual } from 'node:crypto';

/** Makes an id in lower case only, since ids become folder names on systems that take "A" and "a" for the same. */
export function newId(): string {
  return randomBytes(10).toString('hex');
}

export function newSecret(): string {
  return randomBytes(32).toString('base64url');
}

/** Our secrets are long and random, so a plain hash gives nothing away; passwords need more. */
export function secretHash(secret: string): Buffer {
  return createHash('sha256').update(secret).digest();
}

export function matchesHash(secret: string, hash: Buffer): boolean {
  return timingSafeEqual(secretHash(secret), hash);
}
