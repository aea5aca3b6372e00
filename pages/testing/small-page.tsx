/*
 * Runs sign-in, the active session and changes to the company against real calls, with three
 * buttons in place of the application's screens. Signing in fetches the account and its stores and
 * then applies a tab context with the session from the setup. Once a session is active the
 * company's heading appears. Failures of the buttons end in the status line.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { unlockWithAdminPin } from '@zarvo/native-contract/books/admin-lock/admin-lock';
import { changeCompanyParticulars } from '@zarvo/native-contract/books/company/company';
import type { ControlAccount } from '@zarvo/native-contract/bridge';
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { registerAdminPinPrompt, setAdminUnlock } from '~/runtime/books/admin-unlock';
import { apiBase } from '~/runtime/books/api-base';
import { errorMessage } from '~/runtime/books/api-error';
import { callBooks } from '~/runtime/books/call-books';
import { queryClient } from '~/runtime/books/query-cache';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { fetchStores, signInWithPassword } from '~/runtime/control/control-client';
import { applyDesktopContext } from '~/runtime/desktop-tab/tab-context';
import { installTabLinks } from '~/runtime/desktop-tab/tab-links';
import { useActiveSession } from '~/runtime/session/active-session';
import type { SmallPageSetup } from './small-page-setup';

declare global {
  interface Window {
    readonly smallPage: SmallPageSetup;
  }
}

/**
 * Read once as the script loads, so `smallPage` must be on the window before that; without it this
 * line throws.
 */
const { controlOrigin, email, password, session, pin } = window.smallPage;

// Answers the prompt without asking anybody: the PIN of the setup is exchanged for a token. The
// unlock is stored with its idle time before the token is returned.
registerAdminPinPrompt(async () => {
  const { token, idle_seconds } = await callBooks(unlockWithAdminPin, { body: { pin }, quiet: true });
  setAdminUnlock(apiBase(), token, idle_seconds);
  return token;
});
installTabLinks();

function SmallPage() {
  const [message, setMessage] = useState('');
  const open = useActiveSession();
  // Turns an action into a click handler that catches its rejection, which would otherwise go
  // unhandled.
  const attempt = (action: () => Promise<void>) => () => {
    action().catch((error: unknown) => setMessage(errorMessage(error)));
  };
  const signIn = async () => {
    const account: ControlAccount = await signInWithPassword(controlOrigin, email, password);
    // Needs the token of the account, so it cannot run beside the sign-in.
    const [store] = await fetchStores(controlOrigin, account.token);
    setMessage(`Signed in for ${store?.trade_name}`);
    applyDesktopContext({ tabId: 'tab', account, session });
  };
  // Sends only the particulars that are given, one for each button.
  const change = (body: Record<string, string>) => callBooks(changeCompanyParticulars, { body });

  return (
    <>
      <button type="button" onClick={attempt(signIn)}>
        Sign in
      </button>
      <button type="button" onClick={attempt(() => change({ place: 'Tenali' }))}>
        Move
      </button>
      <button type="button" onClick={attempt(() => change({ gstin: '37ABCDE1234F1Z5' }))}>
        Change GSTIN
      </button>
      <p role="status">{message}</p>
      {open && <Company />}
    </>
  );
}

/**
 * Mounted only while a session is active, so the company is not asked for before sign-in. Until
 * the data is there the heading is empty.
 */
function Company() {
  const { data } = useCompanyInfo();
  return <h1>{data && [data.name, data.place, data.financialYear].join(', ')}</h1>;
}

const root = document.createElement('div');
document.body.append(root);
createRoot(root).render(
  <QueryClientProvider client={queryClient}>
    <SmallPage />
  </QueryClientProvider>,
);
