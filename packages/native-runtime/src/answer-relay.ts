import { PRIMARY_ANSWER_FAILED } from '@zarvo/native-contract/control/live-refusals';
import { forwardable, type RelayJob, type RelayResult } from '@zarvo/native-contract/relay-job';
import { fromBase64, toBase64 } from '@zarvo/values/base64';
import { messageOf } from '@zarvo/values/message-of';
import { isRecord } from '@zarvo/values/record';
import type { NativeHost } from './native-host';

export const QUICK_BILL_PRINT = '/api/zarvo/quick-bill/print';

/** The other device isn't kept waiting longer. A slow printer may well need more. */
const PRINT_WAIT_MS = 20_000;

export function isQuickBillPrint({ method, path }: RelayJob): boolean {
  return method === 'POST' && path === QUICK_BILL_PRINT;
}

/**
 * Answers another device's request. A change that may have reached the engine is never told as failed: it stays
 * unanswered, and its sender asks again under the same id.
 */
export async function answerRelay(
  host: NativeHost,
  job: RelayJob,
  printWaitMs = PRINT_WAIT_MS,
): Promise<RelayResult> {
  if (typeof job.path !== 'string' || !forwardable(job.path)) {
    return jsonResult(403, { message: 'The main device does not answer this request.' });
  }
  let result: RelayResult;
  try {
    result = await host.relay(job);
  } catch (error) {
    if (job.method !== 'GET' && job.method !== 'HEAD') throw error;
    const message = `The main device could not answer: ${messageOf(error)}`;
    return jsonResult(502, { code: PRIMARY_ANSWER_FAILED, message });
  }
  if (!isQuickBillPrint(job) || result.status !== 200) return result;
  return printQuickBill(host, result, printWaitMs);
}

/** The other device has no printer of its own at hand; the bill comes out here. */
async function printQuickBill(host: NativeHost, result: RelayResult, waitMs: number): Promise<RelayResult> {
  if (!host.printSilently) {
    return jsonResult(409, {
      message: 'The main device cannot print bills sent from other devices. Print this bill here.',
    });
  }
  let timer: ReturnType<typeof setTimeout> | undefined;
  try {
    const answer = decodeResult(result);
    const { path, printer } = isRecord(answer) ? answer : {};
    if (typeof path !== 'string') throw new Error('The bill has no print view');
    const printed = host.printSilently(path, typeof printer === 'string' ? printer : '').then(() => true);
    const waited = new Promise<boolean>(resolve => {
      timer = setTimeout(resolve, waitMs, false);
    });
    const isPrinted = await Promise.race([printed, waited]);
    if (!isPrinted) printed.catch(error => host.printFailedLate?.(error));
    return jsonResult(200, { ...(isRecord(answer) && answer), printed: isPrinted });
  } catch (error) {
    return jsonResult(502, { message: `The main device could not print the bill: ${messageOf(error)}` });
  } finally {
    clearTimeout(timer);
  }
}

function jsonResult(status: number, value: unknown): RelayResult {
  const body = toBase64(new TextEncoder().encode(JSON.stringify(value)));
  return { status, content_type: 'application/json', body };
}

export function decodeResult({ body }: RelayResult): unknown {
  return JSON.parse(new TextDecoder().decode(fromBase64(body)));
}
