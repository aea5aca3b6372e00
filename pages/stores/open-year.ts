import type { Authority } from '@zarvo/native-contract/authority';
import type { LedgerDescriptor } from '@zarvo/native-contract/bridge';
import type { ControlLedger, ControlStore } from '@zarvo/native-contract/control/stores';
import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import type { ContextTicket } from '~/runtime/desktop-tab/context-sequencer';
import {
  applyDesktopContext,
  desktopContextSequencer,
  showOpenedBooks,
} from '~/runtime/desktop-tab/tab-context';
import { storeOpenEntries } from '~/runtime/drafts/open-entries';
import { tabsBridge } from '~/runtime/host/bridges';
import { runStoreAction } from './action-state';
import { refreshStores } from './directory/store-queries';
import { isMovingAway } from './main-device';
import { type DecisionInput, NO_YEAR, openDecision } from './open-decision';
import { rememberLauncherStore, rememberMainHereEpoch } from './remembered';
import type { StoreDirectory } from './store-directory';

/** What an action needs of the directory. */
export type ActionContext = Pick<StoreDirectory, 'bridge' | 'base' | 'session'>;

/** The screen's own step once a year has opened, such as closing the picker and going to Home. */
export type AfterOpen = () => void;

type Mode = LedgerDescriptor['mode'];

/** Opens the year as the rules allow, or in a mode that the user asked for. */
export function openYear(
  context: ActionContext,
  input: DecisionInput,
  afterOpen: AfterOpen,
  forcedMode?: Mode,
): Promise<boolean> {
  const { store, ledger, deviceId } = input;
  return runStoreAction(`open-${ledger?.ledger_id ?? ''}`, async () => {
    if (!ledger) throw new Error(NO_YEAR);
    if (isMovingAway(store.authority, deviceId)) {
      throw new Error(
        'The main device is moving to another device. Finish moving it, or keep the books here, in Devices and backups.',
      );
    }
    if (forcedMode) {
      return openLedgerSession(
        context,
        store,
        ledger,
        forcedMode,
        afterOpen,
        ledger.latest_verified_backup_id,
      );
    }
    const decision = openDecision(input);
    if (decision.kind === 'none') throw new Error(decision.reason);
    if (decision.kind === 'setup') throw new Error(`${decision.step.label}: open Devices and backups.`);
    await openLedgerSession(context, store, ledger, decision.mode, afterOpen);
  });
}

/** Opens a year on this device's host. Without a backup id the host picks the copy itself. */
export async function openLedgerSession(
  { bridge, base, session: account }: ActionContext,
  store: ControlStore,
  { ledger_id: ledgerId }: ControlLedger,
  mode: Mode,
  afterOpen: AfterOpen,
  backupId?: string,
): Promise<void> {
  const { store_id: storeId, authority } = store;
  const ticket = beginOpening();
  try {
    await storeOpenEntries();
    if (!bridge && mode === 'local') {
      rememberLauncherStore(storeId);
      location.assign(`/?ledger=${encodeURIComponent(ledgerId)}`);
      return;
    }
    const session = bridge
      ? await bridge.openLedger({
          storeId,
          ledgerId,
          mode,
          ...(mode === 'local' && backupId && { backupId }),
        })
      : connectedSession(base, account?.token ?? '', storeId, ledgerId);
    rememberLauncherStore(storeId);
    if (session.mode === 'managed_primary') rememberMainHereEpoch(storeId, authority.epoch);
    if (await applyOpenedSession(ticket, session)) afterOpen();
  } catch (error) {
    if (!ticket || desktopContextSequencer.isCurrent(ticket)) throw error;
  }
}

/** Begins an opening in a desktop tab. Of several ones only the newest counts, which its ticket tells. */
export function beginOpening(): ContextTicket | null {
  return tabsBridge() ? desktopContextSequencer.begin() : null;
}

/** Shows the opened books; false when the tab has moved on to others meanwhile. */
export async function applyOpenedSession(
  ticket: ContextTicket | null,
  session: LedgerSession,
): Promise<boolean> {
  const tabs = tabsBridge();
  if (ticket && tabs) {
    const context = await desktopContextSequencer.resolve(ticket, session, () => tabs.getContext());
    if (context) applyDesktopContext(context);
    return context !== null;
  }
  showOpenedBooks(session);
  return true;
}

/** Opens the books after this device has become the main one, so that the user goes on where they were. */
export async function openAsNewMain(
  context: ActionContext,
  { store, ledger }: Pick<DecisionInput, 'store' | 'ledger'>,
  afterOpen: AfterOpen,
  { epoch }: Partial<Authority>,
): Promise<void> {
  await refreshStores();
  if (ledger) {
    const authority = { ...store.authority, epoch: epoch ?? store.authority.epoch + 1 };
    await openLedgerSession(context, { ...store, authority }, ledger, 'local', afterOpen);
  }
}

/** The session of a browser, which reaches the main device through the control service by itself. */
function connectedSession(base: string, token: string, storeId: string, ledgerId: string): LedgerSession {
  return {
    apiBaseUrl: `${base}/api/control/stores/${encodeURIComponent(storeId)}/live/${encodeURIComponent(ledgerId)}`,
    headers: { Authorization: `Bearer ${token}` },
    mode: 'connected_primary',
    storeId,
    ledgerId,
  };
}
