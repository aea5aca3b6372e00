import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery, textList } from '../report-query';
import { dayBoundary } from './bill-ageing';

/** What stands for the number of a balance brought forward that was settled, until a later payment opened it again. */
export const OPENED_AGAIN = 'Opened again';

/** A part of a bill that one document settled, or what is unpaid of it. */
export interface CashDiscountRow {
  /** Of the bill. */
  date: string;
  /** Begins with "Op." for what was brought forward. */
  invoice_number: string;
  /** On the bill's first line alone. */
  invoice_amount: number;
  settled: number;
  /** Empty for what is unpaid. */
  settlement_date: string;
  /** The code of the document, "OB" for a balance brought forward, "Pend." for what is unpaid. */
  settlement_type: string;
  days: number;
  discount_percent: number;
  discount: number;
  due: number;
}

/** What earns a discount: a prompt payment, not goods that came back. */
export const cashDiscountSettlementTypes = {
  customer: ['BR', 'CR', 'OB'],
  supplier: ['BP', 'CP', 'OB', 'JV', 'CNR'],
} as const;

export const getCashDiscount = endpoint('GET', '/api/zarvo/special-reports/extended?report=cash-discount', {
  query: z.object({
    ...periodQuery,
    kind: z.enum(['customer', 'supplier']),
    /** The one party. */
    accounts: textList.check(z.length(1)),
    /** Four day boundaries, joined by commas. */
    buckets: numbers(dayBoundary, 4),
    /** The percentages of the five ranges. */
    discounts: numbers(z.coerce.number().check(z.gte(0), z.lt(100)), 5),
  }),
}).answers<{ data: { rows: CashDiscountRow[] } }>();

function numbers(each: typeof dayBoundary, count: number) {
  return z.pipe(
    z.pipe(
      z.string(),
      z.transform((text): unknown[] => text.split(',')),
    ),
    z.array(each).check(z.length(count)),
  );
}
