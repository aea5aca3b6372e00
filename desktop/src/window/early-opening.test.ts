/*
 * Tests handing an opening that began early to the tab that later asks for it, with promises that
 * are settled from the start.
 */
import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import { expect, test, vi } from 'vitest';
import { EarlyOpening } from './early-opening';

const LEDGER = { storeId: 's', ledgerId: 'y', mode: 'local' } as const;
const SESSION: LedgerSession = { ...LEDGER, mode: 'managed_primary', apiBaseUrl: '', headers: {} };

test('an opening under way is taken once, by its tab and for its year', async () => {
  const opened = vi.fn();
  const early = new EarlyOpening(opened);
  const opening = Promise.resolve(SESSION);
  early.begin('tab', LEDGER, opening);
  expect(early.take('other', LEDGER)).toBeNull();
  expect(early.take('tab', { ...LEDGER, mode: 'connected' })).toBeNull();
  // A copy of the descriptor matches too, so the comparison goes by its fields, while the promise
  // handed out is the very one given to begin.
  expect(early.take('tab', { ...LEDGER })).toBe(opening);
  expect(early.take('tab', LEDGER)).toBeNull();
  await opening;
  expect(opened).toHaveBeenCalledWith('tab', LEDGER);
});

test('one that has succeeded is forgotten, one that has failed tells the page why', async () => {
  const early = new EarlyOpening(() => undefined);
  early.begin('tab', LEDGER, Promise.resolve(SESSION));
  // Gives the handlers of the settled promise a turn to run before the opening is asked for.
  await Promise.resolve();
  expect(early.take('tab', LEDGER)).toBeNull();
  early.begin('tab', LEDGER, Promise.reject(new Error('No space')));
  await expect(early.take('tab', LEDGER)).rejects.toThrow('No space');
});
