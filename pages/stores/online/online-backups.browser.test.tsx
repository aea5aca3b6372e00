/*
 * Runs the backups screen in a browser page against a stubbed `fetch` and checks that a refetch of
 * the years brings in the new backup's row together with the changed facts. The stub reads
 * `latest` and `backups` anew at each call, so changing them midway plays the part of a new backup
 * on the server.
 */
import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import type { OnlineLedger } from '@zarvo/native-contract/online/online';
import { afterEach, expect, test, vi } from 'vitest';
import { showInPage } from '../testing/scripted-shop';
import { OnlineBackupsScreen } from './online-backups';

afterEach(() => vi.unstubAllGlobals());

test('the newest backup that the screen tells of stands in its list, too', async () => {
  let latest = { id: 'morning', captured_at: '2026-04-01T04:00:00.000Z' };
  const backups: Partial<BackupRecord>[] = [latest];
  const year = (): Partial<OnlineLedger> => ({
    ...{ ledger_id: 'y1', store_id: 's1', fy_start: '2026-04-01', fy_end: '2027-03-31' },
    ...{ latest_backup_id: latest.id, latest_captured_at: latest.captured_at },
  });
  vi.stubGlobal('fetch', async (url: string) =>
    Response.json({ items: url.includes('/backups') ? backups : [year()] }),
  );
  const { screen } = await showInPage(<OnlineBackupsScreen ledgerId="y1" shownId="morning" />);
  await expect.element(screen.getByRole('row', { name: '01-04-2026 09:30' })).toBeVisible();
  latest = { id: 'evening', captured_at: '2026-04-01T14:00:00.000Z' };
  backups.unshift(latest);
  // The query library listens for this event and refetches stale queries, as when a reader returns
  // to the tab.
  window.dispatchEvent(new Event('visibilitychange'));
  await expect.element(screen.getByText('(older backup)')).toBeVisible();
  await expect.element(screen.getByRole('row', { name: '01-04-2026 19:30' })).toBeVisible();
});
