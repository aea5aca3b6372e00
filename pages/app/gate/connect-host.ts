import type { DesktopTabContext, HostBridge, TabsBridge } from '@zarvo/native-contract/bridge';
import { toast } from '~/kit/toast/toast';
import { onDataChanged } from '~/runtime/books/data-changes';
import { refreshAnswers } from '~/runtime/books/query-cache';
import { controlSession, loadControlAccount, setControlSession } from '~/runtime/control/control-account';
import { applyDesktopContext } from '~/runtime/desktop-tab/tab-context';
import { installTabLinks, keepAnswersFresh } from '~/runtime/desktop-tab/tab-links';
import { hostBridge, tabsBridge } from '~/runtime/host/bridges';
import { joinPhoneApp } from '~/runtime/host/phone-app';
import { installReportPrinting } from '~/runtime/host/print-report';
import { startSharedFileIntake } from '~/runtime/host/shared-files';
import { markStartup } from '~/runtime/startup-marks';
import { startAnalytics } from '~/runtime/usage/start-analytics';

/**
 * Finds out what the page is and joins it to its host; the screens wait for this. `onContext` hears of every
 * context that the desktop gives the tab, until `signal` ends it.
 */
export async function connectHost(
  onContext: (context: DesktopTabContext) => void,
  signal: AbortSignal,
): Promise<void> {
  const tabs = tabsBridge();
  if (tabs) await joinTab(tabs, onContext, signal);
  else {
    await joinPhoneApp();
    const host = hostBridge();
    if (!signal.aborted) {
      signal.addEventListener('abort', host ? keepAnswersFresh() : onDataChanged(refreshAnswers));
    }
    if (host) await signInHost(host);
  }

  startSharedFileIntake(toast.warning);
  if (signal.aborted) return;
  installReportPrinting();
  void startAnalytics();
  markStartup('bridge');
}

async function joinTab(
  tabs: TabsBridge,
  onContext: (context: DesktopTabContext) => void,
  signal: AbortSignal,
): Promise<void> {
  let pushed = false;
  const show = (context: DesktopTabContext) => {
    applyDesktopContext(context);
    onContext(context);
  };
  const stopListening = tabs.onContext(context => {
    pushed = true;
    show(context);
  });
  signal.addEventListener('abort', stopListening);

  const asked = await tabs.getContext();
  if (signal.aborted) return;
  // A context that the desktop has pushed meanwhile is newer than this answer.
  if (!pushed) show(asked);
  signal.addEventListener('abort', installTabLinks());
}

/** Signs the host of a phone in with the account that the phone's page remembers. */
async function signInHost(host: HostBridge): Promise<void> {
  const account = loadControlAccount();
  if (!account || controlSession()) return;
  await host.setSession({ token: account.token });
  setControlSession(account);
}
