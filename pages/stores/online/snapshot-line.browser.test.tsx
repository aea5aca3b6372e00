/*
 * Renders SnapshotLine with a stubbed fetch. The first test lets the server's latest backup move
 * from the one shown to one five minutes newer and then ten hours newer; the second makes only the
 * sign-out request fail.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '~/runtime/books/query-cache';
import { RuntimeProvider } from '~/runtime/session/runtime-provider';
import { showInPage } from '../testing/scripted-shop';
import { SnapshotLine } from './snapshot-line';

afterEach(() => vi.unstubAllGlobals());

test('whoever comes back to the page reads that a newer backup is there, in red only once it is an old one', async () => {
  // The stub reads this variable at each request, so assigning it anew changes the next answer.
  let latest = ['morning', '2026-04-01T04:00:00.000Z'];
  vi.stubGlobal('fetch', async () =>
    Response.json({
      items: [{ ledger_id: 'y1', latest_backup_id: latest[0], latest_captured_at: latest[1] }],
    }),
  );
  const capturedAt = '2026-04-01T04:00:00.000Z';
  await render(
    <QueryClientProvider client={queryClient}>
      <RuntimeProvider
        overrides={{ mode: 'snapshot_readonly', ledgerId: 'y1', backupId: 'morning', capturedAt }}
      >
        <SnapshotLine />
      </RuntimeProvider>
    </QueryClientProvider>,
  );
  await expect.element(page.getByText('of the latest backup')).toBeVisible();
  // Five minutes behind brings the button but no red. The times read in India's zone: 04:05 UTC
  // plus 5:30 is 09:35.
  latest = ['minutes later', '2026-04-01T04:05:00.000Z'];
  // TanStack Query listens for this event on the window and refetches, so the test need not wait
  // for the 60-second interval.
  window.dispatchEvent(new Event('visibilitychange'));
  await expect
    .element(page.getByRole('status'))
    .toHaveTextContent(
      'Read-only copy of the backup taken 01-04-2026 09:30. Latest backup 01-04-2026 09:35. Changes are made in the Zarvo app.',
    );
  await expect.element(page.getByRole('button', { name: 'Show the latest backup' })).toBeVisible();
  latest = ['evening', '2026-04-01T14:00:00.000Z'];
  window.dispatchEvent(new Event('visibilitychange'));
  await expect.element(page.getByText('Older backup')).toBeVisible();
});

test('a sign-out that the server has not heard of is told', async () => {
  vi.stubGlobal('fetch', async (_: string, { method = 'GET' }: RequestInit = {}) => {
    // Browsers reject fetch with a TypeError when the network fails. The list of years is still
    // answered.
    if (method === 'DELETE') throw new TypeError('Failed to fetch');
    return Response.json({ items: [] });
  });
  const { screen } = await showInPage(<SnapshotLine />);
  await userEvent.click(screen.getByRole('button', { name: 'Sign out' }));
  const told = screen.getByText('You are still signed in. Unable to reach Zarvo Online.').first();
  await expect.element(told).toBeVisible();
});
