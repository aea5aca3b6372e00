import type { ForwardedSave } from '@zarvo/native-contract/bridge';
import { actorLabel } from '@zarvo/native-contract/saved-documents';
import { counted } from '@zarvo/values/format';
import type { DesktopTabs } from '../window/desktop-tabs';

/** Tells of another device's save in the tabs on that year, and to the user where he can't see them. */
export function reportForwardedSave(tabs: DesktopTabs, save: ForwardedSave, tabIds: readonly string[]): void {
  tabs.views.sendTo(tabIds, 'zarvo.onForwardedSave', save);
  if (tabs.window.hasFocus()) return;
  tabs.window.notify(forwardedSaveNotice(save), () => void tabs.window.toFront());
}

export function forwardedSaveNotice({ actor, kind, ids }: ForwardedSave): { title: string; body: string } {
  const noun = kind === 'invoice' ? 'bill' : kind;
  const what = ids.length === 1 ? `a ${noun}` : counted(ids.length, noun);
  return { title: 'Zarvo', body: `${actorLabel(actor)} saved ${what}` };
}
