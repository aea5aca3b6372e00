import { isRecord } from '@zarvo/values/record';
import { type BillPhoto, emptyPhotoBill, type PhotoBillState } from './photo-bill';
import { answerOf, inPhotoBills } from './photo-bill-database';

/** The form in which bills are stored. Records of another form count as none. */
const VERSION = 2;

// The pictures, tens of megabytes, stand beside the bill under keys of their own: each is written once, not with
// every line that the user corrects.

interface PhotoFiles {
  source: Blob;
  blob: Blob;
}

function recordOf(bill: PhotoBillState) {
  const photos = bill.photos.map(({ url, source, blob, ...photo }) => photo);
  return { ...bill, scanning: false, photos, version: VERSION };
}

type BillRecord = ReturnType<typeof recordOf>;

function isBillRecord(record: unknown): record is BillRecord {
  return isRecord(record) && record.version === VERSION;
}

/** The key of a photo's picture. A turned photo is another picture. */
function pictureOf({ id, turns }: Pick<BillPhoto, 'id' | 'turns'>): string {
  return `${id}:${turns}`;
}

export async function readPhotoBill(key: string): Promise<PhotoBillState | null> {
  const bill = await inPhotoBills('readonly', async bills => {
    const record: unknown = await answerOf(bills.get(key));
    if (!isBillRecord(record)) return null;
    const { version: _, ...kept } = record;
    const photos = kept.photos.map(async (photo): Promise<BillPhoto> => {
      const files: PhotoFiles = await answerOf(bills.get([key, pictureOf(photo)]));
      return { ...photo, ...files, url: URL.createObjectURL(files.blob) };
    });
    return { ...emptyPhotoBill, ...kept, photos: await Promise.all(photos) };
  });
  return bill ?? null;
}

/**
 * Stores a bill; false when nothing was stored. A bill without photos, code, header or a read under way is none, and
 * its record goes.
 */
export async function writePhotoBill(key: string, bill: PhotoBillState): Promise<boolean> {
  const { photos, qr, header, reading } = bill;
  const isEmpty = photos.length === 0 && !qr && !header && !reading;
  const record = recordOf(bill);
  const isStored = await inPhotoBills('readwrite', async bills => {
    if (isEmpty) bills.delete(key);
    else bills.put(record, key);
    const missing = new Map(photos.map(photo => [pictureOf(photo), photo]));
    for (const stored of await answerOf(bills.getAllKeys(IDBKeyRange.bound([key], [key, []])))) {
      const picture = Array.isArray(stored) ? String(stored[1]) : '';
      if (!missing.delete(picture)) bills.delete(stored);
    }
    for (const [picture, { source, blob }] of missing) bills.put({ source, blob }, [key, picture]);
    return true;
  });
  return isStored ?? false;
}
