/*
 * Turns an action's name and the progress reported for it into a line of text and a percentage.
 * The phase in the progress decides the text where it can; the action's name is the fallback.
 * Nothing here keeps state, so each answer follows from the arguments alone.
 */
import type { OperationPhase, OperationProgress } from '@zarvo/native-contract/ledger-session';

const KIB = 1024;
const MIB = 1_048_576;

/**
 * The text of downloading ends in a space because busyMessage appends the byte counts to it.
 */
const PHASE_TEXTS: Record<OperationPhase, string> = {
  closing: 'Closing the books open now…',
  connecting: 'Reaching the Zarvo account service…',
  finding: 'Finding the backup to open…',
  downloading: 'Downloading company data: ',
  checking: 'Checking what this device needs to download…',
  uploading: 'Backing up the current data first…',
  verifying: 'Verifying the downloaded backup…',
  lifting: 'Preparing the books for this version of Zarvo. Large ones take some minutes…',
  starting: 'Starting the accounting service…',
};

const RESTORING = 'Restoring verified backups and making this the main device…';

const ACTION_TEXTS: Readonly<Record<string, string>> = {
  register: 'Setting up this device…',
  activate: RESTORING,
  recover: RESTORING,
  move: 'Asking the main device to hand over its books…',
  'accept-move': 'Making this the main device…',
  'cancel-move': 'Cancelling the move…',
  'ask-lock': 'Looking at the admin lock of these books…',
  restore: 'Restoring the selected backup…',
  backup: 'Backing up…',
};

/** What the running action does now; empty without one. */
export function busyMessage(action: string, progress: OperationProgress | null): string {
  if (!action) return '';
  if (progress) {
    const { phase, receivedBytes, totalBytes } = progress;
    const text = PHASE_TEXTS[phase];
    if (phase === 'downloading') return text + byteProgressText(receivedBytes, totalBytes);
    if (text) return text;
  }
  // These names carry a suffix after the prefix, so the table, which needs the exact name, can't
  // hold them.
  if (action.startsWith('open-')) return 'Opening the financial year…';
  return ACTION_TEXTS[action] ?? 'Please wait…';
}

/**
 * The total picks the unit for both numbers: 524288 of 2097152 bytes gives “0.5 of 2.0 MB”. Below
 * one megabyte the total shows at least 1 KB, so a missing total gives “0 of 1 KB”.
 */
export function byteProgressText(received = 0, total = 0): string {
  if (total >= MIB) return `${megabytes(received)} of ${megabytes(total)} MB`;
  return `${Math.round(received / KIB)} of ${Math.max(1, Math.round(total / KIB))} KB`;
}

/** How much is done, from 0 to 100; null while nobody knows how much there is. */
export function donePercent(progress: OperationProgress | null): number | null {
  if (!(progress?.phase === 'downloading' || progress?.phase === 'lifting') || !progress.totalBytes)
    return null;
  // More bytes than the total still give 100; 3 of 8 gives 37.5, rounded to 38.
  return Math.min(100, Math.round((100 * (progress.receivedBytes ?? 0)) / progress.totalBytes));
}

/** A size in megabytes with one decimal. */
export function megabytes(bytes: number): string {
  return (bytes / MIB).toFixed(1);
}
