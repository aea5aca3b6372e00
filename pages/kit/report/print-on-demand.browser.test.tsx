/*
 * Drives usePrintOnDemand in a browser through a bare screen with a Print and an Export button.
 * One test moves a registered list between loading and loaded, and counts how often the hook asks
 * for its reports. The other saves a report under a backup session and reads the HTML that arrives
 * at the stubbed host bridge.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import type { HostBridge } from '@zarvo/native-contract/bridge';
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { queryClient } from '~/runtime/books/query-cache';
import { saveReport } from '~/runtime/host/print-report';
import { setActiveSession } from '~/runtime/session/active-session';
import { registerListState } from '../keyboard/list-states';
import type { ReportPrintModel } from './print/print-model';
import { usePrintOnDemand } from './print-on-demand';

// Both are shared beyond a single test: a session left behind would put its backup time on the
// reports of the next one.
afterEach(() => {
  vi.unstubAllGlobals();
  setActiveSession(null);
});

function Report({ reports }: { reports: () => ReportPrintModel[] | Promise<ReportPrintModel[]> }) {
  const { print, exportReport, printout } = usePrintOnDemand(reports);
  return (
    <>
      <button type="button" onClick={print}>
        Print
      </button>
      <button type="button" onClick={exportReport}>
        Export
      </button>
      {printout}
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
  await screen.getByRole('button', { name: 'Print' }).click();
  await screen.getByRole('button', { name: 'Export' }).click();
  expect(reports).not.toHaveBeenCalled();
  registerListState(list, { rows: 3, loading: false });
  // Both clicks were held until the list had loaded, then asked once each.
  await expect.poll(() => reports).toHaveBeenCalledTimes(2);

  registerListState(list, { rows: 3, loading: true });
  await screen.getByRole('button', { name: 'Print' }).click();
  await screen.unmount();
  registerListState(list, null);
  // A timer turn gives a wait that outlived the screen the chance to call reports before the count
  // is read.
  await new Promise(resolve => setTimeout(resolve));
  expect(reports).toHaveBeenCalledTimes(2);
});

test('a file holds the same paper as a print, also where that has to be asked for first', async () => {
  // 04:00 UTC is 09:30 in India, five and a half hours later, as the expected HTML has it.
  setActiveSession({
    ...{ apiBaseUrl: '', headers: {}, storeId: 'store', ledgerId: 'year' },
    ...{ mode: 'managed_readonly', backupCapturedAt: '2026-04-01T04:00:00Z' },
  });
  const printDocument = vi.fn<HostBridge['printDocument']>(async () => undefined);
  vi.stubGlobal('zarvo', { printDocument });
  history.replaceState(null, '', '/reports/letters');
  const letter: ReportPrintModel<string> = {
    title: 'Letters',
    footer: 'Letters',
    columns: [{ key: 'text', title: 'Text', kind: 'text', fill: true, value: row => row }],
    rows: ['Only on paper'],
  };
  await render(
    <QueryClientProvider client={queryClient}>
      <Report reports={async () => [letter as ReportPrintModel]} />
    </QueryClientProvider>,
  );
  // Needs the rendered screen, as the hook registers its own paper in an effect. The promise of
  // reports is awaited on this path, whereas the beforeprint handler gives up on one.
  await saveReport();
  // It is older than the paper.
  const html = expect.stringMatching(/Books as at .*01-04-2026<\/span> 09:30.*Only on paper/s);
  expect(printDocument).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ output: 'pdf', html }));
});
