import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { saleBillQuery } from '../lines/bill-lines';
import { periodQuery } from '../report-query';

/** The bills of a day; what was paid by wallet stands with the cards. */
type DayTotals<Trade extends 'sales' | 'purchases'> = { date: string } & Record<
  `${'credit' | 'cash' | 'card' | 'total'}_${Trade}`,
  number
>;

export type DaySales = DayTotals<'sales'>;
export type DayPurchases = DayTotals<'purchases'>;

const dayQuery = {
  ...periodQuery,
  /** Without it the same amounts less their GST. */
  with_tax: z._default(z.enum(['Y', 'N']), 'Y'),
  category: z._default(z.string(), ''),
};

/** `R` asks for the returns. */
export const getDayToDaySales = endpoint('GET', '/api/zarvo/analytical-reports/day-to-day-sales', {
  query: z.object({ ...dayQuery, ...saleBillQuery, type: z._default(z.enum(['S', 'R']), 'S') }),
}).answers<{ data: DaySales[] }>();

export const getDayToDayPurchases = endpoint('GET', '/api/zarvo/analytical-reports/day-to-day-purchases', {
  query: z.object({ ...dayQuery, type: z._default(z.enum(['P', 'R']), 'P') }),
}).answers<{ data: DayPurchases[] }>();
