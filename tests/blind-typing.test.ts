import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { expect, test } from 'vitest';
import { openPages } from './open-pages';
import { Shop } from './shop';
import { Typist } from './typing';

const PACE = { delay: 80 };

test('ten lines typed without looking keep all their rates, though the next item is typed onto each of them', async () => {
  const shop = await Shop.open();
  const page = await (await openPages(shop.engine)).newPage();
  const { keyboard } = page;
  await page.goto(`${PAGE_ORIGIN}/transactions/invoice-outward/new`);
  await new Typist(page).arrivesAt('bill-type');
  await page.locator('#bill-type option', { hasText: 'Pesticides sale' }).waitFor({ state: 'attached' });
  await keyboard.type('pesticides sale', PACE);
  for (let line = 1; line <= 10; line += 1) {
    await keyboard.press('F9', PACE);
    // Enter behind the units leads to the rate, and not to the next line.
    await keyboard.type('ng1\n2\nng1\n3', PACE);
  }
  await keyboard.press('F3', PACE);
  await page.getByText('A number belongs here').waitFor();
  await keyboard.press('F3', PACE);
  await page.getByText('Sale bill P-1 saved').waitFor();
  await page.getByText('Cash · ₹2,360.00').waitFor();
  expect(await shop.state()).toMatchObject({ stock: -20 });
});
