/*
 * Pins down the sentences and button labels of `booksStatus` for read-only copies, editing through
 * another device and the main device itself. Each row of the table pairs a session and a few
 * changes of authority with the whole text expected, so the joins between the pieces are tested
 * along with the words. `textOf` builds the input around a fixed time and device and flattens the
 * answer for comparison.
 */
import type { Authority } from '@zarvo/native-contract/authority';
import { expect, test } from 'vitest';
import { booksStatus } from './books-status';
import { authorityOf, LATER, NOW, storeOf, yearOf } from './testing/sample-stores';

/**
 * Another device as the main one, with a lease that ends after `NOW`, so it counts as online
 * unless a case changes that or passes `writable` as false.
 */
const OFFICE = { primary_device_id: 'office', primary_label: 'Office', lease_expires_at: LATER };
/**
 * `backup-2` is the latest backup of the sample year; cases that need an older copy override it
 * with `backup-1`.
 */
const COPY = { mode: 'managed_readonly', backupId: 'backup-2' } as const;

/**
 * `writable` matters to the connected and main device cases; the status of a copy doesn't depend
 * on it.
 */
function textOf(session: Parameters<typeof booksStatus>[0], authority: Partial<Authority>, writable = true) {
  const store = storeOf({ authority: authorityOf(authority) });
  // This device is `shop`. A case makes it the main device by setting `primary_device_id` to
  // `shop`, and a different id such as `office` makes it a guest.
  const input = {
    store,
    ledger: yearOf(),
    deviceId: 'shop',
    native: true,
    now: NOW,
    checking: false,
  };
  const status = booksStatus(session, input, writable);
  if (!status) return null;
  // `before` is absent from most answers and must not print as "undefined". For editing through
  // another device the pieces are "Editing through ", "Office" and ".".
  const { before = '', strong, text, ways } = status;
  // The sentence comes first and the labels follow in the order of the buttons. Tone and mode are
  // left out, so a change in them passes unnoticed here.
  return [before + strong + text, ...ways.map(({ label }) => label)];
}

// The calls of `textOf` run while the table is built, before any test starts, so an exception in
// one stops the whole file. Times are expected in Indian time: 03:00 UTC is shown as 08:30, five
// and a half hours later.
test.each([
  [
    'the latest copy',
    textOf(COPY, OFFICE),
    ['Read-only copy of the latest backup, taken 10-06-2025 09:05. Office is online.', 'Edit through Office'],
  ],
  [
    'a copy of unknown age',
    textOf({ ...COPY, backupId: 'backup-1' }, { ...OFFICE, lease_expires_at: '' }),
    [
      'Older backup: the books as at an earlier restore point. Latest backup 10-06-2025 09:05. Office is offline; changes are made there.',
      'Show the latest backup',
    ],
  ],
  [
    'a copy that fell behind while it was read',
    textOf({ ...COPY, backupId: 'backup-1', backupCapturedAt: '2025-06-10T03:00:00.000Z' }, OFFICE),
    [
      'Read-only copy of the backup taken 10-06-2025 08:30. Latest backup 10-06-2025 09:05. Office is online.',
      'Show the latest backup',
      'Edit through Office',
    ],
  ],
  [
    'a copy on the main device itself',
    textOf(COPY, { ...OFFICE, primary_device_id: 'shop' }),
    ['Read-only copy of the latest backup, taken 10-06-2025 09:05. This device is online.'],
  ],
  ['another device at work', textOf({ mode: 'connected_primary' }, OFFICE), ['Editing through Office.']],
  [
    'another device that is gone',
    textOf({ mode: 'connected_primary' }, OFFICE, false),
    ['Editing paused: Office is offline. Changes are made on Office.', 'Open the read-only copy'],
  ],
  [
    'another device over a line that is cut',
    textOf({ mode: 'connected_primary', pausedBy: 'line' }, OFFICE, false),
    ['No internet on this computer. Editing goes on by itself when it is back.'],
  ],
  [
    'another device from which the books move, before the company is asked for again',
    textOf({ mode: 'connected_primary', pausedBy: 'move' }, OFFICE, false),
    ['Editing paused: the books are moving to another device.', 'Open the read-only copy'],
  ],
  [
    'another device while the service is silent',
    textOf({ mode: 'connected_primary', pausedBy: 'service' }, OFFICE, false),
    ["Editing paused: Zarvo's account service doesn't answer. Editing goes on by itself when it does."],
  ],
  [
    'a main device that was replaced, also without the network',
    textOf({ mode: 'managed_primary', replaced: true, offline: true }, OFFICE, false),
    [
      'Office is now the main device: nothing more can be saved here. Work saved on this device after its last backup is not in the books.',
      'Open the current books',
    ],
  ],
  [
    'a main device without the network',
    textOf({ mode: 'managed_primary', offline: true }, { primary_device_id: 'shop' }),
    [
      'No internet: work is saved on this device and backed up when the internet is back. Other devices cannot edit through it until then.',
    ],
  ],
  [
    'a form whose books start again',
    textOf({ mode: 'managed_primary', awaySince: 1 }, { ...OFFICE, primary_device_id: 'shop' }, false),
    ['Editing paused: the books are being opened again.'],
  ],
  ['the main device as usual', textOf({ mode: 'managed_primary' }, { primary_device_id: 'shop' }), null],
])('%s', (_, text, expected) => {
  expect(text).toEqual(expected);
});
