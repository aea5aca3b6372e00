/*
 * Checks the rules by which years are grouped and chosen, addresses are built and read back, and
 * the texts about a backup are put together. The functions under test are called directly with
 * small records, without a page or a server. The tests for grouping and choosing share one list of
 * years.
 */
import type { OnlineLedger, SnapshotState } from '@zarvo/native-contract/online/online';
import { signInPath } from '@zarvo/native-contract/online/sign-in-path';
import { expect, test } from 'vitest';
import {
  backupAge,
  chooseOnlineLedger,
  groupOnlineLedgers,
  onlineCompaniesPath,
  onlineHomePath,
  pageAskedFor,
  snapshotAppPath,
  snapshotBannerParts,
  snapshotInnerPath,
  snapshotOpeningText,
} from './online-books';

/**
 * Builds a year from its starting number: 2025 gives 2025-04-01 to 2026-03-31. Without `captured`
 * both latest fields are empty, as for a year that has no backup.
 */
const year = (id: string, store: string, start: number, captured = ''): OnlineLedger => ({
  ledger_id: id,
  store_id: store,
  store_name: store.toUpperCase(),
  gstin: '',
  fy_start: `${start}-04-01`,
  fy_end: `${start + 1}-03-31`,
  latest_backup_id: captured && `backup of ${id}`,
  latest_captured_at: captured,
});

const YEARS = [
  year('b25', 'beta', 2025, '2026-01-02T00:00:00Z'),
  year('a24', 'alpha', 2024, '2025-03-31T00:00:00Z'),
  year('a26', 'alpha', 2026),
  year('a25', 'alpha', 2025, '2026-01-01T00:00:00Z'),
];

test('companies stand in the order of their names, their years newest first', () => {
  const companies = groupOnlineLedgers(YEARS).map(({ store_id, years, latest_captured_at }) => [
    store_id,
    years.map(({ ledger_id }) => ledger_id),
    latest_captured_at,
  ]);
  // The time for alpha is that of a25: the newer a26 has an empty time, which doesn't exceed the
  // empty start value.
  expect(companies).toEqual([
    ['alpha', ['a26', 'a25', 'a24'], '2026-01-01T00:00:00Z'],
    ['beta', ['b25'], '2026-01-02T00:00:00Z'],
  ]);
});

test.each([
  ['a24', 'beta', 'a24'],
  ['gone', 'beta', 'b25'],
  ['', 'gone', 'a25'],
])('asked for "%s" after reading "%s": %s', (wanted, remembered, chosen) => {
  // This day lies in the year that began in April 2025, so the fallback for alpha is a25 and not
  // the newer a26.
  const today = '2026-02-01';
  expect(chooseOnlineLedger(YEARS, { wanted, remembered, today })?.ledger_id).toBe(chosen);
});

test('addresses of a backup and of the list of companies', () => {
  expect(snapshotAppPath('b1', '//reports/x?y=1')).toBe('/app/b1/reports/x?y=1');
  expect(snapshotInnerPath({ pathname: '/app/b1/reports/x', search: '?y=1' }, 'b1')).toBe('reports/x?y=1');
  // "b12" begins with "b1", but the compared base ends in a slash, so the other backup's address
  // doesn't match.
  expect(snapshotInnerPath({ pathname: '/app/b12/reports', search: '' }, 'b1')).toBe('');
  expect([onlineHomePath(''), onlineHomePath('L', 'backups')]).toEqual(['/', '/?ledger=L&view=backups']);
  expect(onlineCompaniesPath('reports/x')).toBe('/?view=companies&next=reports%2Fx');
});

test('a backup is older only where its year has another latest one', () => {
  const ledger = { latest_backup_id: 'b2', latest_captured_at: '' };
  // The empty id differs from "b2" too, yet counts as no backup shown and so isn't older.
  expect(['b1', 'b2', ''].map(id => backupAge(id, ledger).older)).toEqual([true, false, false]);
  expect(backupAge('b1', undefined).older).toBe(false);
});

test('what is shown while a backup opens', () => {
  const state = (part: Partial<SnapshotState>) => ({
    state: 'downloading',
    done: 0,
    total: 0,
    error: '',
    ...part,
  });
  const text = (part: Partial<SnapshotState>) => snapshotOpeningText(state(part) as SnapshotState);
  expect([text({}), text({ done: 2 ** 20, total: 3 * 2 ** 20 }), text({ state: 'failed' })]).toEqual([
    'Downloading',
    'Downloading 1.0 of 3.0 MB',
    'The backup could not be opened.',
  ]);
  const info = { businessName: ' Asha Seeds ', gstin: '', fyStart: '2025-04-01', fyEnd: '2026-03-31' };
  const captured = { capturedAt: '2026-01-01T10:00:00Z', kind: 'auto', source: '' };
  // The name is trimmed, the empty GSTIN leaves no part behind, and 10:00 UTC reads as 15:30 in
  // India.
  expect(snapshotBannerParts({ ...info, ...captured })).toEqual([
    'Asha Seeds',
    'FY 2025-26',
    'Backup 01-01-2026 15:30 (Automatic)',
  ]);
});

test.each([
  ['/app/b1/reports/x?y=1&z=%262', 'https://books.example/app/b1/reports/x?y=1&z=%262'],
  ['https://books.example//elsewhere.example/', 'https://books.example//elsewhere.example/'],
  ['/', ''],
  ['https://elsewhere.example/app/b1/', ''],
  ['//elsewhere.example/app/b1/', ''],
  ['/\t/elsewhere.example/', ''],
  ['javascript:steal()', ''],
])('after a sign-in on the way to %j opens “%s”', (asked, opened) => {
  // The address is packed by `signInPath` and then read back, so `%262` in the first case shows
  // that an inner escape survives both steps.
  const { search } = new URL(signInPath(asked), 'https://books.example');
  // URL parsing drops tabs, so "/\t/elsewhere.example/" names another host; the origin is
  // therefore compared after parsing and not on the text.
  expect(pageAskedFor({ origin: 'https://books.example', search })).toBe(opened);
});
