import type { RequestChange, RequestOutcome } from '@zarvo/native-contract/books/request-log/request-log';
import type { Endpoint } from '@zarvo/native-contract/endpoint';
import { type BooksDatabase, row, run, values } from '@zarvo/service/database';
import { type HttpAnswer, type HttpRequest, pathOf } from '@zarvo/service/http-message';
import type { Actor } from '../writing/actor';
import type { ChangeNote } from '../writing/change';

const MAX_NOTED_IDS = 100;
/** A larger answer isn't kept; whoever asks again learns only that it was done. */
const MAX_KEPT_BYTES = 64 * 1024;
/** These answers hold an unlock, a recovery code or a sign-in, and the log goes into every backup. */
const TELLS_A_SECRET = /^\/api\/zarvo\/(admin-lock|control)(\/|$)/;

interface LogEntry {
  endpoint: Endpoint;
  action: string;
  requestId: string;
  request: HttpRequest;
  actor: Actor;
  received: Date;
}

/** Returns the handling id, which rises with each request. */
export function beginRequest(database: BooksDatabase, entry: LogEntry): number {
  const { endpoint, action, requestId, request, actor } = entry;
  const sql = `INSERT INTO request_log
    (outcome, received, route, action, request_id, path, user_name, user_email, device_label, via, ip)
    VALUES ('started', ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`;
  const { lastInsertRowid } = run(
    database,
    sql,
    logTime(entry.received),
    routeName(endpoint),
    action,
    requestId,
    pathOf(request.url),
    actor.name,
    actor.email,
    actor.device,
    actor.via,
    actor.ip,
  );
  return Number(lastInsertRowid);
}

/** Part of the change's own transaction, so that the id, the answer and what was saved stand or fall together. */
export function completeRequest(
  database: BooksDatabase,
  id: number,
  { path }: Endpoint,
  notes: ChangeNote[],
  answer: HttpAnswer,
): void {
  const isKept = answer.body.byteLength <= MAX_KEPT_BYTES && !TELLS_A_SECRET.test(path);
  const sql = `UPDATE request_log
    SET outcome = 'done', status = ?, changes = ?, answer_status = ?, answer_type = ?, answer_body = ?
    WHERE id = ?`;
  run(
    database,
    sql,
    answer.status,
    JSON.stringify(notes.map(listChange)),
    isKept ? answer.status : null,
    isKept ? (answer.headers['content-type'] ?? '') : null,
    isKept ? Buffer.from(answer.body) : null,
    id,
  );
}

export function endRequest(
  database: BooksDatabase,
  id: number,
  end: { outcome: RequestOutcome; status: number; repeatOf?: number },
): void {
  run(
    database,
    'UPDATE request_log SET outcome = ?, status = ?, repeat_of = ? WHERE id = ?',
    end.outcome,
    end.status,
    end.repeatOf ?? null,
    id,
  );
}

export interface DoneRequest {
  id: number;
  /** Null when it was too large to keep. */
  answer: HttpAnswer | null;
}

export function findDoneRequest(database: BooksDatabase, requestId: string): DoneRequest | null {
  if (!requestId) return null;
  const sql = `SELECT id, answer_status, answer_type, answer_body FROM request_log
    WHERE request_id = ? AND request_id <> '' AND outcome = 'done'`;
  const found = row<{ id: number; answer_status: number | null; answer_type: string; answer_body: Buffer }>(
    database,
    sql,
    requestId,
  );
  if (!found) return null;
  if (found.answer_status === null) return { id: found.id, answer: null };
  const headers: Record<string, string> = found.answer_type ? { 'content-type': found.answer_type } : {};
  return {
    id: found.id,
    answer: { status: found.answer_status, headers, body: new Uint8Array(found.answer_body) },
  };
}

/** What the engine was doing when it ended; nothing of it was saved, so the same ids may come again. */
export function markStoppedRequests(database: BooksDatabase): void {
  const started = values(database, "SELECT id FROM request_log WHERE outcome = 'started'");
  for (const id of started) endRequest(database, Number(id), { outcome: 'stopped', status: 0 });
}

/** The form in which times are kept here: they can be compared as texts. */
export function logTime(time: Date): string {
  return `${time.toISOString().slice(0, 19).replace('T', ' ')}Z`;
}

/** The templates by which the log's readers know the routes. */
function routeName({ method, path }: Endpoint): string {
  const template = path
    .replace(/\/invoice\/:\w+/, '/invoice/{invoice_id}')
    .replace(/\/multi-invoice\/:\w+/, '/multi-invoice/{multi_key}')
    .replace(/:\w+/g, '{id}');
  return `${method} ${template}`;
}

function listChange({ op, table, ids }: ChangeNote): RequestChange {
  return { op, table, ids: [...ids].slice(0, MAX_NOTED_IDS), count: ids.size };
}
