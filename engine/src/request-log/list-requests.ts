/*
 * Reads the request log a page at a time, newest first, and turns its rows into the form that the
 * contract asks for. A page starts below the id of the last row shown, so requests that arrive
 * meanwhile don't shift it.
 */
import type { RequestChange, RequestLogRow } from '@zarvo/native-contract/books/request-log/request-log';
import { type BooksDatabase, rows, value } from '@zarvo/service/database';
import { logTime } from './log';

interface LogPage {
  from: string;
  to: string;
  per_page: number;
  /** The last row of the page before this one. */
  before?: number | undefined;
}

export function pageOfRequests(
  database: BooksDatabase,
  page: LogPage,
): { items: RequestLogRow[]; total: number } {
  // Both bounds take the stored form, since the query compares texts. A date that can't be parsed
  // throws here. The end is exclusive, so adjoining periods share no request.
  const period = [logTime(new Date(page.from)), logTime(new Date(page.to))];
  const inPeriod = 'FROM request_log WHERE received >= ? AND received < ?';
  const found = rows(
    database,
    `SELECT id, received, route, action, outcome, user_name, user_email, device_label, via, ip, status, request_id,
       repeat_of, path, changes ${inPeriod} AND id < ? ORDER BY id DESC LIMIT ?`,
    ...period,
    page.before ?? Number.MAX_SAFE_INTEGER,
    page.per_page,
  );
  // The total ignores `before`, and so stays that of the whole period on later pages.
  const total = value(database, `SELECT count(*) ${inPeriod}`, period);
  return { items: (found as LogRow[]).map(shownRow), total: Number(total) };
}

type LogRow = Omit<RequestLogRow, 'id' | 'repeat_of' | 'changes'> & {
  id: number;
  repeat_of: number | null;
  changes: string;
};

function shownRow(row: LogRow): RequestLogRow {
  const changes: RequestChange[] = JSON.parse(row.changes);
  return {
    ...row,
    id: String(row.id),
    repeat_of: row.repeat_of === null ? '' : String(row.repeat_of),
    changes,
  };
}
