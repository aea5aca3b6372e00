import type { ControlAccount, HostBridge } from '@zarvo/native-contract/bridge';
import {
  controlSession,
  saveControlAccount,
  setControlSession,
  tokenExpiry,
} from '~/runtime/control/control-account';
import { refreshControlSession } from '~/runtime/control/control-client';
import { tabsBridge } from '~/runtime/host/bridges';
import { activeSession, setActiveSession } from '~/runtime/session/active-session';

const RENEW_BEFORE_MS = 2 * 86_400_000;

const renewing = new Set<string>();

/** Renews a sign-in that ends within two days. When that fails, it is tried again with the next list of companies. */
export async function autoSessionRenewal(
  bridge: HostBridge | null,
  base: string,
  session: ControlAccount | null,
): Promise<void> {
  if (!session || !base || renewing.has(session.token)) return;
  const expiry = tokenExpiry(session.token);
  if (!expiry || expiry - Date.now() > RENEW_BEFORE_MS) return;

  renewing.add(session.token);
  try {
    const account = await refreshControlSession(base, session);
    // Whoever signed out meanwhile stays signed out.
    if (controlSession()?.token !== session.token) return;
    const tabs = tabsBridge();
    if (tabs) return await tabs.setAccount(account);
    if (bridge) await (bridge.renewSession ?? bridge.setSession)({ token: account.token });
    renewBooksToken(account.token);
    if (bridge) saveControlAccount(account);
    setControlSession(account);
  } catch {
    // The old token serves until the next try.
  } finally {
    renewing.delete(session.token);
  }
}

function renewBooksToken(token: string): void {
  const open = activeSession();
  if (!open?.headers.Authorization) return;
  setActiveSession({ ...open, headers: { ...open.headers, Authorization: `Bearer ${token}` } });
}
