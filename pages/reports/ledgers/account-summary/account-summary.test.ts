/*
 * Checks the lines, sums and closing balance that the model makes of one party's ledger. Each case
 * gives the model the same answer, so the results differ only through the side and the Find text.
 */
import type { AccountSummaryEntry } from '@zarvo/native-contract/books/reports/ledgers/account-summary';
import { expect, test } from 'vitest';
import { buildAccountSummaryLines } from './model';
import type { AccountSummarySide } from './route';

const entry = (id: string, voucher_type: string, line: number, item_name: string, amount: number) =>
  ({
    ledger_id: id,
    voucher_type,
    line,
    item_name,
    narration: 'on account',
    voucher_reference: id,
    amount: Math.abs(amount),
    is_credit: amount < 0,
  }) as AccountSummaryEntry;

/**
 * The opening is in hundredths and stands for 150 in credit, while the entry amounts are whole.
 * Both lines of s1 carry the bill's 300, which must count once.
 */
const answer = {
  summary: { opening_balance: 150_00, opening_balance_is_credit: true },
  ledger: [
    entry('s1', 'SIN', 1, 'Urea', 300),
    entry('s1', 'SIN', 2, 'Zinc', 300),
    entry('p1', 'PIN', 1, 'Zinc', -80),
    entry('r1', 'CR', 1, '', -150),
  ],
};

// For the supplier side the sale is left out: -150 - 80 = -230, then -380 after the receipt. Find
// hides the receipt's line, yet the sums still hold it.
test.each<[AccountSummarySide, string, string[], number[]]>([
  ['both', '', ['Urea 300 150', 'Zinc 0 150', 'Zinc -80 70', 'on account -150 -80'], [300, 230, -80]],
  ['customer', '', ['Urea 300 150', 'Zinc 0 150', 'on account -150 0'], [300, 150, 0]],
  ['supplier', 'zinc', ['Zinc -80 -230'], [0, 230, -380]],
])('the side %s with Find %j', (side, q, told, sums) => {
  const { lines, totals, closing } = buildAccountSummaryLines(answer, { side, q });
  expect(lines.map(line => `${line.particulars} ${line.debit - line.credit} ${line.balance}`)).toEqual(told);
  expect([totals.debit, totals.credit, closing]).toEqual(sums);
});
