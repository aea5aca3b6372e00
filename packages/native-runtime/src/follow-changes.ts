import { awaitChangesElsewhere, tellChanges } from '@zarvo/native-contract/control/relay';
import type { DatedTables } from '@zarvo/native-contract/dated-tables';
import { fillPath, withQuery } from '@zarvo/native-contract/request-address';
import { awaitChanges } from '@zarvo/native-contract/runtime';
import { RequestFailure } from '@zarvo/service/request-failure';
import { pause } from '@zarvo/values/pause';
import type { NativeHost, Year } from './native-host';
import { requireIdentifier } from './store-calls';

/** Longer than the service keeps a question open. */
const QUIET_MS = 60_000;

export interface ChangePauses {
  /** Between two calls of the control service, for whatever is saved meanwhile. */
  betweenCallsMs: number;
  afterFailureMs: number;
  /** A service from before such calls refuses them for good. */
  afterRefusalMs: number;
}

const PAUSES: ChangePauses = { betweenCallsMs: 1000, afterFailureMs: 2000, afterRefusalMs: 30_000 };
const BETWEEN_QUESTIONS_MS = 50;

type TellPages = (news: DatedTables) => unknown;
type Tell = (news: DatedTables, isFirst: boolean) => unknown;

/** The first word of which books these are is about those that the pages were opened with, and no news to them. */
function sinceOpening(tellPages: TellPages): Tell {
  return ({ at, tables, books }, isFirst) => {
    if (!isFirst) return tellPages({ at, tables, ...(books && { books }) });
    return tables.length ? tellPages({ at, tables }) : undefined;
  };
}

/** Tells what changes in a year that is edited here: this device's pages at once, and all others by the control service. */
export async function passChangesOn(
  host: NativeHost,
  { storeId, ledgerId, epoch }: Year & { epoch: number },
  ended: AbortSignal,
  tellPages: TellPages,
  pauses = PAUSES,
): Promise<void> {
  const ask = (since: number) => host.local<DatedTables | null>(withQuery(awaitChanges.path, { since }));
  const service = withQuery(changesPath(tellChanges.path, { storeId, ledgerId }), { epoch });
  const tellService: Tell = body =>
    host.control(service, { method: tellChanges.method, body, deviceStore: storeId });
  await Promise.all([
    follow(ask, sinceOpening(tellPages), ended, { ...pauses, betweenCallsMs: BETWEEN_QUESTIONS_MS }),
    follow(ask, tellService, ended, pauses),
  ]);
}

/**
 * Tells this device's pages what changes in a year that they edit through the store's main device. The pages' own
 * requests carry no proof of the device, so that these show the service which sign-in it uses.
 */
export function hearChanges(
  host: NativeHost,
  year: Year,
  ended: AbortSignal,
  tellPages: TellPages,
  pauses = PAUSES,
): Promise<void> {
  const path = changesPath(awaitChangesElsewhere.path, year);
  const ask = async (since: number) =>
    host.control<DatedTables | null>(withQuery(path, { since }), {
      quietMs: QUIET_MS,
      signal: ended,
      ...((await host.getDevice(year.storeId)) && { deviceStore: year.storeId }),
    });
  return follow(ask, sinceOpening(tellPages), ended, { ...pauses, betweenCallsMs: BETWEEN_QUESTIONS_MS });
}

/** What couldn't be told is told with the next news: the question begins at the last change that was. */
async function follow(
  ask: (since: number) => Promise<DatedTables | null>,
  tell: Tell,
  ended: AbortSignal,
  { betweenCallsMs, afterFailureMs, afterRefusalMs }: ChangePauses,
): Promise<void> {
  let since = 0;
  let isFirst = true;
  while (!ended.aborted) {
    try {
      const news = await ask(since);
      if (ended.aborted) return;
      if (news) {
        await tell(news, isFirst);
        since = news.at;
      }
      isFirst = false;
      await pause(betweenCallsMs);
    } catch (error) {
      const isRefused = error instanceof RequestFailure && error.status >= 400 && error.status < 500;
      if (!ended.aborted) await pause(isRefused ? afterRefusalMs : afterFailureMs);
    }
  }
}

function changesPath(path: string, { storeId, ledgerId }: Year): string {
  return fillPath(path, { store: requireIdentifier(storeId), ledger: requireIdentifier(ledgerId) });
}
