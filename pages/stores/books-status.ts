/*
 * Puts into words where the open books stand and which buttons lead on from there. `booksStatus`
 * picks a function by the session's state and mode, and that one combines the session with what
 * the store's authority says of its main device. Within each function the order of the checks is
 * the order of importance, as the first that applies gives the answer. A planned or running move,
 * where `moveStatusText` reports one, goes before the general reasons. Nothing here is stored or
 * changed outside; the time comes in with the input.
 */
import type { LedgerDescriptor } from '@zarvo/native-contract/bridge';
import { formatIstDateTime } from '@zarvo/values/indian-time';
import { thisDevice } from '~/runtime/appearance/input-mode';
import type { ActiveSession } from '~/runtime/session/active-session';
import {
  isKeeperOnline,
  isMainDevice,
  keeperName,
  keeperSeen,
  moveStatusText,
  noKeeperText,
} from './main-device';
import type { DecisionInput } from './open-decision';
import { backupInfo, isLittleBehind } from './restore-points';

/** What stands under the header while the open books are anything but edited here as usual. */
interface BooksStatus {
  /**
   * Chooses the style of the band: quiet while editing works through another device, error for an
   * old copy or a replaced device, warning for the rest.
   */
  tone: 'quiet' | 'warning' | 'error';
  /**
   * Plain text ahead of `strong`. The three pieces are joined without added spaces, so each brings
   * its own spaces and punctuation.
   */
  before?: string;
  strong: string;
  text: string;
  ways: readonly Way[];
}

/** A button that opens the year again, in this mode; without one, as the rules allow by then. */
interface Way {
  label: string;
  mode?: LedgerDescriptor['mode'];
}

type Session = Pick<
  ActiveSession,
  'mode' | 'backupId' | 'backupCapturedAt' | 'replaced' | 'offline' | 'pausedBy' | 'awaySince'
>;

/**
 * `null` means that there is nothing to tell. `awaySince` is looked at before the mode, so books
 * that went away get their pause text in any mode. The switch has no default: a new mode needs a
 * case of its own.
 */
export function booksStatus(session: Session, input: DecisionInput, writable: boolean): BooksStatus | null {
  if (session.awaySince) return awayStatus(session, input);
  switch (session.mode) {
    case 'managed_readonly':
      return copyStatus(session, input);
    case 'connected_primary':
      return connectedStatus(session, input, writable);
    case 'managed_primary':
      return mainDeviceStatus(session, input, writable);
  }
}

/** The books have gone away under a form, which waits for whoever edits them next. */
function awayStatus(session: Session, input: DecisionInput): BooksStatus {
  const { store, deviceId, now } = input;
  const { authority } = store;
  const isKept = isMainDevice(authority, deviceId) || isKeeperOnline(authority, now);
  // Neither is this device the main one nor is the main one online, so the wording for a lost
  // connection fits. Passing `false` keeps it from saying that editing goes on.
  if (!isKept) return connectedStatus(session, input, false);
  const reason = moveStatusText(store, deviceId, now) || 'the books are being opened again.';
  return { tone: 'warning', strong: 'Editing paused', text: `: ${reason}`, ways: [] };
}

function copyStatus(session: Session, input: DecisionInput): BooksStatus {
  const { store, ledger, deviceId, now } = input;
  const { authority } = store;
  const keeper = keeperName(authority, deviceId);
  // Editing through the main device is offered just while it is online and is not this device.
  const elsewhere = isKeeperOnline(authority, now) && !isMainDevice(authority, deviceId);
  const ways: Way[] = elsewhere ? [{ label: `Edit through ${keeper}`, mode: 'connected' }] : [];
  // The time of the copy may be unknown. Then `taken` is empty, and the texts below drop the date
  // or speak of an earlier restore point.
  const { at, latestAt, older } = backupInfo(session, ledger);
  const taken = formatIstDateTime(at);
  if (!older) {
    const copy = taken ? ` of the latest backup, taken ${taken}` : '';
    const text = `${copy}. ${keeperSentence(input)}`;
    return { tone: 'warning', strong: 'Read-only copy', text, ways };
  }
  // Put first, so the newer backup is offered ahead of editing through the main device.
  ways.unshift({ label: 'Show the latest backup', mode: 'local' });
  const latest = latestAt ? ` Latest backup ${formatIstDateTime(latestAt)}.` : '';
  const rest = `${latest} ${keeperSentence(input)}`;
  // A copy slightly behind stays a warning: one from 08:30 with the latest from 09:05 is still
  // called a read-only copy. A larger or unknown gap falls through to the error below.
  if (isLittleBehind(at, latestAt)) {
    const text = ` of the backup taken ${taken}.${rest}`;
    return { tone: 'warning', strong: 'Read-only copy', text, ways };
  }
  const text = `: the books as at ${taken || 'an earlier restore point'}.${rest}`;
  return { tone: 'error', strong: 'Older backup', text, ways };
}

function keeperSentence({ store, deviceId, now }: DecisionInput): string {
  const { authority } = store;
  const move = moveStatusText(store, deviceId, now);
  // A move replaces the sentence about the main device, whose being online or not says little
  // while the books change hands.
  if (move) return move;
  if (!authority.primary_device_id) return noKeeperText(authority);
  const keeper = keeperName(authority, deviceId);
  if (isKeeperOnline(authority, now)) return `${keeper} is online.`;
  const seen = keeperSeen(authority, now);
  // An empty `seen` adds nothing; otherwise it follows "offline" in brackets.
  return `${keeper} is offline${seen && ` (${seen})`}; changes are made there.`;
}

/**
 * Keyed by the values of `pausedBy` that mean silence. They are functions so that `thisDevice()`
 * is asked when the text is needed, not when the module loads.
 */
const silent = {
  line: () => ({
    strong: 'No internet',
    text: ` on ${thisDevice()}. Editing goes on by itself when it is back.`,
  }),
  service: () => ({
    strong: 'Editing paused',
    text: ": Zarvo's account service doesn't answer. Editing goes on by itself when it does.",
  }),
};

function connectedStatus(
  { pausedBy }: Session,
  { store, ledger, deviceId, now }: DecisionInput,
  writable: boolean,
): BooksStatus {
  const keeper = keeperName(store.authority, deviceId);
  // Checked before `pausedBy`: while writing is allowed, a reason for a pause is not shown.
  if (writable) return { tone: 'quiet', before: 'Editing through ', strong: keeper, text: '.', ways: [] };
  // What is known of the main device is old by now, and without a line there is no other way to the books: there are no
  // buttons.
  if (pausedBy === 'line' || pausedBy === 'service')
    return { tone: 'warning', ...silent[pausedBy](), ways: [] };
  const away =
    pausedBy === 'move'
      ? 'the books are moving to another device.'
      : `${keeper} is offline. Changes are made on ${keeper}.`;
  // What the store says of the move is more exact; `away` covers the time before the store shows
  // it.
  const reason = moveStatusText(store, deviceId, now) || away;
  const copy: Way = { label: 'Open the read-only copy', mode: 'local' };
  // A copy can be opened only from a verified backup, so without one, or without the year itself,
  // there is no button.
  return {
    tone: 'warning',
    strong: 'Editing paused',
    text: `: ${reason}`,
    ways: ledger?.latest_verified_backup_id ? [copy] : [],
  };
}

function mainDeviceStatus(
  { replaced, offline }: Session,
  { store, deviceId, now }: DecisionInput,
  writable: boolean,
): BooksStatus | null {
  const { authority } = store;
  // Goes before the checks for writing and network, so a replaced device hears of that even when
  // it is offline too.
  if (replaced) {
    // The authority at hand may still name this device or none. Then the text says "Another
    // device" rather than calling this one its own replacement.
    const known = authority.primary_device_id && !isMainDevice(authority, deviceId);
    const keeper = known ? keeperName(authority, deviceId) : 'Another device';
    return {
      tone: 'error',
      strong: `${keeper} is now the main device`,
      text: ': nothing more can be saved here. Work saved on this device after its last backup is not in the books.',
      ways: [{ label: 'Open the current books' }],
    };
  }
  if (!writable) {
    const reason =
      moveStatusText(store, deviceId, now) ||
      'this device cannot confirm permission to edit. Its data is kept.';
    return { tone: 'warning', strong: 'Editing paused', text: `: ${reason}`, ways: [] };
  }
  // Allowed to write and online is the ordinary state, which needs no band.
  if (!offline) return null;
  const text =
    ': work is saved on this device and backed up when the internet is back. Other devices cannot edit through it until then.';
  return { tone: 'warning', strong: 'No internet', text, ways: [] };
}
