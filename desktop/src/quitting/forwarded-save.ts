import type { ForwardedSave } from '@zarvo/native-contract/bridge';
import type { DesktopTabs } from '../window/desktop-tabs';

const KINDS = {
  invoice: ['a bill', 'bills'],
  note: ['a note', 'notes'],
  voucher: ['a voucher', 'vouchers'],
} as const;

/** Tells the tabs on that year, and the user where he can't see them. */
export function reportForwardedSave(tabs: DesktopTabs, save: ForwardedSave, tabIds: readonly string[]): void {
  for (const id of tabIds) tabs.views.find(id)?.send('zarvo.onForwardedSave', save);
  if (tabs.window.hasFocus()) return;
  tabs.window.notify(forwardedSaveNotice(save), () => void tabs.window.toFront());
}

export function forwardedSaveNotice({ actor, kind, ids }: ForwardedSave): { title: string; body: string } {
  const who = actor.name.trim() || actor.email.trim() || 'Someone';
  const device = actor.device.trim();
  const [one, many] = KINDS[kind];
  const what = ids.length === 1 ? one : `${ids.length} ${many}`;
  return { title: 'Zarvo', body: `${who}${device && ` on ${device}`} saved ${what}` };
}
