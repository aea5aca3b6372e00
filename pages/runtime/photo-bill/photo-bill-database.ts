import { runtimeConfig } from '../session/runtime-config';

// The page's object database holds the photo bill of each year under the year's id. Where it is missing or fails,
// bills live in memory.

export const PHOTO_BILL_PATH = '/transactions/invoice-inward/photos';

const DATABASE = 'zarvo-bill-from-photos';
const STORE = 'bills';

let opened: Promise<IDBDatabase | null> | null = null;

/** The id of the open year. */
export function photoBillKey(): string {
  return runtimeConfig().ledgerId || 'local';
}

/**
 * Whether a photo bill is under way. Every page asks this much at first, and loads the rest only where there is one.
 */
export async function hasPhotoBill(key = photoBillKey()): Promise<boolean> {
  return Boolean(await inPhotoBills('readonly', bills => answerOf(bills.count(key))));
}

/** Runs `work` on the stored bills. What it asks for happens in one step or not at all; a failure gives nothing. */
export async function inPhotoBills<Result>(
  mode: IDBTransactionMode,
  work: (bills: IDBObjectStore) => Promise<Result>,
): Promise<Result | undefined> {
  opened ??= openDatabase();
  const database = await opened;
  if (!database) return undefined;
  try {
    const transaction = database.transaction(STORE, mode);
    const isDone = new Promise<boolean>(resolve => {
      transaction.oncomplete = () => resolve(true);
      transaction.onabort = () => resolve(false);
    });
    const result = await work(transaction.objectStore(STORE));
    return (await isDone) ? result : undefined;
  } catch {
    return undefined;
  }
}

export function answerOf<Result>(request: IDBRequest<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

function openDatabase(): Promise<IDBDatabase | null> {
  return new Promise(resolve => {
    try {
      const request = indexedDB.open(DATABASE, 1);
      request.onupgradeneeded = () => request.result.createObjectStore(STORE);
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => resolve(null);
      request.onblocked = () => resolve(null);
    } catch {
      resolve(null);
    }
  });
}
