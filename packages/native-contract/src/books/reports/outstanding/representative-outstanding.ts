/*
 * Describes a request for customers' balances under their representatives, whose rows add an area,
 * debits and credits to the shared account fields.
 */
import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { type OutstandingAccount, outstandingQuery } from './outstanding-account';

/** What one customer owes, under his representative. */
export interface RepresentativeOutstandingRow extends OutstandingAccount {
  area: string;
  debits: number;
  credits: number;
}

/**
 * Takes the shared query unchanged: without `group_by`, the caller can't choose another grouping.
 */
export const getRepresentativeOutstanding = endpoint(
  'GET',
  '/api/zarvo/special-reports/extended?report=outstanding-representative',
  { query: z.object(outstandingQuery) },
).answers<{ data: { rows: RepresentativeOutstandingRow[] } }>();
