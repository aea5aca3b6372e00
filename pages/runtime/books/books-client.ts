import {
  type DraftRevision,
  FINISHED_DRAFT,
  finishedDraftText,
} from '@zarvo/native-contract/books/entry-drafts/finished-draft';
import { UNCHANGED } from '@zarvo/native-contract/changed-answer';
import { DEVICE_REMOVED } from '@zarvo/native-contract/control/devices';
import { ADMIN_UNLOCK_HEADER, REQUEST_ID_HEADER } from '@zarvo/native-contract/headers';
import { type Query, withQuery } from '@zarvo/native-contract/request-address';
import { track } from '../analytics/events';
import { endpointOf, reportRequest } from '../analytics/request-telemetry';
import { answerLimit, awaitAnswer } from '../session/answer-limit';
import { isSnapshotReadonly } from '../session/runtime-config';
import { signInAgain } from '../session/sign-in-again';
import { adminUnlockToken, askAdminPin, clearAdminUnlock, renewAdminUnlock } from './admin-unlock';
import { ApiError, apiErrorFrom } from './api-error';
import { announceDataChanged, DATA_CHANGED } from './data-changes';
import type { LastAnswer } from './last-answer';
import { noAnswerSentence } from './no-answer';
import { type BooksAccess, openBooks } from './open-books';
import { noteAnswer, unansweredRequestId, unansweredWrite } from './unanswered-writes';
import { forgetDevice, writeHeaders } from './write-headers';

export interface BooksRequest {
  method?: string;
  query?: Query;
  body?: unknown;
  headers?: Record<string, string>;
  /** Lets the request outlive its page; it then never asks for the admin PIN. */
  keepalive?: boolean;
  /**
   * For a call that changes no books, such as one for a draft: it has no request id, and other pages hear nothing of
   * it.
   */
  quiet?: boolean;
  /** The draft that this save finishes: the books drop it in the same step, and refuse a save that comes late. */
  draft?: DraftRevision | undefined;
  /** What the same query was answered last. */
  last?: LastAnswer | undefined;
  /** The books that are asked: the open ones, unless the caller belongs to others. */
  books?: BooksAccess | undefined;
  /** How long the main device of another computer may take, where that isn't the usual time. */
  answerWithinMs?: number | undefined;
}

/** Chromium refuses requests that outlive their page once their bodies near 64 KiB. */
const MOST_KEEPALIVE_BYTES = 60_000;

/**
 * From this length on, a page reads an answer by way of a blob in less than half the time: it would otherwise get it in
 * small pieces.
 */
const LONG_ANSWER_BYTES = 100_000;

/** The failures of a change that came too late: the record is gone, or was changed meanwhile. */
const OVERTAKEN = [404, 409];

/** Every call to the books; answers the JSON, or nothing for an empty answer. */
export async function apiFetch<Answer = unknown>(path: string, request: BooksRequest = {}): Promise<Answer> {
  const { method = 'GET', keepalive = false, quiet = false, books = openBooks() } = request;
  const { base, session } = books;
  const reading = method === 'GET' || method === 'HEAD';
  if (!reading && (isSnapshotReadonly() || session?.mode === 'managed_readonly')) {
    throw new ApiError(405, 'This action is unavailable in a read-only snapshot');
  }

  const url = withQuery(path.startsWith('http') ? path : base + path, {
    ...request.query,
    ...(request.draft && { [FINISHED_DRAFT]: finishedDraftText(request.draft) }),
  });
  const body = request.body === undefined ? null : JSON.stringify(request.body);
  const headers = reading ? {} : await writeHeaders(session, quiet);
  const write = `${method} ${url} ${body}`;
  const requestId = unansweredRequestId(write) ?? headers[REQUEST_ID_HEADER];
  const sending: Sending = {
    method,
    books,
    url,
    writeHeaders: requestId ? { ...headers, [REQUEST_ID_HEADER]: requestId } : headers,
    callerHeaders: request.headers ?? {},
    body,
    keepalive,
    last: request.last,
    answerWithinMs: request.answerWithinMs,
  };

  let unlock = adminUnlockToken(base);
  let answer = await send(sending, unlock);
  if (!answer.ok && answer.error.status === 403 && answer.error.errorCode === 'admin_lock_required') {
    if (unlock) clearAdminUnlock(unlock);
    // Another request may have been given the PIN meanwhile.
    unlock = adminUnlockToken(base) || (keepalive ? '' : await unlockByPin(path));
    // The headers are the same, and so is the request id: the engine takes both as one change.
    if (unlock) answer = await send(sending, unlock);
  }
  if (requestId) noteAnswer(write, requestId, answer.ok ? undefined : answer.error);
  if (!answer.ok) {
    if (session && answer.error.errorCode === DEVICE_REMOVED) forgetDevice(session.storeId);
    report(sending, answer);
    // Somebody else was first: the screen shows what the books say by now.
    if (!reading && !quiet && OVERTAKEN.includes(answer.error.status)) {
      window.dispatchEvent(new Event(DATA_CHANGED));
    }
    // An entry with a draft is found again, and tells by itself what became of it.
    const tellsItself = reading || quiet || request.draft !== undefined;
    throw tellsItself ? answer.error : unansweredWrite(answer.error, session);
  }

  if (!reading && unlock) renewAdminUnlock(base, unlock);
  report(sending, answer);
  if (!reading && !quiet) announceDataChanged();
  return answer.body as Answer;
}

async function unlockByPin(path: string): Promise<string> {
  const token = (await askAdminPin()) ?? '';
  track('admin_pin_asked', { unlocked: token !== '', endpoint: endpointOf(path) });
  return token;
}

interface Sending {
  method: string;
  books: BooksAccess;
  url: string;
  writeHeaders: Record<string, string>;
  callerHeaders: Record<string, string>;
  body: string | null;
  keepalive: boolean;
  last: LastAnswer | undefined;
  answerWithinMs: number | undefined;
}

type Sent = { ms: number; status: number } & ({ ok: true; body: unknown } | { ok: false; error: ApiError });

async function send(sending: Sending, unlock: string): Promise<Sent> {
  const { method, url, body, keepalive, last } = sending;
  const known = last?.known ?? null;
  const sentAt = performance.now();
  const failed = (error: ApiError): Sent => ({
    ok: false,
    error,
    status: error.status,
    ms: performance.now() - sentAt,
  });

  let response: Response;
  try {
    response = await awaitAnswer(
      fetch(url, {
        method,
        body,
        keepalive: keepalive && byteLength(body) <= MOST_KEEPALIVE_BYTES,
        signal: answerLimit(sending.books.session, sending.answerWithinMs),
        headers: mergedHeaders(
          sending.books.session?.headers,
          sending.writeHeaders,
          unlock ? { [ADMIN_UNLOCK_HEADER]: unlock } : {},
          body === null ? {} : { 'Content-Type': 'application/json' },
          known ? { 'If-None-Match': known.tag } : {},
          sending.callerHeaders,
        ),
      }),
    );
  } catch {
    return failed(new ApiError(0, noAnswerSentence(sending.books.session)));
  }

  if (isSnapshotReadonly()) {
    if (response.status === 401) signInAgain();
    // The backup was dropped while it was read. A page that opens anew leads to the backups that there are.
    if (response.status === 410) location.reload();
  }
  if (!response.ok && response.status !== UNCHANGED) return failed(await apiErrorFrom(response));
  try {
    const empty = response.status === 204 || method === 'HEAD';
    const json = () => readJson(response);
    const answer = empty ? undefined : await (last ? last.read(response, known, json) : json());
    return { ok: true, body: answer, status: response.status, ms: performance.now() - sentAt };
  } catch {
    return failed(
      new ApiError(response.status, `Request failed (${response.status})`, { unexplained: true }),
    );
  }
}

async function readJson(response: Response): Promise<unknown> {
  const isLong = Number(response.headers.get('content-length')) >= LONG_ANSWER_BYTES;
  return isLong ? JSON.parse(await (await response.blob()).text()) : response.json();
}

/** Joins lists of headers. Later ones win, whatever the case of their names. */
function mergedHeaders(...lists: (Record<string, string> | undefined)[]): Headers {
  const headers = new Headers();
  for (const list of lists) {
    for (const [name, value] of Object.entries(list ?? {})) headers.set(name, value);
  }
  return headers;
}

function byteLength(body: string | null): number {
  return body === null ? 0 : new TextEncoder().encode(body).length;
}

function report({ method, books: { base }, url }: Sending, answer: Sent): void {
  const failure = answer.ok
    ? {}
    : {
        message: answer.error.message,
        code: answer.error.errorCode,
        requestId: answer.error.requestId,
      };
  reportRequest({
    service: 'books',
    method,
    url: base && url.startsWith(base) ? url.slice(base.length) : url,
    status: answer.status,
    ms: answer.ms,
    ...failure,
  });
}
