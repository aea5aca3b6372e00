import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { expect, test } from 'vitest';
import { startEngine } from '../engine/testing/test-engine';
import { openPages } from './open-pages';

const PATIENCE = { timeout: 10_000 };

test('an account added by keys in one tab is in the other one’s list without a reload, and then in a new city', async () => {
  const context = await openPages(await startEngine());
  const [list, entry] = [await context.newPage(), await context.newPage()];
  await list.goto(`${PAGE_ORIGIN}/accounts`);
  const found = () => list.getByRole('row').allTextContents();
  await list.getByLabel('Find').fill('rama');
  await expect.poll(found, PATIENCE).toEqual([]);

  await entry.goto(`${PAGE_ORIGIN}/accounts/add`);
  const { keyboard } = entry;
  const focused = (label: string) =>
    expect
      .poll(
        () => entry.getByLabel(label, { exact: true }).evaluate(field => field === document.activeElement),
        PATIENCE,
      )
      .toBe(true);
  await focused('Account name');
  await keyboard.type('Rama Rao');
  await keyboard.press('Enter');
  await keyboard.type('Guntur');
  await keyboard.press('Enter');
  await keyboard.press('Enter');
  await entry.getByPlaceholder('Search account types').waitFor();
  await keyboard.type('farmer');
  await keyboard.press('Enter');
  await focused('Account type');
  await keyboard.press('Enter');
  await keyboard.type('1250.05');
  await keyboard.press('F3');
  await focused('State code');
  await keyboard.type('37');
  await keyboard.press('F3');
  await entry.getByText('₹1,250.05 Cr').first().waitFor();
  await expect
    .poll(found, PATIENCE)
    .toEqual([expect.stringMatching(/^Rama Rao, Guntur.*Farmer.*1,250\.05 Cr$/)]);

  await keyboard.press('e');
  await focused('Account name');
  await keyboard.press('Enter');
  await keyboard.type('Tenali');
  await keyboard.press('F3');
  await entry.getByRole('heading', { name: 'Rama Rao, Tenali' }).waitFor();
  await expect.poll(found, PATIENCE).toEqual([expect.stringMatching(/^Rama Rao, Tenali/)]);
});
