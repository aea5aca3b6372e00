import type { EnteredBill, ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import { row } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { expect, onTestFinished, test } from 'vitest';
import { answeringBooks } from '../../testing/answering-books';
import { twoYears } from '../../testing/two-years';
import { AREAS } from '../areas';
import { saveInvoice } from '../sample/save-invoice';
import { Change } from '../writing/change';

/** With another item of the same size, into which it can be merged. */
const SOLD = `
  SELECT bill.id AS bill, bill.party_account AS account, bill.invoice_number AS number, item.id AS item, twin.id AS twin
  FROM invoice_master bill JOIN invoice_items line ON line.invoice = bill.id JOIN stock item ON item.id = line.product_id
  JOIN stock twin ON twin.packing = item.packing AND twin.id <> item.id
  WHERE bill.invoice_type = 'SIN' AND bill.party_account IS NOT NULL AND line.calculation_mode = 'quantity'`;

test("last year's bills and their returns are found after a merge of their accounts and items", async () => {
  const { lastFile, database, masters, books } = twoYears();
  const old = new Database(lastFile);
  onTestFinished(() => void old.close());
  const sold = row<Record<'bill' | 'account' | 'number' | 'item' | 'twin', string>>(old, SOLD);
  const party = masters.customers.find(({ account }) => account !== sold?.account);
  const item = masters.items.find(({ id }) => id === sold?.twin);
  if (!sold || !party || !item) throw new Error('The sample sold nothing that could be merged.');
  const named = async (): Promise<ReturnBillLine[]> => {
    const { data } = await books.read(
      `return-bill-lines?type=SR&account=${party.account}&products=${item.id}`,
    );
    return data.lines.filter(({ invoice_no }: ReturnBillLine) => invoice_no === sold.number);
  };
  expect(await named()).toEqual([]);
  await books.write('POST', 'account-merge', { remove: sold.account, keep: party.account });
  await books.write('POST', `items/${sold.item}/merge`, { into: item.id });
  const [original] = await named();
  expect(original).toMatchObject({ product_id: item.id, year: '2025-26' });
  const history = await books.read(`items/${item.id}/price-history?kind=sale&account=${party.account}`);
  expect(history.data.lines).toContainEqual(expect.objectContaining({ bill: sold.number, this_party: true }));

  const back = { type: 'SR', date: '2026-04-10', party, payment: 'credit' } as const;
  const lines = [{ item, units: 1, ...(original && { original }) }];
  saveInvoice(new Change(database), masters, { ...back, lines });
  const { data } = await answeringBooks(old, AREAS).read(`invoice/${sold.bill}/returns`);
  expect(data).toContainEqual(
    expect.objectContaining({
      year: '2026-27',
      date: back.date,
      party: party.name,
      goods: [{ product_id: sold.item, quantity: 1 }],
    }),
  );
});

test("a supplier's bill of March is known as entered in whichever year somebody enters it again", async () => {
  const { lastFile, database, masters, books } = twoYears();
  const old = new Database(lastFile);
  onTestFinished(() => void old.close());
  const [party, other] = masters.suppliers;
  const [item] = masters.items;
  if (!party || !other || !item) throw new Error('The sample has suppliers and items.');
  const dated = '2026-03-30';
  const enter = (into: typeof old, date: string, number: string) =>
    saveInvoice(new Change(into), masters, {
      ...{ type: 'PIN', date, dated, number, party, payment: 'credit' },
      lines: [{ item, units: 1 }],
    });
  enter(old, dated, 'M/9');
  enter(database, '2026-04-02', 'M/10');
  await books.write('POST', 'account-merge', { remove: party.account, keep: other.account });

  const entered = async (asked: typeof books, account: string) => {
    const { data } = await asked.read(`entered-bills?account=${account}`);
    return data.filter(({ number }: EnteredBill) => number.startsWith('M/'));
  };
  const [before, after] = ['M/9', 'M/10'].map(number => ({ number, date: dated }));
  expect(await entered(books, other.account)).toEqual([after, { ...before, year: '2025-26' }]);
  expect(await entered(answeringBooks(old, AREAS), party.account)).toEqual([
    before,
    { ...after, year: '2026-27' },
  ]);
});

test("a supplier's credit note finds what went back to him this year and last, with the bills that were named", async () => {
  const { lastFile, database, masters, books } = twoYears();
  const old = new Database(lastFile);
  onTestFinished(() => void old.close());
  const [party] = masters.suppliers;
  const [item] = masters.items;
  const [batch] = item?.batches ?? [];
  if (!party || !item || !batch) throw new Error('The sample has suppliers and goods.');
  const bill = { date: '2026-03-30', party, payment: 'credit' } as const;
  const lines = [{ item, units: 5, batch }];
  saveInvoice(new Change(old), masters, { ...bill, type: 'PIN', number: 'KV/1201', lines });
  const unnamed = saveInvoice(new Change(old), masters, { ...bill, type: 'PR', lines });
  const { data } = await books.read(`return-bill-lines?type=PR&account=${party.account}`);
  const original = data.lines.find(({ invoice_no }: ReturnBillLine) => invoice_no === 'KV/1201');
  const back = [{ item, units: 2, batch, original }];
  const april = { ...bill, date: '2026-04-10', type: 'PR', lines: back } as const;
  const named = saveInvoice(new Change(database), masters, april);

  const sql =
    'SELECT invoice_number AS number, net_amount / 100.0 AS amount FROM invoice_master WHERE id = ?';
  const numbered = (books: typeof database, id: string) =>
    row<{ number: string; amount: number }>(books, sql, id);
  const { returns } = await books.read(`entered-bills?paper=CNR&account=${party.account}`);
  expect(returns).toContainEqual({ ...numbered(database, named), bills: ['KV/1201'] });
  expect(returns).toContainEqual({ ...numbered(old, unnamed), bills: [], year: '2025-26' });
});
