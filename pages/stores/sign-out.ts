import type { HostBridge } from '@zarvo/native-contract/bridge';
import { askQuestion } from '~/kit/question/question';
import { track } from '~/runtime/analytics/events';
import { setApiBase } from '~/runtime/books/api-base';
import { queryClient } from '~/runtime/books/query-cache';
import {
  clearStoreList,
  controlSession,
  saveControlAccount,
  setControlSession,
} from '~/runtime/control/control-account';
import { tabsBridge } from '~/runtime/host/bridges';
import { activeSession, setActiveSession } from '~/runtime/session/active-session';
import { actionErrorMessage, clearActionOutcome, showActionError } from './action-state';

let signedOut = false;

/** Whether the user has signed out since this page was loaded. */
export function justSignedOut(): boolean {
  return signedOut;
}

const SHUT_OUT =
  'Zarvo’s account service can’t be reached now, and without it nobody can sign in again: these books stay closed on this device until it can. Sign out all the same?';

export async function signOut(bridge: HostBridge | null): Promise<void> {
  // The shop goes on billing without the internet for as long as it is signed in.
  if (activeSession()?.offline && !(await askQuestion(SHUT_OUT, 'Sign out'))) return;
  const userId = controlSession()?.userId ?? '';
  const tabs = tabsBridge();
  try {
    if (tabs) {
      // The desktop then tells every tab that nobody is signed in.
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
