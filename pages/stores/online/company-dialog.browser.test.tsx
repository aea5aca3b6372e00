/*
 * Drives the company dialog by keyboard in a real browser, with a stubbed `fetch`, to check which
 * year reaches `onBackups`.
 */
import type { OnlineLedger } from '@zarvo/native-contract/online/online';
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { showInPage } from '../testing/scripted-shop';
import { OnlineCompanyDialog } from './company-dialog';

// Restores the real `fetch`, so the stub cannot leak into another test.
afterEach(() => vi.unstubAllGlobals());

/**
 * `year(2024)` runs from 2024-04-01 to 2025-03-31 and has the id year-2024.
 */
const year = (start: number): OnlineLedger => ({
  ...{ ledger_id: `year-${start}`, store_id: 'lakshmi', store_name: 'Lakshmi', gstin: '' },
  ...{ fy_start: `${start}-04-01`, fy_end: `${start + 1}-03-31` },
  ...{ latest_backup_id: `backup-${start}`, latest_captured_at: `${start}-06-01T10:00:00.000Z` },
});

test('F4 on an earlier year leads to the backups of that year', async () => {
  vi.stubGlobal('fetch', async () => Response.json({ items: [year(2024), year(2025)] }));
  const onBackups = vi.fn();
  const { screen } = await showInPage(
    <OnlineCompanyDialog open onClose={() => undefined} openLedgerId="year-2025" onBackups={onBackups} />,
  );
  // The years arrive asynchronously, so the keys must wait for the row.
  await expect.element(screen.getByRole('row', { name: '2024-25' })).toBeVisible();
  // The open year is 2025, so the selection has to move before F4 for the callback to receive
  // year-2024.
  await userEvent.keyboard('{Enter}{End}{F4}');
  expect(onBackups).toHaveBeenCalledExactlyOnceWith('year-2024');
});
