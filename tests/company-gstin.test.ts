import { expect, test } from 'vitest';
import { NEW_COMPANY, openService, signUp } from '../control/testing/shop';
import type { RunningEngine } from '../engine/testing/launch-engine';
import { newYear } from '../engine/testing/test-engine';
import { startConnectedEngine } from './connected-engine';

test('a mistyped GSTIN that is corrected in one year is right in the next one, once that is opened', async () => {
  const { origin } = await openService();
  // As the sample's books have it.
  const company = await signUp(origin, { store: { ...NEW_COMPANY.store, gstin: '37ABCDE1234F1Z5' } });
  const gstinOf = async (engine: RunningEngine) => {
    const { items } = (await engine.call('GET', '/api/zarvo/company-info')).body;
    return items.find(({ key }: { key: string }) => key === 'gstin')?.value;
  };
  const right = '37ABCDE1234F1ZZ';
  const first = await startConnectedEngine(origin, company, newYear());
  expect(await first.call('PUT', '/api/zarvo/company-gstin', { gstin: right })).toMatchObject({
    status: 204,
  });
  expect(await gstinOf(first)).toBe(right);

  const next = await startConnectedEngine(origin, company, newYear());
  await expect.poll(() => gstinOf(next)).toBe(right);
});
