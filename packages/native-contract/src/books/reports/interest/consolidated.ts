import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { flag, periodQuery, textList } from '../report-query';
import {
  type InterestRow,
  type InterestTotals,
  interestRate,
  interestSide,
  type StatementRow,
  type StatementTotals,
} from './interest-report';

/** A year that records another opening than the year before closes with. */
export interface OpeningDifference {
  database_id: string;
  entity: string;
  recorded: number;
  recorded_is_credit: boolean;
  expected: number;
  expected_is_credit: boolean;
}

/** One account over companies and years, as one ledger. */
export interface ConsolidatedLedger extends StatementTotals {
  opening: number;
  opening_is_credit: boolean;
  rows: StatementRow[];
  /** Those that were read. */
  databases: { id: string; label: string; entity: string }[];
  opening_differences: OpeningDifference[];
}

export interface ConsolidatedInterest extends InterestTotals {
  ledger: ConsolidatedLedger;
  /** The balance brought forward is the first of them. */
  rows: InterestRow[];
}

/** Amounts without a sign, their sides beside them. */
export interface ConsolidatedPartyRow extends InterestTotals {
  /** Of the linked account. */
  account_id: string;
  account_name: string;
  legal_name: string;
  account_type: string;
  areas: string[];
  mobile: string;
  opening: number;
  opening_is_credit: boolean;
  debit: number;
  credit: number;
  closing: number;
  closing_is_credit: boolean;
  opening_differences: OpeningDifference[];
}

const basis = z.coerce.number().check(z.gte(1), z.lte(9999));
const statementQuery = { ...periodQuery, account: z.string() };

export const getConsolidatedLedger = endpoint('GET', '/api/zarvo/financial-reports/consolidated-ledger', {
  query: z.object(statementQuery),
}).answers<{ data: ConsolidatedLedger }>();

export const getConsolidatedInterest = endpoint('GET', '/api/zarvo/financial-reports/consolidated-interest', {
  query: z.object({
    ...statementQuery,
    method: z.enum(['single', 'bill-wise']),
    side: interestSide,
    debit_rate: interestRate,
    credit_rate: interestRate,
    debit_basis: basis,
    credit_basis: basis,
    credit_days: z._default(z.coerce.number().check(z.gte(0), z.lte(9999)), 0),
  }),
}).answers<{ data: ConsolidatedInterest }>();

export const getConsolidatedOutstanding = endpoint(
  'GET',
  '/api/zarvo/financial-reports/consolidated-outstanding-interest',
  {
    query: z.object({
      ...periodQuery,
      /** 0: no interest. */
      rate: interestRate,
      basis,
      party_type: z._default(z.enum(['all', 'farmer', 'customer', 'customer-supplier']), 'all'),
      include_unassigned: flag,
      include_settled: flag,
      areas: textList,
    }),
  },
).answers<{
  data: {
    rows: ConsolidatedPartyRow[];
    areas: string[];
    /** Names of parties that would be listed if they had an area; empty for none. */
    left_out: string;
  };
}>();
