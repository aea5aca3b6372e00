/*
 * Describes one report in two views, a row for each account or a row for each month. Both take the
 * same period and grouping and share the trade figures; the monthly view can also be narrowed to
 * chosen groups.
 */
import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { textList } from '../report-query';
import { type OutstandingAccount, outstandingQuery, partyGrouping } from './outstanding-account';

/** What customers bought on credit and how they paid it. */
interface CustomerTrade {
  sales: number;
  cash: number;
  bank: number;
  sales_returns: number;
}

export interface OutstandingDetailRow extends OutstandingAccount, CustomerTrade {
  city: string;
  representative: string;
  other_debits: number;
  other_credits: number;
}

/**
 * Has no account and no balances, so a month's figures can't be traced back to a party.
 */
export interface OutstandingMonthRow extends CustomerTrade {
  /** YYYY-MM */
  month: string;
}

/**
 * The path fixes `view`, so the query schema leaves it out.
 */
export const getOutstandingDetail = endpoint(
  'GET',
  '/api/zarvo/special-reports/extended?report=outstanding-detail&view=detail',
  { query: z.object({ ...outstandingQuery, group_by: partyGrouping }) },
).answers<{ data: { rows: OutstandingDetailRow[] } }>();

export const getOutstandingMonths = endpoint(
  'GET',
  '/api/zarvo/special-reports/extended?report=outstanding-detail&view=monthly',
  {
    query: z.object({
      ...outstandingQuery,
      group_by: partyGrouping,
      /** Areas or representatives; none for all. */
      groups: textList,
    }),
  },
).answers<{ data: { rows: OutstandingMonthRow[] } }>();
