/*
 * Checks how `joinYears` strings the yearly books of an account into one run, with amounts small
 * enough to add in the head. The `year` helper makes a book with one debit of 100 on 1 June,
 * unless a test replaces its rows.
 */
import { expect, test } from 'vitest';
import { joinYears, type YearOfAccount } from './joined-years';

interface Row {
  date: string;
  debit: number;
  credit: number;
}

/** A year from April on, whose period moved 100 on its first of June. */
function year(
  start: number,
  recorded: number,
  changes: Partial<YearOfAccount<Row>> = {},
): YearOfAccount<Row> {
  return {
    ...{ database: String(start), entity: 'Shop', recorded, before: 0 },
    year: { start: `${start}-04-01`, end: `${start + 1}-03-31` },
    rows: [{ date: `${start}-06-01`, debit: 100, credit: 0 }],
    ...changes,
  };
}

const carried = ({ year }: YearOfAccount<Row>, amount: number): Row => ({
  date: year.start,
  debit: Math.max(0, amount),
  credit: Math.max(0, -amount),
});

const join = (years: YearOfAccount<Row>[], start = '2024-04-01', end = '2027-03-31') =>
  joinYears(years, { start, end }, carried);

test('a year goes on from the closing before it, and tells where it records another opening', () => {
  // The newer year is passed first, yet the result runs by date. 2025 opens with 50 + 100 = 150,
  // not with the 999 it records, and closes at 250.
  expect(join([year(2025, 999), year(2024, 50)])).toMatchObject({
    opening: 50,
    debit: 200,
    closing: 250,
    differences: [{ database: '2025', entity: 'Shop', recorded: 999, expected: 150 }],
  });
  // Names that differ in case alone are one business; taken as two, the closing would be 400.
  expect(join([year(2024, 50), year(2025, 150, { entity: 'SHOP' })])).toMatchObject({
    closing: 250,
    differences: [],
  });
});

test('where a year is missing between two, the recorded opening counts', () => {
  const joined = join([year(2024, 50), year(2026, 30)]);
  expect(joined).toMatchObject({ opening: 50, closing: 130, differences: [] });
  // 2024 closes at 150 and 2026 records 30, so a credit of 120 on its first day bridges the gap.
  expect(joined.rows[1]).toEqual({ date: '2026-04-01', debit: 0, credit: 120 });
  // From the later year on, the earlier one has nothing to say.
  const later = join([year(2024, 50, { before: 100, rows: [] }), year(2026, 30)], '2026-04-01');
  expect(later).toMatchObject({ opening: 30, closing: 130 });
});

test('another business, and books that overlap, add their openings; rows stand by date, then business', () => {
  const branch = year(2024, -20, { entity: 'Branch', database: 'branch' });
  const joined = join([year(2024, 50), branch, year(2024, 1, { database: 'again', rows: [] })]);
  // 50 − 20 + 1 makes 31, and two rows of 100 bring it to 231.
  expect(joined).toMatchObject({ opening: 31, closing: 231, differences: [] });
});

test('an opening counts from the first day of its books, however early the period begins', () => {
  const branch = year(2025, 30, { entity: 'Branch', database: 'branch', rows: [] });
  const joined = join([year(2024, 50, { rows: [] }), branch], '2020-04-01');
  expect(joined).toMatchObject({ opening: 50, broughtOn: '2024-04-01', closing: 80 });
  expect(joined.rows).toEqual([{ date: '2025-04-01', debit: 30, credit: 0 }]);
  // Where the books began before the period, the opening counts from the period's own start.
  expect(join([branch], '2025-07-01').broughtOn).toBe('2025-07-01');
});

test('a period in the middle of a year opens with what moved before, and ends before later years', () => {
  const years = [year(2024, 50), year(2025, 150, { before: 100, rows: [] }), year(2026, 7)];
  years[0] = year(2024, 50, { before: 100, rows: [] });
  // 2024 closes at 50 + 100 = 150, and the 100 that 2025 moved before July makes 250. The 7 of
  // 2026 lies after the period's end and is not compared.
  expect(join(years, '2025-07-01', '2026-03-31')).toMatchObject({
    opening: 250,
    closing: 250,
    differences: [],
  });
});
