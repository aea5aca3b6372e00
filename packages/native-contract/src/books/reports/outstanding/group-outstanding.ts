import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { type OutstandingAccount, outstandingQuery } from './outstanding-account';

/** Every account, under its account group. */
export const getGroupOutstanding = endpoint(
  'GET',
  '/api/zarvo/special-reports/extended?report=outstanding-group',
  { query: z.object(outstandingQuery) },
).answers<{ data: { rows: OutstandingAccount[] } }>();
