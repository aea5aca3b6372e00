import type { BooksDatabase } from '@zarvo/service/database';
import type { Route } from '@zarvo/service/routes';
import { NEVER_KEPT } from './answers/answer-cache';
import type { Online } from './outside/online';
import type { Unlocks } from './writing/unlocks';
import type { WriteRoute } from './writing/write-route';

export interface ReadContext {
  database: BooksDatabase;
  now: Date;
  /** Only the thread that writes knows of any. */
  unlocks: Unlocks;
  online: Online;
}

/**
 * For what depends on more than books, such as the time of day: every request is answered anew. All other answers are
 * kept until something changes that they were read from, be it in other books.
 */
export function neverKept(route: Route<ReadContext>): Route<ReadContext> {
  return {
    ...route,
    async answer(...call) {
      const answer = await route.answer(...call);
      return { ...answer, headers: { ...answer.headers, ...NEVER_KEPT } };
    },
  };
}

/** What one folder of the engine answers. */
export interface Area {
  reads?: Route<ReadContext>[];
  writes?: WriteRoute[];
}
