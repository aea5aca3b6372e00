/*
 * Runs `chargeInterest` over one small ledger under changed terms, then over its edge cases.
 * Amounts are in paise, and interest on a credit balance is negative.
 */
import { expect, test } from 'vitest';
import { chargeInterest, type InterestTerms } from './interest';

/**
 * Rate and basis differ by side, so figures worked out with the wrong side's terms would not
 * match.
 */
const TERMS: InterestTerms = {
  method: 'single',
  side: 'both',
  debit: { rate: 12, basis: 360 },
  credit: { rate: 6, basis: 365 },
  creditDays: 0,
};

const posting = (date: string, debit: number, credit = 0) => ({ date, debit, credit });

// 1,000.00 brought forward, 400.00 more by a bill with 9 credit days and a loan of the same day, then 2,000.00 paid:
// 600.00 are left in credit.
const POSTINGS = [
  posting('2028-02-01', 100_000),
  { ...posting('2028-02-11', 30_000), creditDays: 9 },
  posting('2028-02-11', 10_000),
  posting('2028-02-28', 0, 200_000),
];

// One pair is expected for each posting. By balance, 1,400.00 at 12% for 17 of 360 days is 793
// paise; the bill before it stands for 0 days, as the loan follows on the same day. Bill-wise, its
// 300.00 count from 20 February: 10 days, 100 paise.
test.each<[string, Partial<InterestTerms>, [days: number, paise: number][]]>([
  // 2028 has a 29 February: 17 days from the 11th to the 28th, then 2 to the 1st of March.
  [
    'each balance until the next',
    {},
    [
      [10, 333],
      [0, 0],
      [17, 793],
      [2, -20],
    ],
  ],
  [
    'the To date too',
    { method: 'multiple' },
    [
      [10, 333],
      [0, 0],
      [17, 793],
      [3, -30],
    ],
  ],
  [
    'each amount to the To date, a bill after its credit days',
    { method: 'bill-wise' },
    [
      [29, 967],
      [10, 100],
      [19, 63],
      [2, -66],
    ],
  ],
  [
    'debit balances alone',
    { side: 'debit' },
    [
      [10, 333],
      [0, 0],
      [17, 793],
      [0, 0],
    ],
  ],
  [
    'credit balances alone',
    { side: 'credit' },
    [
      [0, 0],
      [0, 0],
      [0, 0],
      [2, -20],
    ],
  ],
])('charges %s', (_, terms, charges) => {
  const charged = chargeInterest(POSTINGS, '2028-03-01', { ...TERMS, ...terms });
  expect(charged.map(({ days, interest }) => [days, interest])).toEqual(charges);
});

test('a period of one day, or without postings, earns nothing but what was brought forward', () => {
  expect(chargeInterest([], '2028-03-01', TERMS)).toEqual([]);
  expect(chargeInterest([posting('2028-03-01', 100_000)], '2028-03-01', TERMS)).toEqual([
    { days: 0, interest: 0 },
  ]);
  // 365 days over a basis of 360 earn more than the yearly 12%: 12,167 paise on 1,000.00.
  expect(chargeInterest([posting('2027-04-01', 100_000)], '2028-03-31', TERMS)).toEqual([
    { days: 365, interest: 12_167 },
  ]);
});
