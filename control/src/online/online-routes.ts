import type { NativeBuild } from '@zarvo/native-contract/build-record';
import * as online from '@zarvo/native-contract/online/online';
import type { HttpRequest } from '@zarvo/service/http-message';
import { jsonAnswer } from '@zarvo/service/http-message';
import { Refusal } from '@zarvo/service/refusal';
import { Reply, type Route, route } from '@zarvo/service/routes';
import { accountByPassword } from '../accounts/accounts';
import { callerNetwork } from '../accounts/caller-network';
import { beginSignIn } from '../accounts/tokens';
import { listBackups } from '../backups/backups';
import type { Control } from '../control';
import { type ReadableBackup, readableLedgers, requireReadable, storeOfLedger } from './readable-books';
import { endSession, findSession, requireSession, sessionCookie } from './session';
import type { Snapshots } from './snapshots';

export interface OnlineContext {
  control: Control;
  snapshots: Snapshots;
  /** The address under which browsers reach these pages. */
  origin: string;
  build: NativeBuild;
}

const BACKUPS_PER_PAGE = 50;

export const onlineRoutes: Route<OnlineContext>[] = [
  route(online.readOnlineSession, ({ request, context }) => {
    const { account } = requireSession(context.control, request);
    return { email: account.email };
  }),
  route(online.signInOnline, async ({ body, request, context }) => {
    requireOwnPage(request, context);
    const { control, origin } = context;
    const account = await accountByPassword(control, { ...body, network: callerNetwork(request) });
    const { token } = beginSignIn(control, account);
    return new Reply(
      jsonAnswer(200, { email: account.email }, { 'set-cookie': sessionCookie(origin, token) }),
    );
  }),
  route(online.signOutOnline, ({ request, context }) => {
    requireOwnPage(request, context);
    const signIn = findSession(context.control, request);
    if (signIn) endSession(context.control, signIn);
    return new Reply({
      status: 204,
      headers: { 'set-cookie': sessionCookie(context.origin, '') },
      body: new Uint8Array(),
    });
  }),
  route(online.readOnlineVersion, ({ context }) => context.build),
  route(online.listOnlineLedgers, ({ request, context: { control } }) => ({
    items: readableLedgers(control, requireSession(control, request)),
  })),
  route(online.listOnlineBackups, ({ parameters: { ledger }, query, request, context: { control } }) => {
    const store = storeOfLedger(control, requireSession(control, request), ledger);
    return listBackups(control, store, ledger, { limit: BACKUPS_PER_PAGE, before: query.before });
  }),
  route(online.openSnapshot, ({ parameters: { backup }, request, context }) => {
    requireOwnPage(request, context);
    const { control, snapshots } = context;
    const reader = requireSession(control, request);
    const found = requireReadable(control, reader, backup);
    return stateOf(found, snapshots.progress(found, reader, true));
  }),
  route(online.readSnapshot, ({ parameters: { backup }, request, context: { control, snapshots } }) => {
    const reader = requireSession(control, request);
    const found = requireReadable(control, reader, backup);
    return stateOf(found, snapshots.progress(found, reader));
  }),
];

/** Browsers name the page that a change comes from, and send the cookie along for any of them. */
function requireOwnPage({ headers }: HttpRequest, { origin }: OnlineContext): void {
  if (headers.origin !== origin) throw new Refusal(403, 'Open Zarvo Online at its own address.');
}

function stateOf(backup: ReadableBackup, progress: ReturnType<Snapshots['progress']>): online.SnapshotState {
  const { ledger_id, store_name, gstin, fy_start, fy_end, captured_at, kind, source } = backup;
  return { ...progress, ledger_id, store_name, gstin, fy_start, fy_end, captured_at, kind, source };
}
