/*
 * Checks how `settle` spreads payments over debts: `told` flattens its result into lines of text,
 * so that one comparison covers order, amounts, rests and advances.
 */
import { expect, test } from 'vitest';
import { settle } from './settle';

const debit = (name: string, debit: number) => ({ name, debit, credit: 0 });
const credit = (name: string, credit: number) => ({ name, debit: 0, credit });

/** "bill 100: receipt 60, rest 40" for each item owed, then the advances. */
function told(opening: number, rows: ReturnType<typeof debit>[], side: 'debit' | 'credit' = 'debit') {
  const { owed, advances } = settle({ opening, rows }, side);
  // A null row is the balance brought forward, which can be owed or can itself pay.
  const part = ({ row, amount }: { row: { name: string } | null; amount: number }) =>
    `${row?.name ?? 'opening'} ${amount}`;
  return [
    ...owed.map(item => `${part(item)}: ${[...item.settledBy.map(part), `rest ${item.rest}`].join(', ')}`),
    ...advances.map(advance => `advance ${part(advance)}`),
  ];
}

test('receipts settle the opening and then the oldest bills, whatever came first', () => {
  const bills = [debit('May', 100), credit('cash', 130), debit('June', 50), debit('July', 20)];
  expect(told(40, bills)).toEqual([
    'opening 40: cash 40, rest 0',
    'May 100: cash 90, rest 10',
    'June 50: rest 50',
    'July 20: rest 20',
  ]);
  // The 70 in advance pays June's 50 and July's 20, so nothing is left for the cheque or cash to
  // settle.
  expect(told(-70, [credit('cheque', 60), ...bills.slice(2), credit('cash', 5)])).toEqual([
    'June 50: opening 50, rest 0',
    'July 20: opening 20, rest 0',
    'advance cheque 60',
    'advance cash 5',
  ]);
});

test("a supplier's bills stand on the other side", () => {
  // With the sign turned, -10 is owed: the 25 paid covers it, then 15 of May's 30.
  expect(told(-10, [credit('May', 30), debit('paid', 25)], 'credit')).toEqual([
    'opening 10: paid 10, rest 0',
    'May 30: paid 15, rest 15',
  ]);
});
