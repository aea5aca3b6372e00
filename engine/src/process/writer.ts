import { ADMIN_LOCK_REQUIRED } from '@zarvo/native-contract/books/admin-lock/admin-lock';
import { readFinishedDraft } from '@zarvo/native-contract/books/entry-drafts/finished-draft';
import { headerOf, REPEAT_OF_HEADER, REQUEST_ID_HEADER } from '@zarvo/native-contract/headers';
import { isRequestId } from '@zarvo/native-contract/identifier';
import { type BooksDatabase, commitUnsynced } from '@zarvo/service/database';
import type { HttpAnswer, HttpRequest } from '@zarvo/service/http-message';
import { Refusal } from '@zarvo/service/refusal';
import { refusalAnswer, routeFinder } from '@zarvo/service/routes';
import { errorAnswer } from '@zarvo/service/storage-refusal';
import { followCompanyLock } from '../admin-lock/company-lock';
import { changesSavedWork } from '../admin-lock/saved-work';
import { finishDraft } from '../entry-drafts/drafts';
import { OFFLINE, type Online } from '../outside/online';
import {
  beginRequest,
  completeRequest,
  type DoneRequest,
  endRequest,
  findDoneRequest,
  markStoppedRequests,
} from '../request-log/log';
import { settleStockBasis } from '../stock-basis';
import { readActor } from '../writing/actor';
import { Change } from '../writing/change';
import { asRefusal } from '../writing/database-refusal';
import { Unlocks } from '../writing/unlocks';
import type { ErrandContext, WriteRoute } from '../writing/write-route';
import { refuseChangedDocument } from './edited-document';

interface WriterOptions {
  database: BooksDatabase;
  routes: WriteRoute[];
  now(): Date;
  online?: Online;
}

/**
 * A writer is the only way to change the books: it logs each change, makes it once for each request id, and makes it
 * whole or not at all.
 */
export class Writer {
  readonly unlocks = new Unlocks();
  readonly #database: BooksDatabase;
  readonly #now: () => Date;
  readonly #online: Online;
  readonly #find: ReturnType<typeof routeFinder<WriteRoute>>;
  readonly #running = new Map<string, Promise<unknown>>();

  constructor({ database, routes, now, online = OFFLINE }: WriterOptions) {
    this.#database = database;
    this.#now = now;
    this.#online = online;
    this.#find = routeFinder(routes);
    markStoppedRequests(database);
    try {
      followCompanyLock({ database, unlocks: this.unlocks, now: now() });
    } catch (error) {
      // Damaged books have to open, too. Each change that needs the company lock looks at it again.
      console.error(error);
    }
  }

  /**
   * `paused` says why these books take no changes any more; a request that was carried out before still gets its answer
   * again.
   */
  async write(request: HttpRequest, paused = ''): Promise<HttpAnswer> {
    const { route, parameters } = this.#find(request.method, request.url);
    const requestId = readRequestId(request);
    while (this.#running.has(requestId)) await this.#running.get(requestId);
    if (paused) return this.#answerPaused(requestId, paused);

    const change = new Change(this.#database);
    const work = this.#carryOut({ route, parameters, request, requestId, change });
    if (!requestId) return work;
    this.#running.set(
      requestId,
      work.catch(() => undefined),
    );
    return work.finally(() => this.#running.delete(requestId));
  }

  #answerPaused(requestId: string, paused: string): HttpAnswer {
    const done = findDoneRequest(this.#database, requestId);
    if (done) return repeatedAnswer(done);
    throw new Refusal(403, paused, 'EDITING_PAUSED');
  }

  async #carryOut(task: Task): Promise<HttpAnswer> {
    const { route, parameters, request, requestId, change } = task;
    const context: ErrandContext = {
      database: this.#database,
      actor: readActor(request),
      now: this.#now(),
      unlocks: this.unlocks,
      online: this.#online,
      saveNow: make => this.#database.transaction(() => make(change, this.#now())).immediate(),
    };
    const logId = this.#begin(task, context);
    try {
      const done = findDoneRequest(this.#database, requestId);
      if (done) {
        const answer = repeatedAnswer(done);
        this.#end(logId, { outcome: 'repeat', status: answer.status, repeatOf: done.id });
        return answer;
      }
      if (route.asksPin) this.#requireUnlock(context);
      const make = await route.prepare(request, parameters, context);
      const answer = this.#commit(make, task, context, logId);
      this.unlocks.renew(context.actor.unlock, this.#now());
      return answer;
    } catch (error) {
      const reason = asRefusal(error, request.method);
      this.#endRefused(logId, errorAnswer(reason).status);
      throw reason;
    }
  }

  /** The log entry is committed before the change begins: a request that ends the engine is then still in the log. */
  #begin({ route, request, requestId }: Task, { actor, now }: ErrandContext): number | null {
    const { action, endpoint } = route;
    if (action === null) return null;
    try {
      const entry = { endpoint, action, requestId, request, actor, received: now };
      return commitUnsynced(this.#database, () => beginRequest(this.#database, entry));
    } catch (error) {
      throw asRefusal(error, request.method);
    }
  }

  #commit(
    make: (change: Change) => HttpAnswer,
    { route, request, change }: Task,
    context: ErrandContext,
    logId: number | null,
  ): HttpAnswer {
    const draft = readFinishedDraft(request.url);
    return this.#database
      .transaction(() => {
        // The opening stock may come with an account, a voucher or a merge, so every change settles its basis first.
        settleStockBasis(this.#database);
        const finished = draft && finishDraft(this.#database, draft);
        if (finished) refuseChangedDocument(this.#database, finished);
        const answer = make(change);
        if (changesSavedWork(route.endpoint, change)) this.#requireUnlock(context);
        if (logId !== null) completeRequest(this.#database, logId, route.endpoint, change.notes, answer);
        return answer;
      })
      .immediate();
  }

  #end(logId: number | null, end: Parameters<typeof endRequest>[2]): void {
    if (logId !== null) endRequest(this.#database, logId, end);
  }

  /**
   * Notes in the log that a request was refused. Where the log can't be written, the reason of the refusal matters
   * more, and the next start marks the request as stopped.
   */
  #endRefused(logId: number | null, status: number): void {
    try {
      this.#end(logId, { outcome: status < 500 ? 'refused' : 'failed', status });
    } catch (error) {
      console.error(error);
    }
  }

  #requireUnlock(context: ErrandContext): void {
    if (!followCompanyLock(context).pin) return;
    const { actor, now } = context;
    if (this.unlocks.secondsLeft(actor.unlock, now) > 0) return;
    throw new Refusal(403, 'This needs the admin PIN.', ADMIN_LOCK_REQUIRED);
  }
}

interface Task {
  route: WriteRoute;
  parameters: Record<string, string>;
  request: HttpRequest;
  requestId: string;
  /** All that the request changes, for the log. */
  change: Change;
}

/** The id by which a repeated request is recognised; empty for requests that carry none, such as drafts. */
function readRequestId({ headers }: HttpRequest): string {
  const id = headerOf(headers, REQUEST_ID_HEADER) ?? '';
  if (id && !isRequestId(id)) throw new Refusal(400, 'The id of this request is not usable.');
  return id;
}

function repeatedAnswer({ id, answer }: DoneRequest): HttpAnswer {
  const repeatOf = { [REPEAT_OF_HEADER.toLowerCase()]: String(id) };
  if (answer) return { ...answer, headers: { ...answer.headers, ...repeatOf } };
  const refusal = new Refusal(409, 'This was saved already.', 'REQUEST_ALREADY_DONE');
  const told = refusalAnswer(refusal);
  return { ...told, headers: { ...told.headers, ...repeatOf } };
}
