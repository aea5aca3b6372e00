/*
 * Checks the path from raw rows through the screen list to the printed order, and how the search
 * parser treats the GSTIN choice. The rows run through the real column table, so the party sums
 * are covered too.
 */
import type { ExtraDiscountRow } from '@zarvo/native-contract/books/reports/analytics/extra-discounts';
import { expect, test } from 'vitest';
import { extraDiscountColumns } from './columns';
import { buildExtraDiscountLines, extraDiscountPrintRows } from './model';
import { parseExtraDiscountSearch } from './route';

/**
 * The party's name doubles as its id and the invoice id as its number, so the expected lists can
 * name rows directly. Extra discount is 0 throughout, which is why that column is expected as not
 * found.
 */
function row(invoice_id: string, kind: ExtraDiscountRow['kind'], party_name: string, discount: number) {
  return {
    ...{ invoice_id, kind, party_id: party_name, party_name, date: '2025-06-01', invoice_number: invoice_id },
    ...{ place: 'GUNTUR', gross_amount: 100, net_amount: 90, discount_amount: discount, extra_discount: 0 },
  };
}

test('paper lists each party with its bills, then its returns, and what is left', () => {
  // Given out of order on purpose: the return comes before its bill, and Rama before Anil.
  const rows = [row('S2', 'SR', 'Rama', -4), row('S1', 'SIN', 'Rama', 10), row('S3', 'SIN', 'Anil', 5)];
  const table = extraDiscountColumns('customer', false);
  const view = buildExtraDiscountLines(rows, { q: '', sort: '' }, table);
  expect(view).toMatchObject({
    bills: 2,
    returns: 1,
    filled: { extra: { listed: false, found: false } },
    totals: { discount: 11 },
  });
  const printed = extraDiscountPrintRows(view.rows, table).map(one =>
    one.kind === 'group' ? [one.label, one.figures.discount] : one.id,
  );
  // Rama has 10 on the bill and -4 on the return, so 6 in both heading and total; with Anil's 5
  // that makes the 11 above.
  expect(printed).toEqual([
    ['Name : Anil', 5],
    'S3',
    ['Total', 5],
    ['Name : Rama', 6],
    'S1',
    'S2',
    ['Net (bills less returns)', 6],
  ]);
});

test('suppliers have no choice by GSTIN', () => {
  // The GSTIN choice is dropped for suppliers even when the address holds it.
  expect(parseExtraDiscountSearch({ side: 'supplier', gst: 'registered' }).gst).toBe('');
  // An unknown side falls back to customer first, and so the GSTIN choice is kept.
  expect(parseExtraDiscountSearch({ side: 'other', gst: 'registered' })).toMatchObject({
    side: 'customer',
    gst: 'registered',
  });
});
