/*
 * Puts the offer to become the main device into words: first the line with its button, then the
 * question that the button leads to. Both functions branch on the kind of offer, and the question
 * grows stricter with the stakes: activating needs no tick, moving and taking over do. Nothing is
 * changed here; the caller renders the body and adds the action to run.
 */
import type { ControlStore } from '@zarvo/native-contract/control/stores';
import { formatIstDateTime } from '@zarvo/values/indian-time';
import { keeperSeen } from '../main-device';
import type { DecisionInput, MainDeviceOffer } from '../open-decision';
import { yearLabel } from '../years';

/** What the user is asked before this device becomes the main device. */
interface Plan {
  title: string;
  /** The paragraphs; the second text of one says what is lost. */
  body: readonly (readonly [text: string, loss?: string, rest?: string])[];
  tick?: string;
  action: string;
}

/**
 * Has a return for each kind and no default, so under strict checks a new kind of offer stops the
 * compiler here until it gets a text.
 */
export function planLine(offer: MainDeviceOffer): { text: string; button: string } {
  switch (offer.kind) {
    case 'wait':
      return { text: offer.reason, button: '' };
    case 'activate':
      return { text: 'No device keeps these books yet.', button: 'Make this the main device…' };
    case 'move':
      return { text: `${offer.from} keeps these books.`, button: 'Make this the main device…' };
    case 'recover':
      return { text: `${offer.from} is offline.`, button: 'Take over on this device…' };
  }
}

export function mainDevicePlan(offer: MainDeviceOffer, { store, now }: DecisionInput): Plan | null {
  // Waiting leaves nothing to agree to, and the caller asks no question on null.
  if (offer.kind === 'wait') return null;
  if (offer.kind === 'activate') {
    const text = `No device keeps ${store.trade_name}'s books yet. This device will: bills are entered here, and other devices view them or edit through this one while it is online.`;
    return { title: 'Make this the main device?', body: [[text]], action: 'Make main device' };
  }
  const { from } = offer;
  if (offer.kind === 'move') {
    const text = `${from} uploads a final backup of every year and stops editing. Then this device keeps the books, and ${from} edits them through it. Do this only when this device replaces ${from}.`;
    return {
      title: `Move the books from ${from} to this device?`,
      body: [[text]],
      tick: `This device replaces ${from}`,
      action: 'Move the books here',
    };
  }
  // Goes in brackets after "offline"; when there is nothing to tell, the brackets go too.
  const seen = keeperSeen(store.authority, now);
  return {
    title: `Take over from ${from}?`,
    body: [
      [`${from} is offline${seen && ` (${seen})`}, but it may still be saving bills without the internet.`],
      [
        `This device starts from the last backup of each year (${lastBackups(store)}). `,
        `Anything saved on ${from} after that is lost and cannot be brought back`,
        `. ${from} edits through this device from then on.`,
      ],
      [`If ${from} can be connected to the internet, do that first and move the books instead.`],
    ],
    tick: `Work saved on ${from} after its last backup is lost`,
    action: 'Take over',
  };
}

/**
 * Shows how far back each year would fall. A year A with a backup and a year B without one read as
 * "A", its time, then "B never".
 */
function lastBackups({ ledgers }: ControlStore): string {
  return ledgers
    .map(year => `${yearLabel(year)} ${formatIstDateTime(year.latest_backup?.captured_at ?? '') || 'never'}`)
    .join(', ');
}
