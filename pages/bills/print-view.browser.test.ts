import { quickBillPrintParams } from '@zarvo/native-contract/books/quick-bill/quick-bill';
import type { PrintRequest } from '@zarvo/native-contract/bridge';
import { afterEach, expect, test, vi } from 'vitest';
import { printViewUrl, voucherPrintViewUrl } from '~/runtime/bills/print-addresses';
import { setActiveSession } from '~/runtime/session/active-session';
import { billPrintParams } from './print-choices';
import { printedFacts, printView } from './print-view';

const ADDRESS = 'http://127.0.0.1:4100/api/zarvo/invoice/print-view/a';

afterEach(() => {
  localStorage.clear();
  setActiveSession(null);
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

function host(printers: boolean) {
  const print = vi.fn(async (_: PrintRequest) => undefined);
  vi.stubGlobal('zarvo', { print, ...(printers && { printers: async () => [] }) });
  return print;
}

test.each([
  ['the default printer', '', true, 'printer', false, { printer: '' }],
  ['the kept printer', '{"ask":false,"name":"HP"}', true, 'printer', false, { printer: 'HP' }],
  ['an unreadable choice', '{', true, 'printer', false, { printer: '' }],
  ['a choice to be asked', '{"ask":true,"name":"HP"}', true, 'printer', false, {}],
  ['another printer', '{"ask":false,"name":"HP"}', true, 'printer', true, {}],
  ['a file', '{"ask":false,"name":"HP"}', true, 'pdf', false, {}],
  ['a phone', '{"ask":false,"name":"HP"}', false, 'printer', false, {}],
] as const)('a print goes to %s', async (_, kept, printers, output, ask, given) => {
  localStorage.setItem('zarvo-printer', kept);
  const print = host(printers);
  await printView(ADDRESS, output, { ask });
  expect(print).toHaveBeenCalledExactlyOnceWith({ url: ADDRESS, output, ...given });
});

test('a failure of the host reaches the caller as it is', async () => {
  host(true).mockRejectedValue(new Error('This computer has no printer named HP.'));
  await expect(printView(ADDRESS)).rejects.toThrow('This computer has no printer named HP.');
});

test('a plain browser opens the page, which can’t reach this one, and prints it once it is there', async () => {
  const frame = document.createElement('iframe');
  document.body.append(frame);
  const page = frame.contentWindow ?? window;
  const print = vi.spyOn(page, 'print').mockReturnValue();
  const open = vi.spyOn(window, 'open').mockReturnValue(page);
  await printView(ADDRESS);
  expect(open).toHaveBeenCalledExactlyOnceWith(ADDRESS, '_blank');
  expect(page.opener).toBeNull();
  expect(print).not.toHaveBeenCalled();
  page.dispatchEvent(new Event('load'));
  expect(print).toHaveBeenCalledTimes(1);
  frame.remove();
});

test('without a host the main device’s page is fetched with the session’s headers', async () => {
  const headers = { Authorization: 'Bearer t' };
  setActiveSession({ mode: 'connected_primary', headers, apiBaseUrl: '', storeId: 's', ledgerId: 'y' });
  const fetched = vi.fn(async () => new Response('<p>Bill</p>'));
  vi.stubGlobal('fetch', fetched);
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  await expect(printView(ADDRESS)).rejects.toThrow('Allow a print window for Zarvo, then try again.');
  expect(fetched).not.toHaveBeenCalled();

  const frame = document.createElement('iframe');
  document.body.append(frame);
  const page = frame.contentWindow ?? window;
  const close = vi.spyOn(page, 'close');
  open.mockReturnValue(page);
  fetched.mockResolvedValueOnce(new Response('', { status: 404 }));
  await expect(printView(ADDRESS)).rejects.toThrow('Unable to load the print view (404).');
  expect(close).toHaveBeenCalledTimes(1);

  await printView(ADDRESS);
  expect(fetched).toHaveBeenLastCalledWith(ADDRESS, { headers });
  await expect.poll(() => frame.contentDocument?.body.textContent).toBe('Bill');
  frame.remove();
});

test.each([
  ['', 'a4', { number_of_copies: 2 }],
  ['not JSON', 'a5', { paper: 'a5', number_of_copies: 2 }],
  ['{"layout":"full","copies":3}', 'a5', { page_size: 'full', number_of_copies: 3 }],
  ['{"layout":"half","copies":5}', 'a5', { page_size: 'half', paper: 'a5', number_of_copies: 2 }],
])('the kept choice "%s" on %s', (choice, paper, params) => {
  localStorage.setItem('zarvo-bill-print', choice);
  localStorage.setItem('zarvo-half-page-paper', paper);
  expect(billPrintParams()).toEqual(params);
});

test('addresses tell what is printed', () => {
  expect(printedFacts(voucherPrintViewUrl(['A', 'B'], { paper: 'a5' }))).toEqual({
    what: 'voucher',
    documents: 2,
    page_size: 'usual',
    paper: 'a5',
    copies: 1,
  });
  const bills = printViewUrl(['A', 'B', 'C'], quickBillPrintParams('half-a5'));
  expect(printedFacts(bills)).toMatchObject({ what: 'bill', documents: 3, page_size: 'half', paper: 'a5' });
});
