import { addDays, laterDate } from '@zarvo/values/calendar-date';
import { compareCodeOrder } from '@zarvo/values/text-order';
import type { BroughtDebt } from '../../figures/interest';
import type { Period } from '../../figures/year-bounds';

/** What one set of books says of an account; amounts in paise, balances above zero in debit. */
export interface YearOfAccount<Row> {
  database: string;
  /** The business that the books belong to. */
  entity: string;
  year: Period;
  /** The opening that the year records. */
  recorded: number;
  /** Moved in the year before the period. */
  before: number;
  /** The unpaid bills behind what it brings to the period, where somebody asks for them. */
  debts?: readonly BroughtDebt[];
  /** The period's own postings. */
  rows: readonly Row[];
}

interface Movement {
  date: string;
  debit: number;
  credit: number;
}

export interface YearDifference {
  database: string;
  entity: string;
  recorded: number;
  expected: number;
}

export interface JoinedAccount<Row> {
  /** What is brought forward to the period's first day, or to that of the first books, where they begin later. */
  opening: number;
  broughtOn: string;
  debts: BroughtDebt[];
  /** By date, then by business. */
  rows: Row[];
  debit: number;
  credit: number;
  closing: number;
  differences: YearDifference[];
}

/**
 * One account over companies and years. A year goes on from the balance that the year before it closed with, whatever
 * it records itself; where the year between isn't linked, and for another business, its recorded opening counts.
 * `carried` makes the row that brings such an opening in the middle of the period: it earns no interest before.
 */
export function joinYears<Row extends Movement>(
  years: readonly YearOfAccount<Row>[],
  period: Period,
  carried: (year: YearOfAccount<Row>, amount: number) => Row,
): JoinedAccount<Row> {
  const known = years.filter(({ year }) => year.start <= period.end);
  const firstDay = known.map(({ year }) => year.start).sort(compareCodeOrder)[0] ?? period.start;
  const joined: JoinedAccount<Row> = {
    opening: 0,
    broughtOn: laterDate(firstDay, period.start),
    debts: [],
    rows: [],
    debit: 0,
    credit: 0,
    closing: 0,
    differences: [],
  };
  for (const line of linesOfYears(known)) {
    let balance = 0;
    let last: YearOfAccount<Row> | undefined;
    // The newest year knows what the ones before it left unpaid.
    const bringing = line.findLast(({ year }) => year.start <= joined.broughtOn);
    joined.debts.push(...(bringing?.debts ?? []));
    for (const next of line) {
      const { database, entity, year, recorded } = next;
      const isNext = last !== undefined && addDays(last.year.end, 1) === year.start;
      if (isNext && recorded !== balance) {
        joined.differences.push({ database, entity, recorded, expected: balance });
      }
      const jump = isNext ? 0 : recorded - balance;
      if (year.start <= joined.broughtOn) joined.opening += jump;
      else if (jump) joined.rows.push(carried(next, jump));
      joined.opening += next.before;
      balance += jump + next.before;
      for (const row of next.rows) {
        joined.rows.push(row);
        balance += row.debit - row.credit;
      }
      last = next;
    }
  }
  joined.rows.sort((a, b) => compareCodeOrder(a.date, b.date));
  for (const { debit, credit } of joined.rows) {
    joined.debit += debit;
    joined.credit += credit;
  }
  joined.closing = joined.opening + joined.debit - joined.credit;
  return joined;
}

/** Years that follow one another in one business; books that overlap stand beside each other. */
function linesOfYears<Row>(years: readonly YearOfAccount<Row>[]): YearOfAccount<Row>[][] {
  const lines: YearOfAccount<Row>[][] = [];
  const inOrder = years.toSorted(
    (a, b) => compareCodeOrder(businessOf(a), businessOf(b)) || compareCodeOrder(a.year.start, b.year.start),
  );
  for (const next of inOrder) {
    const line = lines.find(known => {
      const last = known.at(-1);
      return last && businessOf(last) === businessOf(next) && last.year.end < next.year.start;
    });
    if (line) line.push(next);
    else lines.push([next]);
  }
  return lines;
}

/** It is typed for each set of books: capitals make no other business of it, whose opening would count once more. */
function businessOf({ entity }: YearOfAccount<unknown>): string {
  return entity.toUpperCase();
}
