import type { ControlAccount } from '@zarvo/native-contract/bridge';
import type { DesktopSessions } from '../sessions/desktop-sessions';
import type { DesktopTabs } from '../window/desktop-tabs';
import type { Workspace } from '../window/workspace';
import { type AccountVault, validAccount } from './account-vault';
import type { OwnCompaniesFile } from './own-companies';

/**
 * Signs in, out, or renews the token, at the wish of a tab's page. Another user finds the tabs that he had here; the
 * page that signed him in becomes the one of them that he last looked at.
 */
export async function changeAccount(
  tabs: DesktopTabs,
  sessions: DesktopSessions,
  { vault, companies }: { vault: AccountVault; companies: OwnCompaniesFile },
  { callerTab, wanted }: { callerTab: string; wanted: unknown },
): Promise<void> {
  const { contexts } = tabs;
  const account = wanted === null ? null : validAccount(wanted);
  if (wanted !== null && !account) throw new Error('Invalid account session');

  if (account && account.userId === contexts.account?.userId) {
    await sessions.renewSession(account);
    contexts.account = account;
    await vault.save(account);
    contexts.pushAll();
    return;
  }
  const mayGoOn =
    !contexts.account || (await tabs.confirmDirty('Sign out of all tabs?', tabs.workspace.tabs));
  if (!mayGoOn) throw new Error('Sign out cancelled');

  const ownTabs = account && (await findOtherWorkspace(tabs, account));
  await contexts.hold(async () => {
    tabs.early.forget();
    await sessions.setSession({ token: account?.token ?? '' });
    await companies.begin(account?.userId ?? '');
  });
  contexts.account = account;
  if (ownTabs) adoptWorkspace(tabs, ownTabs, callerTab);
  if (account) tabs.workspace.ownerId = account.userId;
  await vault.save(account);

  for (const { id, ledger } of tabs.workspace.tabs) {
    if (ledger && !sessions.getSession(id)) contexts.toReopen.add(id);
  }
  tabs.views.show(tabs.workspace.activeId);
  contexts.pushAll();
  tabs.changed();
}

/**
 * Finds the tabs that this account had here, where the window's belong to another one, and once those are safe on disk.
 */
async function findOtherWorkspace(tabs: DesktopTabs, { userId }: ControlAccount): Promise<Workspace | null> {
  const { ownerId } = tabs.workspace;
  if (!ownerId || ownerId === userId) return null;
  await tabs.files.saveNow(tabs.workspace);
  return tabs.files.readOwn(userId);
}

function adoptWorkspace({ contexts, views }: DesktopTabs, workspace: Workspace, callerTab: string): void {
  const { id } = workspace.active ?? workspace.create();
  views.destroyAll({ except: callerTab });
  views.handOver(callerTab, id);
  contexts.toReopen.clear();
  contexts.workspace = workspace;
}
