import type { DesktopTabContext } from '@zarvo/native-contract/bridge';
import { messageOf } from '@zarvo/values/message-of';
import {
  applyDesktopContext,
  desktopContextSequencer,
  getDesktopContext,
} from '~/runtime/desktop-tab/tab-context';
import { hostBridge, tabsBridge } from '~/runtime/host/bridges';

type Reopened =
  | { kind: 'opened'; context: DesktopTabContext; goTo: string | null }
  /** The tab has moved on: nothing of this opening counts any more. */
  | { kind: 'stale' }
  /** The year doesn't open. The sentence is empty where the launcher sees to it by itself. */
  | { kind: 'failed'; sentence: string };

type Restore = NonNullable<DesktopTabContext['restore']>;

/** Opens the year that the tab had, and says which address it stood at. */
export async function reopenYear(restore: Restore): Promise<Reopened> {
  const host = hostBridge();
  const tabs = tabsBridge();
  if (!host || !tabs) return { kind: 'stale' };

  const ticket = desktopContextSequencer.begin();
  const startedAt = pageAddress();
  try {
    const session = await host.openLedger(restore.ledger);
    const context = await desktopContextSequencer.resolve(ticket, session, () => tabs.getContext());
    if (!context || (context.restore && !sameRestore(context.restore, restore))) return { kind: 'stale' };
    applyDesktopContext(context);
    // Whoever has gone to another address meanwhile stays there.
    const goTo = pageAddress() === startedAt && restore.url !== startedAt ? restore.url : null;
    return { kind: 'opened', context, goTo };
  } catch (error) {
    const latest = getDesktopContext();
    const waiting = !latest?.session && latest?.restore && sameRestore(latest.restore, restore);
    if (!waiting || !desktopContextSequencer.isCurrent(ticket)) return { kind: 'stale' };
    // A device that the company doesn't know is set up first, which the launcher does: there is nothing to say.
    const isKnown = await host.getDevice({ storeId: restore.ledger.storeId }).then(Boolean, () => true);
    const sentence = isKnown ? messageOf(error, 'Unable to reopen this financial year.') : '';
    return { kind: 'failed', sentence };
  }
}

function sameRestore(a: Restore, b: Restore): boolean {
  return JSON.stringify(a) === JSON.stringify(b);
}

function pageAddress(): string {
  return location.pathname + location.search + location.hash;
}
