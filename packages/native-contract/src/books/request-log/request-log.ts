import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';

export interface RequestLogRow {
  /** Rises with each request; also the paging cursor. */
  id: string;
  /** "YYYY-MM-DD HH:MM:SSZ". */
  received: string;
  /** Such as "PUT /api/zarvo/accounts/{id}". */
  route: string;
  action: string;
  outcome: RequestOutcome;
  user_name: string;
  user_email: string;
  device_label: string;
  via: string;
  ip: string;
  status: number;
  request_id: string;
  /** The id of the request whose answer this one got again. */
  repeat_of: string;
  path: string;
  changes: RequestChange[];
}

export type RequestOutcome = 'done' | 'refused' | 'failed' | 'repeat' | 'started' | 'stopped';

export interface RequestChange {
  op: 'created' | 'changed' | 'deleted';
  table: string;
  /** The first ones; `count` tells how many there were. An id beginning "#" can't be opened. */
  ids: string[];
  count: number;
}

const instant = z.iso.datetime('not a time');

export const listRequests = endpoint('GET', '/api/zarvo/request-log', {
  query: z.object({
    /** From this instant on, and before `to`. */
    from: instant,
    to: instant,
    per_page: z._default(z.coerce.number().check(z.int(), z.gte(1), z.lte(500)), 500),
    before: z.optional(z.coerce.number().check(z.int(), z.gte(1))),
  }),
}).answers<{ data: { items: RequestLogRow[]; total: number } }>();
