import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';

const derive = promisify<string, Buffer, number, ScryptOptions, Buffer>(scrypt);

/** 16 MiB and about 0.15 s for each try; a hash names its own costs, so that new ones can be dearer. */
const COST = { N: 16384, r: 8, p: 5 };
const HASH_BYTES = 32;

/** No password has it. Compared where there is no account, it takes as long as a real one and so tells nobody. */
export const NOBODYS_HASH = [COST.N, COST.r, COST.p, 'A'.repeat(22), 'A'.repeat(43)].join('$');

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  const hash = await derive(password, salt, HASH_BYTES, COST);
  return [COST.N, COST.r, COST.p, salt.toString('base64url'), hash.toString('base64url')].join('$');
}

export async function matchesPassword(password: string, kept: string): Promise<boolean> {
  const [N, r, p, salt = '', hash = ''] = kept.split('$');
  const expected = Buffer.from(hash, 'base64url');
  const cost = { N: Number(N), r: Number(r), p: Number(p) };
  return timingSafeEqual(await derive(password, Buffer.from(salt, 'base64url'), HASH_BYTES, cost), expected);
}
