/*
 * Checks which debts stay open in a party's ledger once money has also flowed against the usual
 * direction. `debts` enters deeds into a sample's books, settles the ledger of one customer and
 * writes each debt as a line of text, which the tables of cases compare. They cover payouts to a
 * customer, cheques that come back, and the same rules with the sides changed for a supplier.
 */
import { expect, test } from 'vitest';
import { type TradeDeed, trade } from '../../testing/trade';
import { openSample } from '../sample/open-sample';
import { Change } from '../writing/change';
import { accountRows } from './account-rows';
import { settleLedgers } from './open-bills';
import type { OwedSide } from './settle';

/**
 * The day is month and day of 2025, the amount in rupees. Deeds are entered in the order of the
 * list, which matters where two share a day.
 */
type Deed = [day: string, deed: TradeDeed, amount: number];

/** "04-10 300: 05-01 BR 100, 200 open" for each debt after these deeds, which begin with a balance in rupees. */
function debts(opening: number, deeds: readonly Deed[], side: OwedSide): string[] {
  const { database, masters } = openSample();
  const [party] = masters.customers;
  if (!party) throw new Error('The sample has customers.');
  // The sign becomes a side: -200 is stored as 20000 paise on credit, which the shop owes to the
  // party.
  new Change(database).update('accounts_master', party.account, {
    opening_balance: Math.abs(opening) * 100,
    opening_balance_type: opening < 0 ? 'credit' : 'debit',
  });
  for (const [day, deed, amount] of deeds)
    trade(database, masters, { party, date: `2025-${day}`, deed, amount });
  const year = { start: '2025-04-01', end: '2026-03-31' };
  const [ledger] = settleLedgers(database, accountRows(database, [party.account], year), side);
  // A part without a row was settled by the balance from before the first row, so there is no date
  // or document to show.
  return (ledger?.owed ?? []).map(({ since, amount, settledBy, rest }) => {
    const parts = settledBy.map(({ row, amount: paid }) =>
      row ? `${row.date.slice(5)} ${row.document_type} ${paid / 100}` : `before ${paid / 100}`,
    );
    return `${since.slice(5)} ${amount / 100}: ${[...parts, `${rest / 100} open`].join(', ')}`;
  });
}

// In the loan case nothing is owed on 08-05, so the 500 become a debt of their own, and the later
// 100 go to the oldest debt: 300 - 100 = 200 open. In the last case 400 paid on a bill of 300
// leave 100 in advance; of the 150 paid out, 100 return that and 50 are a new debt.
test.each<[string, number, Deed[], string[]]>([
  [
    'settles what he has sold to it, and not his old bill',
    0,
    [
      ['04-10', 'buys', 300],
      ['08-05', 'sells', 500],
      ['09-20', 'gets by bank', 500],
    ],
    ['04-10 300: 300 open'],
  ],
  [
    'settles what is entered later on the same day',
    0,
    [
      ['04-10', 'buys', 300],
      ['08-05', 'gets cash', 500],
      ['08-05', 'sells', 500],
    ],
    ['04-10 300: 300 open'],
  ],
  [
    'settles what a journal says that he is owed, out of the bank by a journal, too',
    0,
    [
      ['04-10', 'buys', 300],
      ['08-05', 'earns by journal', 50],
      ['08-06', 'gets by journal', 50],
    ],
    ['04-10 300: 300 open'],
  ],
  [
    'settles what it has owed him since last year',
    -200,
    [
      ['04-10', 'gets cash', 200],
      ['04-11', 'buys', 300],
    ],
    ['04-11 300: 300 open'],
  ],
  [
    'is a loan where it owes nothing yet; a journal between other accounts pays nothing',
    0,
    [
      ['04-10', 'buys', 300],
      ['08-05', 'gets cash', 500],
      ['08-06', 'sells', 100],
      ['08-07', 'owes by journal', 40],
    ],
    ['04-10 300: 08-06 PIN 100, 200 open', '08-05 500: 500 open', '08-07 40: 40 open'],
  ],
  [
    'gives back what he had paid in advance, and the rest is a loan',
    0,
    [
      ['04-10', 'buys', 300],
      ['04-20', 'pays cash', 400],
      ['04-25', 'gets cash', 150],
      ['05-10', 'buys', 70],
    ],
    ['04-10 300: 04-20 CR 300, 0 open', '04-25 50: 50 open', '05-10 70: 70 open'],
  ],
])('what the shop pays a customer %s', (_, opening, deeds, expected) => {
  expect(debts(opening, deeds, 'debit')).toEqual(expected);
});

/**
 * A bill that is settled in full, so a case that opens it again shows that the later deed undid
 * the payment.
 */
const BILL_PAID: Deed[] = [
  ['04-10', 'buys', 300],
  ['04-30', 'pays by bank', 300],
];

// The payout has to match a bank payment in amount and follow it within a month: 05-30 is 30 days
// after 04-30 and still counts, 05-31 doesn't. Payments typed on one day may match together, as
// 100 + 200 = 300. Once the bill is open again, other credits settle it: goods of 20 given back
// leave 280.
test.each<[string, Deed[], string[]]>([
  ['by a payment', [...BILL_PAID, ['05-05', 'gets by bank', 300]], ['04-10 300: 300 open']],
  ['by a journal', [...BILL_PAID, ['05-30', 'gets by journal', 300]], ['04-10 300: 300 open']],
  [
    'with the goods of which he has given some back',
    [...BILL_PAID, ['05-02', 'sells', 20], ['05-05', 'gets by bank', 300]],
    ['04-10 300: 05-02 PIN 20, 280 open'],
  ],
  [
    'also if he has given back more, of what he had bought before',
    [['04-05', 'buys', 500], ['04-08', 'sells', 400], ...BILL_PAID, ['05-05', 'gets by bank', 300]],
    ['04-05 500: 04-08 PIN 400, 100 open', '04-10 300: 300 open'],
  ],
  [
    'though he has paid more in advance',
    [...BILL_PAID, ['05-02', 'pays cash', 400], ['05-05', 'gets by bank', 300]],
    ['04-10 300: 05-02 CR 300, 0 open'],
  ],
  [
    'and is the newest of two',
    [...BILL_PAID, ['05-01', 'buys', 300], ['05-02', 'pays by bank', 300], ['05-05', 'gets by bank', 300]],
    ['04-10 300: 04-30 BR 300, 0 open', '05-01 300: 300 open'],
  ],
  [
    'that was typed in a row for each bill',
    [
      ['04-10', 'buys', 100],
      ['04-12', 'buys', 200],
      ['04-30', 'pays by bank', 100],
      ['04-30', 'pays by bank', 200],
      ['05-05', 'gets by bank', 300],
    ],
    ['04-10 100: 100 open', '04-12 200: 200 open'],
  ],
  [
    'after more than a month: that is another matter',
    [...BILL_PAID, ['05-31', 'gets by bank', 300]],
    ['04-10 300: 04-30 BR 300, 0 open', '05-31 300: 300 open'],
  ],
  [
    'in another amount, or in cash',
    [...BILL_PAID, ['05-05', 'gets by bank', 299], ['05-05', 'gets cash', 300]],
    ['04-10 300: 04-30 BR 300, 0 open', '05-05 299: 299 open', '05-05 300: 300 open'],
  ],
])('a cheque comes back %s', (_, deeds, expected) => {
  expect(debts(0, deeds, 'debit')).toEqual(expected);
});

// The 200 he pays in cash cancel the 200 he bought, and the 600 that come back cancel the payment
// of 05-01. Only the last 100 settle his bill, which leaves 900.
test("in a supplier's ledger the sides change places", () => {
  const deeds: Deed[] = [
    ['04-10', 'sells', 1000],
    ['04-20', 'buys', 200],
    ['04-25', 'pays cash', 200],
    ['05-01', 'gets by bank', 600],
    ['05-09', 'pays by bank', 600],
    ['05-10', 'gets by bank', 100],
  ];
  expect(debts(0, deeds, 'credit')).toEqual(['04-10 1000: 05-10 BP 100, 900 open']);
});
