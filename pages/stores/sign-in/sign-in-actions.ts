import type { ControlAccount, HostBridge } from '@zarvo/native-contract/bridge';
import type { NewAccount } from '@zarvo/native-contract/control/accounts';
import { financialYearProblem } from '@zarvo/values/months';
import { queryClient } from '~/runtime/books/query-cache';
import { saveControlAccount, setControlSession } from '~/runtime/control/control-account';
import { signInWithPassword, signUp } from '~/runtime/control/control-client';
import { ControlServiceError } from '~/runtime/control/control-request';
import { forgetLeftEntries } from '~/runtime/drafts/open-entries';
import { tabsBridge } from '~/runtime/host/bridges';
import { forgetYearOfPage } from '~/runtime/session/active-session';
import { runStoreAction } from '../action-state';
import { controlBase, environmentQuery } from '../directory/store-queries';
import type { ActionContext } from '../open-year';
import { rememberCreatedStore, rememberLauncherStore } from '../remembered';

export function signIn(context: ActionContext, email: string, password: string): Promise<boolean> {
  return runStoreAction('signin', async () => {
    const base = await knownBase(context);
    await handOverAccount(context.bridge, await signInWithPassword(base, email.trim(), password));
  });
}

/**
 * Creates a company and signs in. The key is that of the creation: sent again after its answer was lost, it makes no
 * second company.
 */
export function createStoreAndSignIn(
  context: ActionContext,
  request: NewAccount,
  idempotencyKey: string,
): Promise<boolean> {
  const { bridge } = context;
  return runStoreAction('signup', async () => {
    const { financial_year, email, password } = request;
    const yearProblem = financialYearProblem(financial_year);
    if (yearProblem) throw new ControlServiceError(400, yearProblem, { 'financial_year.end': yearProblem });
    const base = await knownBase(context);
    const { store_id, verification_status } = await signUp(base, request, idempotencyKey);
    if (verification_status !== 'verified') {
      throw new Error('The first backup is not verified yet. Try again in a moment.');
    }
    rememberLauncherStore(store_id);
    rememberCreatedStore(store_id);
    // The tab forgets its year: after a sign-out it would go back to the company that it showed before.
    forgetYearOfPage();
    forgetLeftEntries();
    await bridge?.closeLedger();
    await handOverAccount(bridge, await signInWithPassword(base, email, password));
  });
}

/**
 * The address of the control service. A slow computer may still be at finding it out when somebody has typed all the
 * rest.
 */
async function knownBase({ bridge, base }: ActionContext): Promise<string> {
  return base || controlBase(await queryClient.ensureQueryData(environmentQuery(bridge)));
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
