import type * as z from 'zod/mini';

// One description of a call serves both sides: the page's client sends by it, the process checks by it.

export type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';

/** The names after ":" in a path such as "/api/zarvo/accounts/:id"; "*" names all that follows, however long. */
export type PathParameter<Path extends string> = Path extends `${string}:${infer Name}/${infer Rest}`
  ? Name | PathParameter<Rest>
  : Path extends `${string}${':' | '*'}${infer Name}`
    ? Name
    : never;

/** What those have to know of an address that only pass its requests on. */
interface PassedOn {
  /** The kind of document that it adds: the main device tells its user of those that other devices add. */
  readonly adds?: 'invoice' | 'note' | 'voucher';
  /**
   * Only the engine's thread that writes can answer this read: no other thread knows the unlocks of the admin PIN, or
   * does other work while it waits for another service.
   */
  readonly asksWriter?: boolean;
}

/** `Query` and `Body` are what the process works with; what is sent may leave out a default. */
export interface Endpoint<
  Path extends string = string,
  Query = unknown,
  Body = unknown,
  Answer = unknown,
  SentQuery = unknown,
  SentBody = unknown,
> extends PassedOn {
  readonly method: Method;
  readonly path: Path;
  readonly query: z.ZodMiniType<Query, SentQuery> | null;
  readonly body: z.ZodMiniType<Body, SentBody> | null;
  /** The process refuses a longer body before it reads any of it. */
  readonly maxBodyBytes: number;
  /** Never present at run time: it carries the answer's type. */
  readonly answer?: Answer;
}

interface Checks<Query, Body, SentQuery, SentBody> extends PassedOn {
  query?: z.ZodMiniType<Query, SentQuery>;
  body?: z.ZodMiniType<Body, SentBody>;
  /** Only where a record's own size, 64 KiB, doesn't fit. */
  maxBodyBytes?: number;
}

const RECORD_BYTES = 64 * 1024;

/** For what anybody may send: the service holds little for each. */
export const STRANGERS_BYTES = 8 * 1024;

/** For documents and lists, which may have thousands of lines. */
export const LIST_BYTES = 32 * 1024 * 1024;

/**
 * `endpoint('GET', '/api/zarvo/places').answers<{ data: Place[] }>()`; values in the query are texts, since
 * that is how they travel, and the check turns them into what the process works with. Where one address answers
 * many things, each is an endpoint whose path ends with its choice: "/api/zarvo/stock-reports/extended?variant=bank".
 */
export function endpoint<
  Path extends string,
  Query = undefined,
  Body = undefined,
  SentQuery = Query,
  SentBody = Body,
>(method: Method, path: Path, checks: Checks<Query, Body, SentQuery, SentBody> = {}) {
  const { query = null, body = null, maxBodyBytes = RECORD_BYTES, ...passedOn } = checks;
  return {
    answers: <Answer = void>(): Endpoint<Path, Query, Body, Answer, SentQuery, SentBody> => ({
      method,
      path,
      query,
      body,
      maxBodyBytes,
      ...passedOn,
    }),
  };
}
