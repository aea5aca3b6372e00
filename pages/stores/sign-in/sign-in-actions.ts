import type { ControlAccount, HostBridge } from '@zarvo/native-contract/bridge';
import type { NewAccount } from '@zarvo/native-contract/control/accounts';
import { track } from '~/runtime/analytics/events';
import { setApiBase } from '~/runtime/books/api-base';
import { queryClient } from '~/runtime/books/query-cache';
import {
  clearStoreList,
  controlSession,
  saveControlAccount,
  setControlSession,
} from '~/runtime/control/control-account';
import { signInWithPassword, signUp } from '~/runtime/control/control-client';
import { ControlServiceError } from '~/runtime/control/control-request';
import { tabsBridge } from '~/runtime/host/bridges';
import { setActiveSession } from '~/runtime/session/active-session';
import { actionErrorMessage, clearActionOutcome, runStoreAction, showActionError } from '../action-state';
import type { ActionContext } from '../open-year';
import { rememberCreatedStore, rememberLauncherStore } from '../remembered';

let signedOut = false;

/** Whether the user has signed out since this page was loaded. */
export function justSignedOut(): boolean {
  return signedOut;
}

export function signIn({ bridge, base }: ActionContext, email: string, password: string): Promise<boolean> {
  return runStoreAction('signin', async () => {
    await handOverAccount(bridge, await signInWithPassword(base, email.trim(), password));
  });
}

/** The same key again repeats a creation safely whose answer was lost. */
export function createStoreAndSignIn(
  { bridge, base }: ActionContext,
  request: NewAccount,
  idempotencyKey: string,
): Promise<boolean> {
  return runStoreAction('signup', async () => {
    const { financial_year: year, email, password } = request;
    if (year.end <= year.start) {
      const sentence = 'The financial year must end after it starts.';
      throw new ControlServiceError(400, sentence, { 'financial_year.end': sentence });
    }
    const { store_id, verification_status } = await signUp(base, request, idempotencyKey);
    if (verification_status !== 'verified') {
      throw new Error('The first backup is not verified yet. Try again in a moment.');
    }
    rememberLauncherStore(store_id);
    rememberCreatedStore(store_id);
    await handOverAccount(bridge, await signInWithPassword(base, email, password));
  });
}

export async function signOut(bridge: HostBridge | null): Promise<void> {
  const userId = controlSession()?.userId ?? '';
  const tabs = tabsBridge();
  try {
    if (tabs) {
      // The desktop gives every tab its new context.
      await tabs.setAccount(null);
      clearStoreList(userId);
      return;
    }
    if (bridge) {
      await bridge.closeLedger().catch(() => undefined);
      await bridge.setSession({ token: '' });
      saveControlAccount(null);
    }
  } catch (error) {
    showActionError(actionErrorMessage(error));
    return;
  }
  clearStoreList(userId);
  track('account_action', { action: 'sign_out', ok: true });
  signedOut = true;
  setApiBase(null);
  setActiveSession(null);
  setControlSession(null);
  queryClient.clear();
  clearActionOutcome();
}

async function handOverAccount(bridge: HostBridge | null, account: ControlAccount): Promise<void> {
  const tabs = tabsBridge();
  if (tabs) await tabs.setAccount(account);
  else if (bridge) {
    await bridge.setSession({ token: account.token });
    saveControlAccount(account);
  }
  setControlSession(account);
}
