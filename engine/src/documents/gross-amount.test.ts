/*
 * Checks that one bill shows the same gross amount wherever it is read. Each test saves an invoice
 * through the sample books, reads it back, and compares the saved bill with the document register;
 * the first also covers two reports, the second the labelled totals and the lines rebuilt from the
 * saved bill. Both bill 10 units at 1,000 before 18% GST, less 10%: 10,000 gross, 9,000 taxable,
 * 1,620 tax and 10,620 net.
 */
import { labelledTotals } from '@zarvo/bill-model/document-lines';
import { linesFromSaved } from '@zarvo/bill-model/saved-bill';
import { recordsOfDays } from '@zarvo/native-contract/books/columns';
import type { RatedDocumentRow } from '@zarvo/native-contract/books/documents/document-register';
import { expect, test } from 'vitest';
import { readWritten } from '../../testing/read-written';
import { yearBounds } from '../figures/year-bounds';
import { extraDiscounts } from '../reports/analytics/extra-discounts';
import { tdsTcs } from '../reports/gst/tds-tcs';
import { openSample } from '../sample/open-sample';
import { saveInvoice } from '../sample/save-invoice';
import { Change } from '../writing/change';
import { documentRegister } from './register';
import { readInvoice } from './saved-invoice';

test('a discount off a price with GST leaves the gross as it is everywhere, also on older bills', () => {
  const { database, masters } = openSample();
  const change = new Change(database);
  // A customer without a GSTIN is the case in which the discount is counted on the price with GST:
  // 10% of 11,800 is 1,180.
  const party = masters.customers.find(({ gstin }) => !gstin);
  const [item] = masters.items;
  const [batch] = item?.batches ?? [];
  if (!party || !item || !batch) throw new Error('The sample has no masters.');
  const discounts = [{ basis: 'percent' as const, value: 10 }];
  const lines = [{ item, batch, units: 10, rate: 1000, gst_rate: 18, discounts }];
  const id = saveInvoice(change, masters, {
    type: 'SIN',
    date: '2025-06-01',
    party,
    payment: 'credit',
    lines,
  });
  // Puts the gross of an older bill into the line, in paise: 9,000 taxable plus the 1,180 discount
  // with GST makes 10,180. Reading has to arrive at 10,000 in spite of it.
  change.updateWhere('invoice_items', { gross_amount: 10_180_00 }, { invoice: id });
  // The bill's own total is stored apart from its lines, so it needs the same value.
  change.update('invoice_master', id, { gross_amount: 10_180_00 });

  const saved = readInvoice(database, id);
  // The discount keeps its GST here, so gross less discount does not give the taxable amount:
  // 10,000 less 1,180 is 8,820, not 9,000.
  expect(saved).toMatchObject({ gross_amount: 10_000, discount_amount: 1180, taxable_amount: 9000 });
  expect(saved.items[0]).toMatchObject({ gross_amount: 10_000, discount_percent: 10 });
  const period = yearBounds(database);
  const register = documentRegister(database, { period, types: ['SIN'], withRates: true });
  const [row] = recordsOfDays<RatedDocumentRow>(readWritten(register));
  // The register takes the discount without GST, so here the three figures do add up: 9,000 and
  // 1,000 make 10,000.
  expect(row?.rates).toMatchObject([{ gross: 10_000, discount: 1000, taxable: 9000 }]);
  expect(extraDiscounts(database, period, { party_type: 'customer' })).toMatchObject([
    { gross_amount: 10_000 },
  ]);
  expect(tdsTcs(database, period, 'S')).toMatchObject([{ gross: 10_000 }]);
});

test('a supplier without a GSTIN has his whole price as gross, on the saved bill and in the list', () => {
  const { database, masters } = openSample();
  const [item] = masters.items;
  const [batch] = item?.batches ?? [];
  const [supplier] = masters.suppliers;
  if (!item || !batch || !supplier) throw new Error('The sample has no masters.');
  const discounts = [{ basis: 'percent' as const, value: 10 }];
  // With the GSTIN blanked, the tax counts as not charged by the supplier and stays part of the
  // price.
  const id = saveInvoice(new Change(database), masters, {
    type: 'PIN',
    date: '2025-06-01',
    party: { ...supplier, gstin: '' },
    payment: 'credit',
    lines: [{ item, batch, units: 10, rate: 1000, gst_rate: 18, discounts }],
  });
  const saved = readInvoice(database, id);
  const register = documentRegister(database, {
    period: yearBounds(database),
    types: ['PIN'],
    withRates: true,
  });
  const [row] = recordsOfDays<RatedDocumentRow>(readWritten(register));
  // The register counts the uncharged tax as cost: 11,800 less 1,180 is 10,620, which is 9,000 and
  // the 1,620 tax.
  expect(row?.rates).toMatchObject([{ gross: 11_800, discount: 1180, taxable: 10_620 }]);
  expect(saved).toMatchObject({ gross_amount: 11_800, taxable_amount: 9000, net_amount: 10_620 });
  // Only gross and discount lead to the net amount. The entries marked as info tell what it
  // contains: 9,000 and twice 810 make 10,620 again.
  expect(labelledTotals(saved, false, false)).toEqual([
    { label: 'Gross', amount: 11_800 },
    { label: 'Discount', amount: -1180 },
    { label: 'Taxable', amount: 9000, info: true },
    { label: 'CGST incl.', amount: 810, info: true },
    { label: 'SGST incl.', amount: 810, info: true },
  ]);
  // The rebuilt line goes back to the price before tax, 10 times 1,000, unlike the bill's gross of
  // 11,800.
  expect(linesFromSaved(saved)).toMatchObject([{ gross_amount: 10_000, taxable_amount: 9000 }]);
});
