import { workerData } from 'node:worker_threads';
import Database from 'better-sqlite3';

// Writes a company's pages anew, without the room of those that were dropped: that takes as long as copying them.

try {
  const database = new Database(workerData, { fileMustExist: true });
  try {
    // The next change would wait until all of it is on the disk, and everybody with it.
    database.pragma('synchronous = FULL');
    database.pragma('auto_vacuum = FULL');
    database.exec('VACUUM');
    // All of it stands in the journal, too, which nobody may ever write to again.
    database.pragma('wal_checkpoint(TRUNCATE)');
  } finally {
    database.close();
  }
} catch (error) {
  // The file stays as it was, and is tried again.
  console.error(error);
}
