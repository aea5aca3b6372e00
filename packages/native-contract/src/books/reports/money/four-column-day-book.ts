import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import type { ColumnsByDay } from '../../columns';
import { periodQuery } from '../report-query';
import type { MoneyBookLine, OpeningBalance } from './money-book-line';

const dayBookVariant = z.enum(['standard', 'cash', 'bills']);
export type DayBookVariant = z.infer<typeof dayBookVariant>;

/** Cash stands in `receipt` and `payment`, all else in `credit` and `debit`. */
export interface DayBookEntry extends MoneyBookLine {
  receipt: number;
  credit: number;
  debit: number;
  payment: number;
}

/** The opening is that of all cash accounts together. */
export interface FourColumnDayBook extends OpeningBalance {
  show_cash_balances: boolean;
  days: ColumnsByDay<DayBookEntry>;
}

/** Every document, all but credit bills and notes that move no cash, or credit bills and notes alone. */
export const getFourColumnDayBook = endpoint('GET', '/api/zarvo/financial-reports/four-column-day-book', {
  query: z.object({ ...periodQuery, variant: z._default(dayBookVariant, 'standard') }),
}).answers<{ data: FourColumnDayBook }>();
