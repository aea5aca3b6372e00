/*
 * Sends the photos of a bill to be read and reports what became of a read. A read goes through
 * `sendRelayed` around `callBooks`, and its end, good or bad, is traced and tracked with the same
 * measures. Failures are thrown on to the caller, which decides by status and code whether to ask
 * again under the same key.
 */
import {
  type BillReadAnswer,
  type BillReadOutcome,
  readBill,
  reportBillRead,
} from '@zarvo/native-contract/books/bill-reads/bill-reads';
import type { BillPhotoUpload, QrFacts } from '@zarvo/native-contract/control/bill-reads';
import { track } from '../analytics/events';
import { ApiError, errorMessage } from '../books/api-error';
import { callBooks } from '../books/call-books';
import { controlTokenHeaders } from '../control/control-account';
import { isRequestAlreadyDone } from '../saves/relay-errors';
import { sendRelayed } from '../saves/send-relayed';
import { traceBillRead } from './trace';

const TOO_LARGE_TO_BRING_BACK =
  'The main device read these photos (the read is charged), but its answer was too large to bring back here. Read them on the main device.';

/**
 * The calls about reads of a bill. They are `quiet`, since a read and what became of it change no books by themselves.
 */
export const billReadsApi = {
  async read(images: BillPhotoUpload[], key: string, qr?: QrFacts): Promise<BillReadAnswer> {
    const sentAt = performance.now();
    const sizes = images.map(({ media_type, data }, index) => {
      // Base64 spends four characters on three bytes, so 4,000 characters count as 3,000 bytes.
      // Padding is counted too, which makes this up to two bytes too many.
      return { photo: index + 1, media_type, bytes: Math.round((data.length * 3) / 4) };
    });
    const bytes = sizes.reduce((sum, photo) => sum + photo.bytes, 0);
    const withQr = qr ? ', with the QR code' : '';
    traceBillRead(`read: sending ${images.length} photo(s), ${bytes} bytes${withQr}`, sizes);
    const elapsed = () => Math.round(performance.now() - sentAt);
    const event = (ok: boolean) => ({ kind: 'bill', ok, photos: images.length, bytes, ms: elapsed() });

    try {
      // Without a code the body has no `qr` field at all.
      const body = { kind: 'bill' as const, images, key, ...(qr && { qr }) };
      const answer = await sendRelayed(headers =>
        callBooks(readBill, {
          body,
          quiet: true,
          headers: { ...controlTokenHeaders(), ...headers },
          // Photos take minutes to send over a slow line, and then to be read.
          answerWithinMs: Number.POSITIVE_INFINITY,
        }),
      );
      // `unexplained` makes the run treat this as no answer and ask again under its key.
      if (!answer) throw new ApiError(502, 'The answer was empty', { unexplained: true });
      const { lines, checks, submissions, retake } = answer.result;
      traceBillRead(`read: answered in ${elapsed()} ms, run ${answer.id}`, answer);
      track('bill_read', {
        ...event(true),
        qr: qr !== undefined,
        lines: lines.length,
        checks: checks.length,
        submissions,
        retake: retake.length,
      });
      return answer;
    } catch (failure) {
      // Asking again can't bring this answer back. The 409 isn't among the failures that the run
      // repeats, so the user gets this text at once.
      const error = isRequestAlreadyDone(failure)
        ? new ApiError(409, TOO_LARGE_TO_BRING_BACK, { errorCode: 'REQUEST_ALREADY_DONE' })
        : failure;
      // Errors that aren't an ApiError have no status; null marks them.
      const status = error instanceof ApiError ? error.status : null;
      const message = errorMessage(error);
      traceBillRead(`read: FAILED after ${elapsed()} ms`, { status, message, error: String(error) });
      track('bill_read', { ...event(false), status, message });
      throw error;
    }
  },

  outcome(body: BillReadOutcome): Promise<void> {
    return callBooks(reportBillRead, { body, quiet: true, headers: controlTokenHeaders() });
  },
};
