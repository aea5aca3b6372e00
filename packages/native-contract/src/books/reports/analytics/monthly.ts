import type { Months } from '@zarvo/values/months';
import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { saleBillQuery } from '../lines/bill-lines';
import { flag, periodQuery, textList } from '../report-query';

/** A party, a product or a group with a figure for each month; those outside the period are 0. */
export interface MonthlyRow extends Months {
  id: string;
  name: string;
  /** A customer's area or representative, a product's group; empty for none. */
  group_name: string;
}

interface MonthlyAnswer {
  data: { rows: MonthlyRow[] };
}

const monthsQuery = { ...periodQuery, all_history: z.optional(z.literal('false')) };

/** Names of item companies; all without one. */
const companies = textList;
/** Whether each month's returns are taken off. */
const include_returns = flag;
/** What the account's group is. */
const group_by = z._default(z.enum(['area', 'representative']), 'area');

/** In rupees. */
export const getMonthlyCustomerSales = endpoint(
  'GET',
  '/api/zarvo/special-reports/extended?report=monthly-customers-sales',
  { query: z.object({ ...monthsQuery, ...saleBillQuery, include_returns, group_by, companies }) },
).answers<MonthlyAnswer>();

/** Technical names, in litres or kilograms. */
export const getMonthlyTechnicalSales = endpoint(
  'GET',
  '/api/zarvo/special-reports/extended?report=monthly-technical-sales',
  {
    query: z.object({
      ...monthsQuery,
      ...saleBillQuery,
      include_returns,
      category: z._default(z.string(), ''),
    }),
  },
).answers<MonthlyAnswer>();

/** Product groups, in litres or kilograms. */
export const getMonthlyGroupSales = endpoint(
  'GET',
  '/api/zarvo/special-reports/extended?report=monthly-products-sales',
  { query: z.object({ ...monthsQuery, ...saleBillQuery, include_returns, companies }) },
).answers<MonthlyAnswer>();

/** Less returns: products in units, their groups in litres or kilograms. */
export const getMonthlyPurchases = endpoint(
  'GET',
  '/api/zarvo/special-reports/extended?report=monthly-products-purchases',
  {
    query: z.object({
      ...monthsQuery,
      group_by: z._default(z.enum(['product', 'product-group']), 'product'),
      companies,
      /** Ids of suppliers' accounts; all without one. */
      accounts: textList,
    }),
  },
).answers<MonthlyAnswer>();

/** What customers' accounts were credited with by receipts and journals, in rupees. */
export const getMonthlyReceipts = endpoint(
  'GET',
  '/api/zarvo/special-reports/extended?report=monthly-receipts',
  { query: z.object({ ...monthsQuery, group_by }) },
).answers<MonthlyAnswer>();
