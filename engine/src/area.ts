import type { BooksDatabase } from '@zarvo/service/database';
import type { Route } from '@zarvo/service/routes';
import type { Unlocks } from './unlocks';
import type { WriteRoute } from './write-route';

export interface ReadContext {
  database: BooksDatabase;
  now: Date;
  /** Only the thread that writes knows of any. */
  unlocks: Unlocks;
}

/** What one folder of the engine answers. */
export interface Area {
  reads?: Route<ReadContext>[];
  writes?: WriteRoute[];
}
