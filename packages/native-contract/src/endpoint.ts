import type * as z from 'zod/mini';

// One description of a call serves both sides: the page's client sends by it, the process checks by it.

export type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';

/** The names after ":" in a path such as "/api/zarvo/accounts/:id". */
export type PathParameter<Path extends string> = Path extends `${string}:${infer Name}/${infer Rest}`
  ? Name | PathParameter<Rest>
  : Path extends `${string}:${infer Name}`
    ? Name
    : never;

export interface Endpoint<Path extends string = string, Query = unknown, Body = unknown, Answer = unknown> {
  readonly method: Method;
  readonly path: Path;
  readonly query: z.ZodMiniType<Query> | null;
  readonly body: z.ZodMiniType<Body> | null;
  /** Never present at run time: it carries the answer's type. */
  readonly answer?: Answer;
}

interface Checks<Query, Body> {
  query?: z.ZodMiniType<Query>;
  body?: z.ZodMiniType<Body>;
}

/**
 * `endpoint('GET', '/api/zarvo/places').answers<{ data: Place[] }>()`; values in the query are texts, since
 * that is how they travel, and the check turns them into what the process works with.
 */
export function endpoint<Path extends string, Query = undefined, Body = undefined>(
  method: Method,
  path: Path,
  checks: Checks<Query, Body> = {},
) {
  return {
    answers: <Answer = void>(): Endpoint<Path, Query, Body, Answer> => ({
      method,
      path,
      query: checks.query ?? null,
      body: checks.body ?? null,
    }),
  };
}
