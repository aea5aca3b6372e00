import { expect } from 'vitest';
import { keysAhead } from '~/kit/keyboard/keys-ahead';

/**
 * A screen holds back the keys that come before its lists. Until they have reached their fields, a focus that the test
 * sets itself would overtake them.
 */
export async function keysArrive(): Promise<void> {
  await expect.poll(() => keysAhead.isHolding).toBe(false);
}
