import { answerRelayJob, takeRelayJob } from '@zarvo/native-contract/control/relay';
import type { RelayJob, RelayResult } from '@zarvo/native-contract/relay-job';
import { fillPath, withQuery } from '@zarvo/native-contract/request-address';
import { RequestFailure } from '@zarvo/service/request-failure';
import { pause } from '@zarvo/values/pause';
import { answerRelay, isQuickBillPrint } from './answer-relay';
import type { NativeHost, Year } from './native-host';
import { requireIdentifier } from './store-calls';

/** Longer than the service keeps a question open. A job with photos may take minutes to come. */
const QUIET_MS = 20_000;
const RELAY_AT_ONCE = 4;
const AFTER_NO_JOB_MS = 50;

export interface RelayPauses {
  /** After a question that got no answer. */
  afterFailureMs: number;
  /** Before an answer is posted again. */
  answerRetriesMs: readonly number[];
}

const PAUSES: RelayPauses = { afterFailureMs: 2_000, answerRetriesMs: [1_000, 2_000, 4_000, 8_000] };

interface ServedYear extends Year {
  epoch: number;
}

/** Answers what other devices ask of a year that is edited here, until that has ended. */
export async function serveRelay(
  host: NativeHost,
  { storeId, ledgerId, epoch }: ServedYear,
  ended: AbortSignal,
  answered: (job: RelayJob, result: RelayResult) => void,
  { afterFailureMs, answerRetriesMs } = PAUSES,
): Promise<void> {
  const parameters = { store: requireIdentifier(storeId), ledger: requireIdentifier(ledgerId) };
  const inProgress = new Set<Promise<void>>();
  /** The job received last: the control service gives one again whose answer was lost. */
  let got = '';

  const poll = () => {
    const path = fillPath(takeRelayJob.path, parameters);
    return host.control<RelayJob | null>(withQuery(path, { epoch, request_log: 1, got }), {
      deviceStore: storeId,
      quietMs: QUIET_MS,
      // A job handed over after the end would be lost to its sender.
      signal: ended,
    });
  };

  const post = async (job: RelayJob, result: RelayResult): Promise<void> => {
    const path = fillPath(answerRelayJob.path, { ...parameters, job: requireIdentifier(job.id) });
    for (const waitMs of [...answerRetriesMs, null]) {
      if (ended.aborted) return;
      try {
        await host.control(withQuery(path, { epoch }), {
          method: answerRelayJob.method,
          body: result,
          deviceStore: storeId,
        });
        return;
      } catch (error) {
        const isRefused = error instanceof RequestFailure && error.status > 0 && error.status < 500;
        if (isRefused || waitMs === null) return;
        await pause(waitMs);
      }
    }
  };

  const serve = async (job: RelayJob): Promise<void> => {
    const result = await answerRelay(host, job);
    await post(job, result);
    answered(job, result);
  };

  while (!ended.aborted) {
    if (inProgress.size >= RELAY_AT_ONCE) {
      await Promise.race(inProgress);
      continue;
    }
    let job: RelayJob | null;
    try {
      job = await poll();
    } catch {
      if (!ended.aborted) await pause(afterFailureMs);
      continue;
    }
    got = job?.id ?? '';
    if (ended.aborted) return;
    if (!job) {
      await pause(AFTER_NO_JOB_MS);
    } else if (job.epoch === epoch && job.ledger_id === ledgerId) {
      // One that fails stays unanswered, and its sender asks again.
      const serving = serve(job).catch(() => undefined);
      if (isQuickBillPrint(job)) continue;
      inProgress.add(serving);
      void serving.then(() => inProgress.delete(serving));
    }
  }
}
