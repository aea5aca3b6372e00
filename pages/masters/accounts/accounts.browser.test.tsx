import { afterEach, expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { closeApp, openApp } from '~/testing/open-app';
import { sampleAccount } from '../testing/sample-account';

afterEach(closeApp);

test('on a small screen every account stands with its balance in sight', async () => {
  await page.viewport(1024, 600);
  onTestFinished(() => page.viewport(1280, 800));
  const { screen } = await openApp('/accounts', {
    answer: ({ path }) =>
      path === '/api/zarvo/accounts' ? { body: [sampleAccount({ total_debit: 12_345_678 })] } : undefined,
  });
  const balance = screen.getByRole('gridcell', { name: '1,23,45,678.00 Dr' });
  await expect.element(balance).toBeVisible();
  expect(balance.element().getBoundingClientRect().right).toBeLessThanOrEqual(1024);
});
