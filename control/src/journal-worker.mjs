import { parentPort } from 'node:worker_threads';
import Database from 'better-sqlite3';

// Folds the journals of databases into their files, which waits for the disk several times.

parentPort?.on('message', (/** @type {string} */ file) => {
  try {
    const database = new Database(file, { fileMustExist: true });
    try {
      database.pragma('wal_checkpoint(PASSIVE)');
    } finally {
      database.close();
    }
  } catch (error) {
    // A journal that couldn't be folded loses nothing: it stays, and the next change tries again.
    console.error(error);
  }
  parentPort?.postMessage(file);
});
