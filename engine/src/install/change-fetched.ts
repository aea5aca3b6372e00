import Database from 'better-sqlite3';
import { Change } from '../writing/change';

/** Changes a fetched backup before it takes the place of the books. */
export function changeFetched(fetched: string, work: (change: Change) => void): void {
  const database = new Database(fetched);
  try {
    // Killed here, the file is fetched anew: a journal left beside it would then damage that one.
    database.pragma('journal_mode = MEMORY');
    database.pragma('synchronous = FULL');
    database.transaction(() => work(new Change(database)))();
  } finally {
    database.close();
  }
}
