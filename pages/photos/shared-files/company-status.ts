import type { ActiveSession } from '~/runtime/session/active-session';
import { isKeeperOnline, isMainDevice, keeperName } from '~/stores/main-device';
import type { DecisionInput } from '~/stores/open-decision';

interface CompanyStatus {
  /** The sentence on why no entry can be made here now. */
  text: string;
  /** The main device, where entries can be made through it. */
  editThrough: { keeper: string; isOnline: boolean } | null;
}

/** What keeps shared files from being read into the open books; null when nothing does. */
export function sharedCompanyStatus(
  { mode, offline }: Pick<ActiveSession, 'mode' | 'offline'>,
  { store: { authority }, deviceId, now }: Pick<DecisionInput, 'store' | 'deviceId' | 'now'>,
  mayWrite: boolean,
): CompanyStatus | null {
  const keeper = keeperName(authority, deviceId);
  const isOnline = isKeeperOnline(authority, now) && !isMainDevice(authority, deviceId);
  if (mode === 'managed_primary' && offline) {
    const text = 'No internet. A shared file is read online; it waits here until the internet is back.';
    return { text, editThrough: null };
  }
  if (mode === 'managed_readonly') {
    const text = isOnline
      ? `${keeper} is online: edit through it to go on.`
      : `${keeper} is offline. Entries are made through it: open Zarvo on ${keeper}, then Edit through ${keeper}.`;
    return { text, editThrough: { keeper, isOnline } };
  }
  if (mayWrite) return null;
  const text = `Editing paused: ${keeper} is offline. This goes on by itself once it is back.`;
  return { text, editThrough: null };
}
