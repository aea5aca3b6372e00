import { expect, test } from 'vitest';
import { datedAheadDoubts } from './bill-dates';

test.each([
  ['a sale of tomorrow', { invoice_date: '2027-01-02', posting_date: '2027-01-01' }, false, ['date']],
  ['a sale of today', { invoice_date: '2027-01-01', posting_date: '2027-01-01' }, false, []],
  [
    'goods that come tomorrow',
    { invoice_date: '2026-12-31', posting_date: '2027-01-02' },
    true,
    ['received'],
  ],
])('%s is asked about where its day is to come', (_, paper, isReceived, asked) => {
  expect(datedAheadDoubts(paper, isReceived, '2027-01-01').map(({ at }) => at)).toEqual(asked);
});
