import { expect, test } from 'vitest';
import { bookDate } from './year-bounds';

const year = { start: '2025-04-01', end: '2026-03-31' };

test.each([
  ['SIN', '2025-04-01', '2025-04-09', '2025-04-01'],
  // Billed by the supplier before the year and received in it.
  ['PIN', '2025-03-28', '2025-04-09', '2025-04-09'],
  ['DNR', '2025-03-28', '2026-03-31', '2026-03-31'],
] as const)('%s of %s, received on %s, is booked on %s', (invoice_type, invoice_date, posting_date, date) => {
  expect(bookDate(year, { invoice_type, invoice_date, posting_date })).toBe(date);
});

test('a book date outside the year is refused with both bounds', () => {
  const sale = { invoice_type: 'SIN', invoice_date: '2026-04-01', posting_date: '' } as const;
  expect(() => bookDate(year, sale)).toThrow(
    '01-04-2026 is not in these books, which go from 01-04-2025 to 31-03-2026.',
  );
});
