/*
 * Pins down the texts and choices around years, backups and progress at the values where they
 * change. All times are given explicitly, so the results depend neither on the clock nor on the
 * time zone of the computer.
 */
import { formatIstDateTime } from '@zarvo/values/indian-time';
import { expect, test } from 'vitest';
import { busyMessage, byteProgressText, donePercent } from './operation-text';
import { backupInfo, restorePoints } from './restore-points';
import { yearOf } from './testing/sample-stores';
import { seenAgo, todayIst, yearForDate } from './years';

const MINUTE = 60_000;

test('times are those of India, wherever the computer stands', () => {
  // India is 5 h 30 min ahead of UTC, so 18:31 is already 00:01 of the next day.
  expect(formatIstDateTime('2025-06-09T18:31:00Z')).toBe('10-06-2025 00:01');
  expect(formatIstDateTime('')).toBe('');
  // Exactly midnight in India, when the new financial year begins.
  expect(todayIst(Date.parse('2025-03-31T18:30:00Z'))).toBe('2025-04-01');
});

// Each span is rounded down, so a millisecond short of an hour is still 59 min. From 24 hours on
// the date is told, and a time that lies ahead of now counts as just now.
test.each([
  [59_999, 'seen just now'],
  [60 * MINUTE - 1, 'seen 59 min ago'],
  [24 * 60 * MINUTE - 1, 'seen 23 h ago'],
  [24 * 60 * MINUTE, 'seen 09-06-2025'],
  [-MINUTE, 'seen just now'],
])('%d ms ago is %s', (ago, text) => {
  const now = Date.parse('2025-06-10T04:30:00Z');
  expect(seenAgo(now - ago, now)).toBe(text);
});

test('a date finds its year, else the newest', () => {
  const years = [yearOf({ ledger_id: 'old', fy_start: '2023-04-01', fy_end: '2024-03-31' }), yearOf()];
  expect(yearForDate(years, '2024-03-31')?.ledger_id).toBe('old');
  // The old year ended the day before and the other begins in 2025, so no year holds this date and
  // the newest is taken.
  expect(yearForDate(years, '2024-04-01')?.ledger_id).toBe('year-25');
  expect(yearForDate([], '2024-04-01')).toBeNull();
});

test('progress is told in the unit of the whole', () => {
  // One byte short of a megabyte, the whole is still told in KB, and 512,000 / 1024 gives 500. One
  // byte more turns both numbers into MB.
  expect(byteProgressText(512_000, 1_048_575)).toBe('500 of 1024 KB');
  expect(byteProgressText(512_000, 1_048_576)).toBe('0.5 of 1.0 MB');
  const progress = {
    storeId: 's',
    ledgerId: 'y',
    phase: 'downloading',
    receivedBytes: 9,
    totalBytes: 8,
  } as const;
  // More bytes received than announced must not pass 100.
  expect(donePercent(progress)).toBe(100);
  // Even a whole of 8 bytes is told as 1 KB, so the text never says "of 0".
  expect(busyMessage('open-y', progress)).toBe('Downloading company data: 0 of 1 KB');
  expect(busyMessage('open-y', null)).toBe('Opening the financial year…');
});

test('a year is restored from verified backups alone, the newest first', () => {
  const backup = {
    id: 'a',
    ledger_id: 'y',
    verification_status: 'verified',
    root: '',
    sha256: '',
    source_size: 1_048_575,
    captured_at: '2025-06-09T04:30:00Z',
    kind: 'seed',
    source: 'migrator',
    pinned: false,
    retention: 'hourly',
    device: '',
    epoch: 0,
  } as const;
  // The pending backup drops out, and the newest comes first although it was given last.
  const rows = restorePoints([
    backup,
    { ...backup, id: 'b', verification_status: 'pending' },
    { ...backup, id: 'c', captured_at: '2025-06-10T04:30:00Z', kind: 'auto', pinned: true },
  ]);
  // The same 1,048,575 bytes read as 1.0 MB here, while the progress text above tells them in KB.
  expect(rows.map(({ id, kind, kept, size }) => [id, kind, kept, size])).toEqual([
    ['c', 'Automatic', 'Pinned', '1.0 MB'],
    ['a', 'Converted books', 'Hourly', '1.0 MB'],
  ]);
});

// The year's latest verified backup is "backup-2". Another id means an older copy whose time is
// unknown, and without an id nothing is claimed about its age.
test.each([
  [{ backupId: 'backup-2' }, { older: false, at: '2025-06-10T03:35:00Z' }],
  [{ backupId: 'backup-1' }, { older: true, at: '' }],
  [{}, { older: false, at: '' }],
])('a copy of %o knows how old it is', (session, info) => {
  expect(backupInfo(session, yearOf())).toMatchObject(info);
});
