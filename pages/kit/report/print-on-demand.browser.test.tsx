import { QueryClientProvider } from '@tanstack/react-query';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { queryClient } from '~/runtime/books/query-cache';
import { registerListState } from '../keyboard/list-states';
import { usePrintOnDemand } from './print-on-demand';

function Report({ reports }: { reports: () => [] }) {
  const { print, exportReport } = usePrintOnDemand(reports);
  return (
    <>
      <button type="button" onClick={print}>
        Print
      </button>
      <button type="button" onClick={exportReport}>
        Export
      </button>
    </>
  );
}

test('the buttons wait for the list, and end with the screen', async () => {
  const reports = vi.fn<() => []>(() => []);
  const list = {};
  registerListState(list, { rows: 0, loading: true });
  const screen = await render(
    <QueryClientProvider client={queryClient}>
      <Report reports={reports} />
    </QueryClientProvider>,
  );
  await screen.getByText('Print').click();
  await screen.getByText('Export').click();
  expect(reports).not.toHaveBeenCalled();
  registerListState(list, { rows: 3, loading: false });
  await expect.poll(() => reports).toHaveBeenCalledTimes(2);

  registerListState(list, { rows: 3, loading: true });
  await screen.getByText('Print').click();
  await screen.unmount();
  registerListState(list, null);
  await new Promise(resolve => setTimeout(resolve));
  expect(reports).toHaveBeenCalledTimes(2);
});
