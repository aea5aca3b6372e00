/*
 * Drives real pages against a started engine and checks what one page shows or keeps after another
 * has saved. The first test opens both pages in one browser context; the other two go through
 * `onTwoComputers`, which gives each page a context of its own. In those two, both pages load the
 * same record before either saves, so the second save comes from a page that still shows old
 * values. The outcome is read from the pages or by calls to the engine itself.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import type { RunningEngine } from '../engine/testing/launch-engine';
import { startEngine } from '../engine/testing/test-engine';
import { openPages } from './open-pages';
import { Shop } from './shop';

const PATIENCE = { timeout: 30_000 };

test('an account added by keys in one tab is in the other one’s list without a reload, and then in a new city', async () => {
  const context = await openPages(await startEngine());
  const [list, entry] = [await context.newPage(), await context.newPage()];
  await list.goto(`${PAGE_ORIGIN}/accounts`);
  // `allTextContents` doesn't wait and gives an empty list where there are no rows, so every check
  // of it goes through a poll.
  const found = () => list.getByRole('row').allTextContents();
  await list.getByLabel('Find').fill('rama');
  await expect.poll(found, PATIENCE).toEqual([]);

  await entry.goto(`${PAGE_ORIGIN}/accounts/add`);
  const { keyboard } = entry;
  // Typed keys go to whatever has the focus, so this must hold before the next `keyboard.type`, or
  // the text lands in another field.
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
  // It goes on once the places have come.
  await focused('Account type');
  await keyboard.press('Enter');
  await entry.getByPlaceholder('Search account types').waitFor();
  await keyboard.type('farmer');
  await keyboard.press('Enter');
  await keyboard.type('1250.05');
  await keyboard.press('F3');
  await entry.getByText('₹1,250.05 Dr').first().waitFor();
  // A list of one pattern also demands that there is just one row. The page has kept its filter
  // and wasn't loaded again, so the row came by itself.
  await expect
    .poll(found, PATIENCE)
    .toEqual([expect.stringMatching(/^Rama Rao, Guntur.*Farmer.*1,250\.05 Dr$/)]);

  // A letter right behind the save is meant for the next account, and not for this one's page.
  await pause(1_000);
  await keyboard.press('e');
  await focused('Account name');
  await keyboard.press('Enter');
  await keyboard.type('Tenali');
  await keyboard.press('F3');
  await entry.getByRole('heading', { name: 'Rama Rao, Tenali' }).waitFor();
  // Still one row: the edit changed the account and didn't add a second.
  await expect.poll(found, PATIENCE).toEqual([expect.stringMatching(/^Rama Rao, Tenali/)]);
});

/** Pages of one browser tell each other of changes; those of two computers don't. */
async function onTwoComputers(engine: RunningEngine, address: string): Promise<[Page, Page]> {
  const open = async () => {
    const page = await (await openPages(engine)).newPage();
    await page.goto(PAGE_ORIGIN + address);
    return page;
  };
  // The pages open one after the other, and both are loaded before the caller edits.
  return [await open(), await open()];
}

test('two computers change one product at once, and both changes stand', async () => {
  const engine = await startEngine();
  const line = { sku: 'N1', pieces_per_case: 0, register_page: '', price: 0, purchase_price: 0 };
  const prices = { sale_price: 90, alternate_sale_price: null, mrp: 100 };
  const { body } = await engine.call('POST', '/api/zarvo/stock-groups', {
    sku: '',
    name: 'Neem Oil',
    company_name: '',
    technical_name: '',
    hsn: '',
    gst_rate: 18,
    category: '',
    manufacturer_name: '',
    manufacturer_short_name: '',
    cib_registration_number: '',
    cib_registration_date: '',
    items: [{ ...line, ...prices, packing_label: '1LTR' }],
  });
  const { data } = body as { data: { id: string } };
  const [first, second] = await onTwoComputers(engine, `/stock/groups/${data.id}`);
  // Both forms must hold the product as it was before either save; otherwise the second would
  // simply load the first one's HSN.
  for (const page of [first, second]) await page.getByLabel('Group name').waitFor();
  await first.getByLabel('HSN').fill('3808');
  await second.getByRole('grid').focus();
  await second.keyboard.press('End');
  // Three steps left from the last column lead to the MRP, as the check of `mrp: 120` below
  // confirms.
  for (let column = 0; column < 3; column += 1) await second.keyboard.press('ArrowLeft');
  await second.keyboard.type('120');
  for (const page of [first, second]) {
    await page.keyboard.press('F3');
    await page.getByText('NEEM OIL saved.').waitFor();
  }
  const saved = async (path: string) => (await engine.call('GET', `/api/zarvo/${path}`)).body;
  // The second page saved last with an empty HSN on its screen, and 3808 is still there.
  expect(await saved(`stock-groups/${data.id}`)).toMatchObject({ data: { hsn: '3808' } });
  expect(await saved(`items?groups=${data.id}`)).toMatchObject([{ mrp: 120, sale_price: 90 }]);
});

test('who saves a phone number or a price second is told what the other one had set', async () => {
  const { engine } = await Shop.open();
  const { body: accounts } = await engine.call('GET', '/api/zarvo/accounts');
  const ravi = accounts.find((account: { legal_name: string }) => account.legal_name === 'Ravi Kumar');
  const [first, second] = await onTwoComputers(engine, `/accounts/${ravi.id}/edit`);
  await first.getByLabel('Phone').fill('98480 11111');
  await second.getByLabel('Phone').fill('98480 22222');
  // The order decides who is told: the first page saves first, so the notice belongs to the
  // second.
  for (const page of [first, second]) {
    await page.keyboard.press('F3');
    await page.getByText('Account saved').waitFor();
  }
  await second
    .getByText('Somebody had meanwhile set Phone to 98480 11111: what you typed stands now.')
    .waitFor();

  for (const page of [first, second]) {
    await page.goto(`${PAGE_ORIGIN}/stock/items`);
    // Both pages pick the cell while it still shows 118.00; after a save, that name would no
    // longer find it.
    await page.getByRole('gridcell', { name: '118.00' }).click();
  }
  await first.keyboard.type('120');
  await second.keyboard.type('125');
  for (const page of [first, second]) {
    await page.keyboard.press('F3');
    await page.getByText('Changes saved.').waitFor();
  }
  await second
    .getByText('Somebody had meanwhile set S.Pr incl of Neem Gold 1LTR to 120.00: what you typed stands now.')
    .waitFor();
  expect(await first.getByText('Somebody had meanwhile').count()).toBe(0);
  const { body: items } = await engine.call('GET', '/api/zarvo/items');
  expect(items).toContainEqual(expect.objectContaining({ sku: 'NG1', sale_price: 125 }));
});
