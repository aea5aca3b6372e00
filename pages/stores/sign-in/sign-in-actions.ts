import type { ControlAccount, HostBridge } from '@zarvo/native-contract/bridge';
import type { NewAccount } from '@zarvo/native-contract/control/accounts';
import { saveControlAccount, setControlSession } from '~/runtime/control/control-account';
import { signInWithPassword, signUp } from '~/runtime/control/control-client';
import { ControlServiceError } from '~/runtime/control/control-request';
import { tabsBridge } from '~/runtime/host/bridges';
import { forgetYearOfPage } from '~/runtime/session/active-session';
import { runStoreAction } from '../action-state';
import type { ActionContext } from '../open-year';
import { rememberCreatedStore, rememberLauncherStore } from '../remembered';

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
    // After a sign-out the tab would go back to the company that it showed before.
    forgetYearOfPage();
    await bridge?.closeLedger();
    await handOverAccount(bridge, await signInWithPassword(base, email, password));
  });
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
