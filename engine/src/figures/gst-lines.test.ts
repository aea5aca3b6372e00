/*
 * Saves bills and returns in a sample shop and reads them back through `gstLines`, first by month
 * under both choices of `purchaseDate`, then over a year for the HSN code alone. The months depend
 * on the saves before them, and their expected order is that of saving.
 */
import { run, value } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { sampleShop } from '../../testing/sample-shop';
import { Change } from '../writing/change';
import { type GstLineChoice, gstLines } from './gst-lines';

test('each document counts on the day and with the sign that its return asks for', async () => {
  const { database, page, masters } = sampleShop();
  const save = async (type: 'SIN' | 'SR' | 'PIN' | 'PR', own: string, received: string) => {
    const bill = await page.plainBill(type, own, 1);
    await page.save({ ...bill, draft: { ...bill.draft, posting_date: received, due_date: received || own } });
  };
  await save('SR', '2025-03-30', '2025-05-05');
  await save('PIN', '2025-03-29', '2025-04-02');
  await save('SIN', '2025-04-10', '');
  await save('PIN', '2025-04-28', '2025-05-03');
  await save('SR', '2025-04-20', '2025-05-04');
  await save('PR', '2025-05-06', '');

  // Passing 'invoice' moves only the PIN of 28 April that came on 3 May; the one dated 29 March
  // stays in April, since its own day lies before the year.
  const read = (month: string, purchaseDate: GstLineChoice['purchaseDate']) =>
    gstLines<{ told: string }>(
      database,
      { period: { start: `${month}-01`, end: `${month}-30` }, purchaseDate },
      "invoice_type || ' ' || direction || ' ' || sign AS told",
      'ORDER BY entry',
    ).map(line => line.told);
  expect(read('2025-04', 'posting')).toEqual(['PIN input 1', 'SIN output 1']);
  expect(read('2025-05', 'posting')).toEqual(['SR output -1', 'PIN input 1', 'SR output -1', 'PR input -1']);
  expect(read('2025-04', 'invoice')).toEqual(['PIN input 1', 'SIN output 1', 'PIN input 1']);

  const [item] = masters.items;
  const product = value<string>(database, 'SELECT "group" FROM stock WHERE id = ?', item?.id);
  // With the code blank on each line, `HSN_CODE` falls back to the one that the product has now.
  new Change(database).update('stock_groups', String(product), { hsn: '31021000' });
  run(database, "UPDATE invoice_items SET hsn = ''");
  const year = { period: { start: '2025-04-01', end: '2026-03-31' }, purchaseDate: 'posting' } as const;
  expect(gstLines(database, year, 'DISTINCT hsn_code')).toEqual([{ hsn_code: '31021000' }]);
});
