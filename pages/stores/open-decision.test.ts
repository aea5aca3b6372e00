/*
 * Checks the rules for opening a year, taking over books and changing the main device, and the
 * texts that the picker and the move show. inputOf builds an input as seen from "shop", and each
 * table row changes just what its case is about. Time is fixed at NOW: a lease until LATER has 45
 * seconds left, and one of GONE ended five minutes ago.
 */
import type { Authority } from '@zarvo/native-contract/authority';
import type { ControlStore } from '@zarvo/native-contract/control/stores';
import { expect, test } from 'vitest';
import { keeperStatusText, moveStatusText } from './main-device';
import { type DecisionInput, mainDeviceOffer, openDecision, setupStep } from './open-decision';
import { storeRows } from './picker/store-rows';
import { authorityOf, LATER, moveTo, NOW, storeOf, yearOf } from './testing/sample-stores';

// "shop" is the id of this device, and "office" that of the other one that may be the main device.

const HERE = 'shop';
/**
 * By default the other device holds a running lease, so it counts as online. Rows override the
 * lease to make it lost.
 */
const OFFICE: Partial<Authority> = {
  primary_device_id: 'office',
  primary_label: 'Office',
  lease_expires_at: LATER,
};
const GONE = new Date(NOW - 300_000).toISOString();

/**
 * Later arguments win: `store` can replace the whole authority or the years, and `more` any field
 * of the input. The ledger is the first year of the finished store, so `ledgers: []` also gives a
 * null ledger.
 */
function inputOf(
  authority: Partial<Authority>,
  store: Partial<ControlStore> = {},
  more: Partial<DecisionInput> = {},
): DecisionInput {
  const whole = storeOf({ authority: authorityOf(authority), ...store });
  return {
    store: whole,
    ledger: whole.ledgers[0] ?? null,
    deviceId: HERE,
    native: true,
    now: NOW,
    checking: false,
    ...more,
  };
}

const NO_BACKUP = { ledgers: [yearOf({ latest_verified_backup_id: '' })] };
/**
 * A frozen authority with a handoff to this device is what setupStep needs for its accept-move
 * step.
 */
const MOVING_HERE = { ...OFFICE, status: 'frozen', handoff: moveTo(HERE) } as const;

// The fourth element is the reason, given only where opening is refused. A lease that ends exactly
// at NOW is already over, so that row falls through to the read-only copy. The unmanaged row does
// so too, because openDecision passes over the enroll step.
test.each<[string, DecisionInput, string, string?]>([
  ['the main device edits', inputOf({ primary_device_id: HERE }), 'Edit here'],
  ['another main device is online', inputOf(OFFICE), 'Edit through Office'],
  ['one without a name is online', inputOf({ ...OFFICE, primary_label: '' }), 'Edit through the main device'],
  [
    'its lease ends at this very moment',
    inputOf({ ...OFFICE, lease_expires_at: new Date(NOW).toISOString() }),
    'Read-only copy',
  ],
  [
    'it is gone, and nothing was backed up',
    inputOf({ ...OFFICE, lease_expires_at: GONE }, NO_BACKUP),
    'No backup yet',
    'No backup of this year yet.',
  ],
  ['the older application keeps the books', inputOf({ status: 'unmanaged' }), 'Read-only copy'],
  [
    'this device is unknown to the company',
    inputOf(OFFICE, {}, { deviceId: null }),
    'Not set up',
    'This device is not set up for this company yet.',
  ],
  [
    'it is not known yet whether it is',
    inputOf(OFFICE, {}, { checking: true }),
    '',
    'Setting up this device…',
  ],
  [
    'there is no year',
    inputOf({}, { ledgers: [] }),
    'No year yet',
    'This company has no financial year yet.',
  ],
  [
    'the books are leaving this device',
    inputOf({ primary_device_id: HERE, status: 'pending', handoff: moveTo('office') }),
    'Finish moving the main device',
  ],
  ['the books are on their way here', inputOf(MOVING_HERE), 'Becoming the main device'],
])('when %s, the year says so', (_, input, note, reason) => {
  // Without a reason the spread adds nothing, and only the note is compared.
  expect(openDecision(input)).toMatchObject({ note, ...(reason && { kind: 'none', reason }) });
});

// Taking over needs both an ended lease and the final backups. The first two rows each lack one of
// these. The last two show both ways a final backup can be recorded: under the year's id, or as a
// single verified one, which is enough for a company with one year.
test.each<[string, Partial<Authority>, boolean]>([
  ['while the old main device may still save', { lease_expires_at: LATER }, false],
  ['while a final backup is missing', { lease_expires_at: GONE }, false],
  [
    'once it is in, by its year',
    { lease_expires_at: GONE, handoff: moveTo(HERE, { final_backups: { 'year-25': 'b' } }) },
    true,
  ],
  [
    'once it is in, as the only one',
    {
      lease_expires_at: GONE,
      handoff: moveTo(HERE, { final_backup_id: 'b', final_backup_verification_status: 'verified' }),
    },
    true,
  ],
])('books that are moved here can be taken over: %s', (_, authority, ready) => {
  // The step itself is there in all four cases; only `ready` differs.
  expect(setupStep(inputOf({ ...MOVING_HERE, ...authority }))).toMatchObject({ id: 'accept-move', ready });
});

// Null means that nothing is offered. A company without years does not count as backed up, so it
// has to wait instead of activating. With the status recovery_required, a lease that still runs
// allows neither a move nor a recovery, hence the advice to try again.
test.each<[string, DecisionInput, object | null]>([
  ['a company without a main device', inputOf({ status: 'unassigned' }), { kind: 'activate' }],
  [
    'one whose year has no backup',
    inputOf({ status: 'unassigned' }, { ledgers: [] }),
    { kind: 'wait', reason: 'Every year needs a verified backup first.' },
  ],
  ['a main device that is online', inputOf(OFFICE), { kind: 'move', from: 'Office' }],
  ['one that is lost', inputOf({ ...OFFICE, lease_expires_at: GONE }), { kind: 'recover', from: 'Office' }],
  [
    'one that was online a moment ago',
    inputOf({ ...OFFICE, status: 'recovery_required' }),
    { kind: 'wait', reason: 'Office was online a moment ago. Try again in a minute.' },
  ],
  ['this very device', inputOf({ primary_device_id: HERE }), null],
  ['a worker', inputOf(OFFICE, { role: 'worker' }), null],
  ['a move to here', inputOf(MOVING_HERE), null],
])('what may be done about the main device: %s', (_, input, offer) => {
  expect(mainDeviceOffer(input)).toEqual(offer);
});

test('a move tells how far it is', () => {
  // Two years, so a final backup of year-25 alone reads as "1 of 2 years in".
  const ledgers = [yearOf(), yearOf({ ledger_id: 'year-24' })];
  const deviceSeen = (device_id: string, label: string, last_seen_at = '') => ({
    ...{ device_id, label, last_seen_at },
    ...{ revoked: false, created_at: '' },
  });
  // The lease and the time the office was last seen vary separately, since the text depends on
  // both. This device is neither end of the move but a third one looking on.
  const status = (final_backups: Record<string, string>, lease_expires_at: string, seen = GONE) => {
    const devices = [deviceSeen('till', 'Till'), deviceSeen('office', 'Office', seen)];
    const handoff = moveTo('till', { final_backups });
    const authority = authorityOf({ ...OFFICE, status: 'frozen', lease_expires_at, handoff });
    return moveStatusText(storeOf({ authority, ledgers, devices }), HERE, NOW);
  };
  const lead = 'Moving the main device to Till. ';
  const waiting = `${lead}Waiting for Office's final backups: 1 of 2 years in.`;
  expect(status({ 'year-25': 'b' }, LATER)).toBe(waiting);
  // It is sending a large one.
  expect(status({ 'year-25': 'b' }, GONE, new Date(NOW - 70_000).toISOString())).toBe(waiting);
  // Now the lease is over and the office has been silent for five minutes. Either a running lease
  // or a sign of life 70 seconds ago kept this warning away above.
  expect(status({ 'year-25': 'b' }, GONE)).toBe(
    `${waiting} Office does not answer. If it cannot come back, “Cancel the move” leads to the take-over.`,
  );
  const both = { 'year-25': 'b', 'year-24': 'c' };
  // Complete backups do not end the wait while the old main device still holds its lease.
  expect(status(both, LATER)).toBe(`${lead}Final backups are in; Office's access ends in 45 s.`);
  expect(status(both, GONE)).toBe(`${lead}Final backups are in.`);
});

test('the main device was last seen a minute before its lease ended', () => {
  const seen = (lease_expires_at: string) =>
    keeperStatusText(authorityOf({ ...OFFICE, lease_expires_at }), HERE, NOW);
  expect(seen(LATER)).toBe('Office · online');
  // The lease ended five minutes ago, and the minute before its end makes six.
  expect(seen(GONE)).toBe('Office · seen 6 min ago');
  expect(seen('')).toBe('Office');
});

// The lower-case "annapurna" must come before "Venkat Stores", which a plain comparison of
// character codes would reverse. Its years go in oldest first to prove the sorting.
test('the picker lists companies by name and their years newest first', () => {
  const stores = [
    storeOf({ store_id: 'b', trade_name: 'Venkat Stores', ledgers: [] }),
    storeOf({
      store_id: 'a',
      trade_name: 'annapurna',
      authority: authorityOf(OFFICE),
      ledgers: [yearOf({ ledger_id: 'old', fy_start: '2024-04-01', fy_end: '2025-03-31' }), yearOf()],
    }),
  ];
  // From inputOf only the device, the clock and the flags are used here; store and ledger are
  // replaced for each year.
  const rows = storeRows(
    stores,
    (store, id) => ({
      ...inputOf({}),
      store,
      ledger: store.ledgers.find(year => year.ledger_id === id) ?? null,
    }),
    '2025-06-01',
    { storeId: 'a', ledgerId: 'old' },
  );
  expect(rows.map(row => [row.name, row.here, row.keeper])).toEqual([
    ['annapurna', true, 'Main device: Office · online'],
    ['Venkat Stores', false, 'No device keeps these books yet.'],
  ]);
  // On 1 June 2025 the year 2025-26 is current, while `here` marks the one that is open. Neither
  // is blocked, since Office is online.
  expect(rows[0]?.years.map(({ label, current, here, blocked }) => [label, current, here, blocked])).toEqual([
    ['2025-26', true, false, false],
    ['2024-25', false, true, false],
  ]);
});
