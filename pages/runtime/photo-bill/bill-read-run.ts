import type { BillReadAnswer } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import type { RetakeItem } from '@zarvo/native-contract/control/bill-reads';
import { pause } from '@zarvo/values/pause';
import { ApiError, errorMessage } from '../books/api-error';
import { newRequestId } from '../books/write-headers';
import { ACCOUNT_CHANGED, controlSession } from '../control/control-account';
import { untilPageVisible } from '../page-visible';
import { billReadsApi } from './bill-reads-api';
import type { BillReadRun } from './photo-bill';
import {
  followOtherPages,
  isPhotoBillReady,
  keepPhotoBill,
  photoBillState,
  updatePhotoBill,
} from './photo-bill-store';
import { photoForUpload, photosKey } from './photos';
import { qrForRequest } from './qr/einvoice-qr';
import { traceBillRead } from './trace';

// Reading a photographed bill takes a minute or more. The read belongs to no screen: it goes on under its key wherever
// the user is, and is asked for again when the page comes back.

/** The pauses in milliseconds after which a page that somebody sees asks again. */
const RETRY_WAITS = [2_000, 5_000, 15_000, 30_000];

const NO_ANSWER =
  'No answer came back: the phone may be offline. Read again when it is online; a bill already read is not charged again.';

const billReadRuns = new Map<string, Promise<void>>();

/** Reads the photos of the bill, unless that is under way. */
export async function startBillRead(): Promise<void> {
  const { photos, reading, failed } = photoBillState();
  if (reading || photos.length === 0) return;
  const sent = photosKey(photos);
  // The key stays the same for the same photos: what was read already, without its answer coming through, isn't paid
  // for twice.
  const key = failed?.photos === sent ? failed.key : newRequestId();
  const run: BillReadRun = { key, photos: sent, since: Date.now() };
  updatePhotoBill(bill => ({ ...bill, reading: run, failed: null, unseen: false }));
  await runBillRead(run, keepPhotoBill());
}

/**
 * Sends a read and waits for its answer, once at a time for each key. `ready` ends when the read is on disk, before it
 * is sent.
 */
export function runBillRead(run: BillReadRun, ready?: Promise<void>): Promise<void> {
  const begun = billReadRuns.get(run.key);
  if (begun) return begun;
  const work = (async () => {
    await ready;
    await readUntilAnswered(run);
  })().finally(() => billReadRuns.delete(run.key));
  billReadRuns.set(run.key, work);
  return work;
}

/** Asks again for a read that no page waits for any more, once somebody is signed in. */
export function resumeBillRead(): void {
  const { reading } = photoBillState();
  if (!reading || billReadRuns.has(reading.key) || !controlSession()) return;
  traceBillRead('read: asked again under its key after the app was away', reading);
  void runBillRead(reading);
}

/** Forgets the read; an answer that still comes is passed over. */
export function clearBillRead(): void {
  updatePhotoBill(bill => (bill.reading || bill.failed ? { ...bill, reading: null, failed: null } : bill));
}

function isCurrentRead({ key }: BillReadRun): boolean {
  return isPhotoBillReady() && photoBillState().reading?.key === key;
}

async function readUntilAnswered(run: BillReadRun): Promise<void> {
  let attempt = 0;
  while (!(await inOneTab(run, () => askOnce(run, attempt)))) {
    await untilPageVisible();
    await pause(RETRY_WAITS[attempt] ?? 0);
    attempt += 1;
  }
}

/**
 * Of two tabs with this read only one sends the photos, megabytes of them. The other has its turn when no answer came:
 * a hidden page waits until it is seen before it asks again.
 */
async function inOneTab(run: BillReadRun, ask: () => Promise<boolean>): Promise<boolean> {
  const name = `zarvo-bill-read:${run.key}`;
  const askHere = async () => {
    const isOver = await ask();
    await keepPhotoBill();
    return isOver;
  };
  const asked = await navigator.locks.request(name, { ifAvailable: true }, lock => lock && askHere());
  if (asked !== null) return asked;
  return navigator.locks.request(name, async () => {
    await followOtherPages();
    return askHere();
  });
}

/** Asks for the answer to a read. False when none came and it is worth asking again. */
async function askOnce(run: BillReadRun, attempt: number): Promise<boolean> {
  if (!isCurrentRead(run)) return true;
  try {
    const { photos, qr } = photoBillState();
    const images = await Promise.all(photos.map(photoForUpload));
    takeBillReadAnswer(run, await billReadsApi.read(images, run.key, qr ? qrForRequest(qr) : undefined));
    return true;
  } catch (error) {
    if (!isNoAnswer(error) || attempt === RETRY_WAITS.length) {
      failBillRead(run, readFailureText(error));
      return true;
    }
    const step = `read: no answer (${errorMessage(error)}); asking again under its key`;
    traceBillRead(step, { attempt: attempt + 1 });
    return false;
  }
}

function isNoAnswer(error: unknown): boolean {
  if (!(error instanceof ApiError)) return false;
  const { status, unexplained, errorCode } = error;
  return status === 0 || status === 504 || unexplained || errorCode === 'CONTROL_UNREACHABLE';
}

function readFailureText(error: unknown): string {
  return isNoAnswer(error) ? NO_ANSWER : errorMessage(error);
}

function takeBillReadAnswer(run: BillReadRun, answer: BillReadAnswer): void {
  const { retake } = answer.result;
  if (retake.length > 0) {
    // The service has answered this key for good: reading the same photos again is a new read, with a key of its own.
    failBillRead(run, retakeMessage(retake), newRequestId());
    return;
  }
  if (!isCurrentRead(run)) return;
  updatePhotoBill(bill => ({ ...bill, reading: null, answered: answer, unseen: true }));
  void keepPhotoBill();
  navigator.vibrate?.(80);
}

function failBillRead(run: BillReadRun, message: string, key = run.key): void {
  if (!isCurrentRead(run)) return;
  const failed = { key, photos: run.photos, message };
  updatePhotoBill(bill => ({ ...bill, reading: null, failed, unseen: true }));
  void keepPhotoBill();
}

export function retakeMessage(retake: readonly RetakeItem[]): string {
  const sentences = retake.map(({ photo, problem, part }) =>
    photo > 0
      ? `Photo ${photo}: ${problem}.`
      : `No photo shows ${[part || 'part of the bill', problem].filter(Boolean).join(': ')}.`,
  );
  // Other photos of the same paper would show no more.
  const isInVain = retake.every(({ photo, problem }) => photo === 0 && problem !== '');
  if (isInVain) return `${sentences.join(' ')} This read was not charged.`;
  return `Take these again, then read the bill again (this read was not charged). ${sentences.join(' ')}`;
}

// A read is taken up again when the page is shown or online: whatever kept it from going on may be over.
const resumeIfVisible = () => {
  if (document.visibilityState === 'visible') resumeBillRead();
};
document.addEventListener('visibilitychange', resumeIfVisible);
window.addEventListener('online', resumeIfVisible);
window.addEventListener(ACCOUNT_CHANGED, resumeIfVisible);
