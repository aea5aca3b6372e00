/*
 * Follows a purchase bill from its photo into the books and back to the next photo. The reader's
 * answer is set by the test, and the real matching, checks, saving and reports work on it. One
 * line is recognised by the books and the other is chosen by hand; then the bill is saved and the
 * outcome is sent back. A second bill with the same lines shows what was learnt, so the outcome
 * must be written before that read.
 */
import type { BillLine } from '@zarvo/bill-model/bill-line';
import { headerFromRead } from '@zarvo/bill-model/bill-read/header';
import { billReadChecks } from '@zarvo/bill-model/bill-read/read-checks';
import { lineFromRead, matchBillRead } from '@zarvo/bill-model/bill-read/read-lines';
import { billReadOutcome } from '@zarvo/bill-model/bill-read/read-outcome';
import { billReadRecord } from '@zarvo/bill-model/bill-read/read-record';
import { sampleRead, sampleReadLine } from '@zarvo/bill-model/bill-read/sample-read';
import { billTotals } from '@zarvo/bill-model/bill-totals';
import type { BillReadAnswer } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { expect, test } from 'vitest';
import { openReadingShop } from './reading-shop';

/**
 * Lies within YEAR, or the ledger and the GST register asked for below wouldn't show the bill.
 */
const DAY = '2025-09-12';
const YEAR = 'start_date=2025-04-01&end_date=2026-03-31';
const RATES = [0, 5, 12, 18];

test('a photographed purchase reaches stock, ledger and GSTR-2, and teaches the books what its supplier calls things', async () => {
  const { printed, masters, books, page } = await openReadingShop();
  // The bill asks 100 rupees for each, and what costs more than its MRP is never matched by itself.
  const [known, renamed] = masters.items.filter(({ listed }) => listed.mrp > 100);
  // It needs a GSTIN, because the read names its supplier by that, and it is of the shop's own
  // state.
  const supplier = masters.suppliers.find(
    ({ gstin, town }) => gstin && town.state_code === masters.stateCode,
  );
  if (!known || !renamed || !supplier) throw new Error('The sample lacks an item or a supplier.');
  // Put in front before plainBill makes the purchase below, whose party has to be the supplier
  // that the photo names.
  masters.suppliers.unshift(supplier);
  // The first line is the item's own name without its spaces, which must still be recognised. The
  // second bears a name that the books don't have, and 2 free units.
  const lines = [
    sampleReadLine({
      description: known.name.replaceAll(' ', ''),
      printed_pack: '',
      gst_rate: known.gst_rate,
    }),
    sampleReadLine({
      description: `SPL. MIX 7 ${renamed.listed.packing_label}`,
      printed_pack: '',
      printed_free: 2,
      gst_rate: renamed.gst_rate,
    }),
  ];
  // Sets what the reader will answer, then sends the photos. The photo is merely the invoice
  // number as bytes, which is how the test can tell from printed.photos what arrived.
  const readBill = async (invoice_number: string): Promise<BillReadAnswer> => {
    printed.bill = sampleRead({
      supplier_gstin: supplier.gstin,
      invoice_number,
      invoice_date: DAY,
      lines,
    }).result;
    const images = [{ media_type: 'image/jpeg', data: Buffer.from(invoice_number).toString('base64') }];
    return books.write('POST', 'bill-reads', { kind: 'bill', images, key: `photos-of-${invoice_number}` });
  };

  const answer = await readBill('KA-12');
  expect(printed.photos).toEqual(['KA-12']);
  const items: StockItem[] = await books.read('items');
  const bill = await page.plainBill('PIN', DAY, 1);
  const { tax } = bill;
  const matched = matchBillRead(answer, items, tax, RATES, DAY);
  expect(matched.lines.map(({ found }) => found)).toEqual([known.id, '']);
  const header = headerFromRead(answer);
  const party = bill.draft.party.account_id;
  // Made before the user's choice is put in, so it holds what the books had matched by themselves.
  // The outcome further down sets the saved lines against it.
  const record = billReadRecord({ ...matched, header, party, bought: [], tax, billDate: DAY });

  // The user chooses the item that the books couldn't know.
  const chosen = items.find(({ id }) => id === renamed.id);
  // A line that was matched stays as it is. One without a match is built from the same read with
  // the chosen item, and stays null if there is none.
  const entries = matched.lines.map(entry => ({
    ...entry,
    line: entry.line ?? (chosen && lineFromRead(entry.id, entry.read, chosen, tax, RATES, DAY)) ?? null,
  }));
  const billLines = entries.flatMap(({ line }): BillLine[] => (line ? [line] : []));
  const totals = billTotals(billLines, tax);
  // Asks the books anew at each call for what is entered from this supplier. So the same read has
  // no remarks before the save and is told as a repeat after it.
  const checksOf = async () => {
    const query = new URLSearchParams({ type: 'PR', account: party });
    const { entered } = (await books.read(`return-bill-lines?${query}`)).data;
    const company = { companyGstin: '', companyState: masters.stateCode };
    const read = { header, lines: entries, charges: [], reading: answer.result };
    return billReadChecks({ ...read, ...company, totals, rates: RATES, entered }).map(({ text }) => text);
  };
  expect(await checksOf()).toEqual([]);

  // The bill is saved under the number that was read, and by this number the check recognises it.
  const draft = { ...bill.draft, invoice_number: header.invoiceNumber, invoice_date: DAY };
  const id = await page.save({ ...bill, draft, lines: billLines });
  expect(await checksOf()).toEqual(['Bill KA-12 from this supplier is already entered.']);
  const stock: StockItem[] = await books.read('items');
  const onHand = (list: StockItem[]) => list.find(item => item.id === renamed.id)?.quantity_on_hand ?? 0;
  // Free goods are goods, and cost nothing more.
  expect(onHand(stock)).toBe(onHand(items) + 12);
  // Two lines of 10 units at 100 rupees. The stock above grew by 12, the 10 paid for and the 2
  // free ones.
  expect(totals.taxable).toBe(2000);
  const ledger = (await books.read(`reports/ledger?${YEAR}&account=${party}`)).data;
  expect(ledger).toContainEqual(expect.objectContaining({ amount: totals.net, is_credit: true }));
  const register = (await books.read(`reports/gst-return-register?return_type=gstr2&${YEAR}`)).data;
  expect(JSON.stringify(register)).toContain(`"invoice_id":"${id}"`);

  const names = new Map(items.map(item => [item.id, item.name]));
  const outcome = billReadOutcome(record, draft, billLines, tax, names);
  await books.write('POST', 'bill-reads/outcome', outcome);
  // Another number, but the same supplier and lines. The item chosen by hand must now be found as
  // surely as the one known from the start.
  const next = await readBill('KA-13');
  const sure = next.result.lines.map(({ item_id, confidence }) => [item_id, confidence]);
  expect(sure).toEqual([known, renamed].map(item => [item.id, 'high']));
});
