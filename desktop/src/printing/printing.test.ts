/*
 * Runs `Printing` against a small HTTP server in place of the engine and mocks in place of the
 * platform and the window. The server hands out one bill, so a text that reaches a mock shows that
 * the page was really loaded. The tests cover the choice between silent printing and the dialog,
 * the questions to the system about printers, the refusals with their sentences, and the names of
 * PDFs.
 */
import { createServer } from 'node:http';
import { tmpdir } from 'node:os';
import type { PrinterInfo } from '@zarvo/native-contract/bridge';
import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { pdfName } from './print-names';
import { Printing } from './printing';

const PRINT_VIEW = '/api/zarvo/invoice/print-view/';
const SECRET = { 'X-Zarvo-Runtime-Secret': 'secret' };
const SHEET = { paper: 'A5', orientation: 'portrait' } as const;

/** Has the bill "1" for whoever knows the secret. */
const engine = createServer(({ url, headers }, response) => {
  // Whatever else is asked for is redirected to the good bill. A loader that followed the redirect
  // with its secret would get "Bill", and the tests with bill 2 would fail.
  const isKnown = url === `${PRINT_VIEW}1` && headers['x-zarvo-runtime-secret'] === 'secret';
  response.writeHead(isKnown ? 200 : 302, { location: `${PRINT_VIEW}1` }).end('Bill');
});
let session: LedgerSession;

beforeAll(async () => {
  // Port 0 lets the system choose a free one, so the address can be read only after listening has
  // begun.
  await new Promise<void>(resolve => engine.listen(0, '127.0.0.1', resolve));
  const address = engine.address();
  const apiBaseUrl = `http://127.0.0.1:${typeof address === 'object' && address?.port}`;
  session = { apiBaseUrl, headers: SECRET, mode: 'managed_primary', storeId: 's', ledgerId: 'y' };
});
afterAll(() => void engine.close());

const print = vi.fn(async () => undefined);
const printWithDialog = vi.fn(async () => undefined);
const close = vi.fn(async () => undefined);
const printers = vi.fn(async () => [
  { name: 'b', label: 'Counter' },
  { name: 'a', label: 'Office' },
]);
/**
 * Short, because one test lets the question about printers hang until this time is over.
 */
const PATIENCE_MS = 50;
let printing: Printing;

beforeEach(() => {
  // Forgets the calls but keeps the default answers. The new `Printing` below matters as much: it
  // begins without known printers, so no test depends on the one before.
  vi.clearAllMocks();
  const openPrintView = async () => ({
    ready: async () => SHEET,
    pdf: async () => Buffer.from(''),
    print,
    close,
  });
  printing = new Printing(
    { temp: tmpdir(), printers, openPrintView },
    { printWithDialog, saveFile: async () => null },
    PATIENCE_MS,
  );
});

test('a named printer prints at once, none asks', async () => {
  const url = `${session.apiBaseUrl}${PRINT_VIEW}1`;
  await printing.print(session, { url, output: 'printer', printer: 'a' });
  await printing.print(session, { url, output: 'printer', printer: '' });
  // The empty name is passed on as it is and still prints without a dialog.
  expect(print.mock.calls).toEqual([
    [SHEET, 'a'],
    [SHEET, ''],
  ]);
  expect(close).toHaveBeenCalledTimes(2);
  await printing.print(session, { url, output: 'printer' });
  expect(printWithDialog).toHaveBeenCalledWith('Bill', 'invoice');
});

test('the system is asked for its printers only where the one wanted is not known', async () => {
  const request = { url: `${session.apiBaseUrl}${PRINT_VIEW}1`, output: 'printer' };
  await printing.print(session, { ...request, printer: 'a' });
  await printing.print(session, { ...request, printer: 'b' });
  // The first print learns both printers, so "b" is found without a second question. "new" isn't
  // in that list, which makes the system be asked again.
  expect(printers).toHaveBeenCalledOnce();
  printers.mockResolvedValueOnce([{ name: 'new', label: 'New' }]);
  await printing.print(session, { ...request, printer: 'new' });
  expect(print).toHaveBeenCalledTimes(3);
});

test('a system that does not say which printers it has stops no print', async () => {
  const request = { url: `${session.apiBaseUrl}${PRINT_VIEW}1`, output: 'printer', printer: 'a' };
  // A failed question leaves nothing known, so the next print has to ask again, this time without
  // getting an answer.
  printers.mockRejectedValueOnce(new Error('No answer'));
  await printing.print(session, request);
  let answer = (_: PrinterInfo[]): void => undefined;
  printers.mockReturnValueOnce(
    new Promise(resolve => {
      answer = resolve;
    }),
  );
  await printing.print(session, request);
  expect(print).toHaveBeenCalledTimes(2);

  // Joins the question that is still open instead of asking anew; a new one would bring the
  // default two printers.
  const shown = printing.printers();
  answer([{ name: 'c', label: 'Counter' }]);
  expect(await shown).toEqual([{ name: 'c', label: 'Counter' }]);
});

// The first address has another port than the engine. The second begins rightly, but its dots
// resolve to `/api/zarvo/runtime/status`, outside the print pages.
test.each([
  [
    'http://127.0.0.1:1/api/zarvo/invoice/print-view/1',
    {},
    'Only this ledger’s invoice print pages can be opened',
  ],
  [`${PRINT_VIEW}../../runtime/status`, {}, 'Only this ledger’s invoice print pages can be opened'],
  [`${PRINT_VIEW}2`, {}, 'Unable to load the invoice for printing'],
  [`${PRINT_VIEW}1`, { output: 'fax' }, 'Unsupported print output'],
  [
    `${PRINT_VIEW}1`,
    { output: 'printer', printer: 'c' },
    'This computer has no printer named c. Choose its printer in Print Settings (8 W).',
  ],
])('%s %o is not printed', async (address, request, sentence) => {
  const url = address.startsWith('/') ? session.apiBaseUrl + address : address;
  await expect(printing.print(session, { url, output: 'pdf', ...request })).rejects.toThrow(sentence);
});

// Here the route stays plain text, so `../1` does begin with the right path and has to be refused
// for its dots.
test.each([
  [false, `${PRINT_VIEW}1`, '', 'its books are not open'],
  [true, `${PRINT_VIEW}../1`, '', 'only this ledger’s invoice print pages can be printed'],
  [true, `${PRINT_VIEW}1`, 'c', 'it has no printer named c; choose its printer in Quick Bill setup'],
  [true, `${PRINT_VIEW}2`, '', 'the bill could not be loaded for printing'],
])('another device learns why its bill was not printed: %#', async (running, route, printer, sentence) => {
  const known = running ? { baseUrl: session.apiBaseUrl, secret: 'secret' } : null;
  await expect(printing.printRelayed(known, route, printer)).rejects.toThrow(sentence);
});

test('another device learns that it is the main device that has no printer', async () => {
  // An empty list is an answer, unlike silence, so it does stop the print.
  printers.mockResolvedValueOnce([]);
  const printed = printing.printRelayed(
    { baseUrl: session.apiBaseUrl, secret: 'secret' },
    `${PRINT_VIEW}1`,
    '',
  );
  await expect(printed).rejects.toThrow('it has no printer yet');
});

// Colon and slash vanish without a gap, so "2026/27" becomes "202627". The Telugu title keeps its
// vowel signs, and a title of mere punctuation falls back to the default name.
test.each([
  ['Trial balance: 2026/27', 'Trial balance 202627.pdf'],
  ['ఖాతా పుస్తకం', 'ఖాతా పుస్తకం.pdf'],
  ['?!…', 'Zarvo report.pdf'],
])('the PDF of “%s” is proposed as “%s”', (title, name) => {
  expect(pdfName(title)).toBe(name);
});
