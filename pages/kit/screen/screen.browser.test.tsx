/*
 * Tries out parts of a screen in a real browser, where focus and key presses behave as they do for
 * a user. The first two tests follow the focus through the help of a header and through a message
 * that disappears under its own button. The last one counts how often a report is fetched as
 * changes are announced to a visible and a hidden page.
 */
import { QueryClientProvider, useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { announceDataChanged } from '~/runtime/books/data-changes';
import { queryClient } from '~/runtime/books/query-cache';
import { startPageKeys } from '../keyboard/page-keys';
import '../theme/tokens.css';
import { ErrorLine } from './error-line';
import { useLiveRefresh } from './live-refresh';
import { WorkbenchHeader } from './workbench-header';

test('help opens when Tab reaches it, lets the next one pass, and Escape closes it and keeps the place', async () => {
  const stop = startPageKeys();
  const screen = await render(
    <main id="main-content" tabIndex={-1}>
      <WorkbenchHeader title="Day book" help={<a href="#ledger">Ledger</a>}>
        <button type="button">Print</button>
      </WorkbenchHeader>
    </main>,
  );
  const trigger = screen.getByRole('button', { name: 'Help with Day book', exact: true });
  // A locator looks its element up at each use, so it can be made before the help is open.
  const help = screen.getByRole('dialog', { name: 'Help with Day book' });
  await userEvent.keyboard('{Tab}');
  await expect.element(help).toBeVisible();
  await expect.element(trigger).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(help).not.toBeInTheDocument();
  await expect.element(trigger).toHaveFocus();
  // With the help closed already, the second Escape leaves the trigger for the screen itself.
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByRole('main')).toHaveFocus();

  // The first Tab opens the help at its trigger. The second must go past it to Print and not into
  // the open help.
  await userEvent.keyboard('{Tab}{Tab}');
  await expect.element(screen.getByRole('button', { name: 'Print' })).toHaveFocus();
  // Going back opens the help again, and only the arrow key leads into it.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{ArrowDown}');
  await expect.element(screen.getByRole('link', { name: 'Ledger' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(trigger).toHaveFocus();

  await userEvent.click(trigger);
  await expect.element(help).toBeVisible();
  await userEvent.click(screen.getByRole('button', { name: 'Close Help with Day book' }));
  await expect.element(help).not.toBeInTheDocument();
  await expect.element(trigger).toHaveFocus();
  stop();
});

function Unread() {
  // Retry clears the error, which removes the message together with the focused button.
  const [error, setError] = useState<Error | null>(new Error('The engine is busy.'));
  return (
    <main id="main-content">
      <input aria-label="As on" data-autofocus="" />
      <ErrorLine error={error} onRetry={() => setError(null)} />
    </main>
  );
}

test('Retry goes with its message and leaves the focus where the screen begins', async () => {
  const screen = await render(<Unread />);
  screen.getByRole('button', { name: 'Retry' }).element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
  await expect.element(screen.getByLabelText('As on')).toHaveFocus();
});

const ask = vi.fn(async () => 'rows');

function Report() {
  useLiveRefresh();
  return useQuery({ queryKey: ['report'], queryFn: ask }).data;
}

test('a shown report asks again after a change, and a hidden page waits', async () => {
  // The live refresh takes no client from the provider, so the report must use the shared one that
  // it refreshes.
  const screen = await render(
    <QueryClientProvider client={queryClient}>
      <Report />
    </QueryClientProvider>,
  );
  await expect.element(screen.getByText('rows')).toBeVisible();
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  // Announced while hidden, this change must leave the count at the first fetch.
  announceDataChanged();
  expect(ask).toHaveBeenCalledTimes(1);
  visibility.mockRestore();
  // Restoring the spy fires no event, so a further change is announced. The count of 2 also shows
  // that the hidden one wasn't made up for.
  announceDataChanged();
  await expect.poll(() => ask).toHaveBeenCalledTimes(2);
});
