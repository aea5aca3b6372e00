/*
 * Drives the pages for saved bills in a real browser, mostly by keys, with prepared answers in
 * place of the books. openBills joins the answers of bills() to a mocked print function, and
 * printed() reads the last request that reached it; tests that need late or changing answers call
 * openApp themselves. A bill's number ties the data together: id() makes its id, rowsOf() its row
 * in the list, and saved() turns the id back into that number. The rows are shared between tests,
 * while deletions belong to one call of bills(). Each test ends with closeApp.
 */
import { sampleSavedInvoice, sampleSavedLine } from '@zarvo/bill-model/sample-bill';
import { listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import { listBillReturns } from '@zarvo/native-contract/books/bills/bill-lookups';
import { getAlteredInvoice, getInvoice, removeInvoice } from '@zarvo/native-contract/books/bills/bills';
import {
  readDocumentRegister,
  readRatedDocuments,
} from '@zarvo/native-contract/books/documents/document-register';
import type { PrintRequest } from '@zarvo/native-contract/bridge';
import { Refusal } from '@zarvo/service/refusal';
import { counted } from '@zarvo/values/format';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '~/app/page.css';
import { sampleAccount } from '~/masters/testing/sample-account';
import { refreshAnswers } from '~/runtime/books/query-cache';
import { type Answered, answered, lateAnswer } from '~/testing/answered';
import { listedIn } from '~/testing/columns-of';
import { closeApp, openApp } from '~/testing/open-app';
import { sampleRegisterRow } from './testing/register-row';

afterEach(closeApp);

/**
 * Eleven digits for each number, so 158 gives bill00000000158 and 1580 gives bill00000001580. With
 * one length for all, no id is part of another, which the tests that look for an id inside a print
 * address rely on.
 */
const id = (number: number) => `bill${String(number).padStart(11, '0')}`;
const rowsOf = (length: number) =>
  Array.from({ length }, (_, index) =>
    sampleRegisterRow({ id: id(index + 1), number: `A${index + 1}`, series_number: index + 1 }),
  );
/**
 * One more than the 200 bills that may be printed at a time, so marking them all goes just past
 * the limit.
 */
const rows = rowsOf(201);

/**
 * One return has a year and the other none, so the question before a deletion must name the year
 * for PSR-2 and leave it out for PSR-1.
 */
const RETURNS = ['PSR-1', 'PSR-2'].map(number => ({
  id: number,
  number,
  year: number === 'PSR-2' ? '2027-28' : '',
  party: 'Raju',
  amount: 118,
  goods: [],
}));

/** Books with the bills above, from which one can be deleted. */
function bills(listed = rows): Answered[] {
  // Made anew on each call, so a bill deleted in one test is there again in the next.
  const deleted = new Set<string>();
  // Worked out at each request rather than once: a list read again after a deletion comes back
  // without that bill.
  const left = () => listed.filter(row => !deleted.has(row.id));
  // Bill 999 counts as gone from the start, without a deletion, for the test of a bill that does
  // not exist.
  const isGone = (bill: string) => deleted.has(bill) || bill === id(999);
  const saved = (bill: string) => {
    // Cuts off the four letters of "bill" and reads the rest as a number: bill00000000158 becomes
    // 158, and the bill is then called A158, as in its row.
    const number = Number(bill.slice(4));
    return sampleSavedInvoice({
      id: bill,
      invoice_type: 'SIN',
      invoice_number: `A${number}`,
      series: 'A',
      series_number: number,
      items: [sampleSavedLine({ id: 'one' }), sampleSavedLine({ id: 'two' })],
    });
  };
  // The list and the single bill look at the same set of deleted ids, and removeInvoice adds to
  // it, so after a deletion the row is missing and the bill itself answers 404. An altered invoice
  // points to bill 7 as its invoice_id, whichever one was asked for.
  return [
    answered(readDocumentRegister, ({ query }) => listedIn(query, left())),
    answered(readRatedDocuments, ({ query }) => listedIn(query, left())),
    answered(getInvoice, ({ parameters }) =>
      isGone(parameters.id) ? new Refusal(404, 'Gone') : saved(parameters.id),
    ),
    answered(getAlteredInvoice, ({ parameters }) => ({ ...saved(parameters.id), invoice_id: id(7) })),
    answered(listBillReturns, { data: RETURNS }),
    answered(removeInvoice, ({ parameters }) => void deleted.add(parameters.id)),
  ];
}

interface BooksOptions {
  mode?: 'managed_primary' | 'managed_readonly';
  listed?: typeof rows;
}

/**
 * Without listed, bills() falls back to the 201 shared rows; without mode, the books can be
 * changed.
 */
async function openBills(address: string, { mode = 'managed_primary', listed }: BooksOptions = {}) {
  const app = await openApp(address, { answers: bills(listed), mode });
  const print = vi.fn(async (_: PrintRequest) => undefined);
  // Comes after openApp and spreads what window.zarvo holds by then, so that only print and
  // printers are replaced.
  vi.stubGlobal('zarvo', { ...window.zarvo, print, printers: async () => [] });
  const heading = (name: string) => app.screen.getByRole('heading', { name });
  // printed() is undefined until something has been printed, which is why the tests poll it
  // instead of reading it once.
  return { ...app, print, printed: () => print.mock.lastCall?.[0], heading };
}

test('a bill is found, printed, left and deleted by keys alone', async () => {
  const { screen, heading, printed, path, sent } = await openBills(
    '/transactions/invoices?invoice_types=SIN',
  );
  await expect.element(screen.getByLabelText('Find')).toHaveFocus();
  await expect.element(screen.getByText('201 bills', { exact: true })).toBeVisible();
  // The Enter after the number belongs to Find and narrows the list; the next one, pressed once a
  // single bill is left, opens it.
  await userEvent.keyboard('158{Enter}');
  await expect.element(screen.getByText('1 bill', { exact: true })).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await expect.element(heading('Sale A158')).toHaveFocus();
  await userEvent.keyboard('{F10}');
  await expect.poll(printed).toMatchObject({
    url: `http://127.0.0.1:4100/api/zarvo/invoice/print-view/${id(158)}?number_of_copies=2`,
    printer: '',
  });

  await userEvent.keyboard('{ArrowDown}');
  // Row 0 is the row of headings, so the first line of the bill is row 1. The bill has two lines,
  // and End therefore lands on row 2.
  await expect.element(screen.getByRole('row').nth(1)).toHaveFocus();
  await userEvent.keyboard('{End}');
  await expect.element(screen.getByRole('row').nth(2)).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  // %22 is a quotation mark: the search stands in the address as "158" in quotes. Together with
  // the bill's id it brings back the same list at the same place.
  expect(path()).toContain('q=%22158%22');
  expect(path()).toContain(`at=${id(158)}`);

  await userEvent.keyboard('{Enter}');
  await expect.element(heading('Sale A158')).toHaveFocus();
  await userEvent.keyboard('{Control>}{Delete}{/Control}');
  const question = screen.getByRole('dialog');
  await expect.element(question).toHaveTextContent('Delete sale A158 and its accounting');
  await expect
    .element(question)
    .toHaveTextContent(
      'Returns PSR-1 (Raju, ₹118.00) and PSR-2 of 2027-28 (Raju, ₹118.00) stay as they are.',
    );
  // The Tab is needed because the focus does not start on the button that deletes.
  await userEvent.keyboard('{Tab}{Enter}');
  // The message may be on the page more than once, and a locator that matches several elements
  // fails unless one of them is picked.
  await expect.element(screen.getByText('Sale A158 deleted').first()).toBeVisible();
  await expect.element(screen.getByLabelText('Find')).toHaveValue('158');
  // Compares the whole list of requests, so a second deletion or one of another bill would fail
  // here too.
  expect(sent(removeInvoice).map(({ parameters }) => parameters.id)).toEqual([id(158)]);
});

// The keys are sent in one go, without waiting for the list to narrow, so F10 has to act on what
// was just typed and not on the row that was current before. The long list makes a late filter
// more likely to show.
test.each([201, 30_000])('F10 right after a number in Find prints that one of %s bills', async count => {
  const { screen, printed } = await openBills('/transactions/invoices?invoice_types=SIN', {
    listed: rowsOf(count),
  });
  await expect.element(screen.getByText(counted(count, 'bill'), { exact: true })).toBeVisible();
  await userEvent.keyboard('A158{F10}');
  await expect.poll(printed).toMatchObject({ url: expect.stringContaining(id(158)) });
});

test('the list from which a bill was deleted goes on at its place', async () => {
  const { screen, heading } = await openBills(`/transactions/invoices?invoice_types=SIN&at=${id(195)}`);
  // The focus stays on the grid, which names its current row by aria-activedescendant, so that row
  // is looked up by its id. Without a grid or a current row this gives undefined, and the poll
  // tries again.
  const current = () => {
    const grid = screen.getByRole('grid').query();
    return document.getElementById(grid?.getAttribute('aria-activedescendant') ?? '')?.textContent;
  };
  await expect.poll(current).toContain('A195');
  await userEvent.keyboard('{Enter}');
  await expect.element(heading('Sale A195')).toHaveFocus();
  await userEvent.keyboard('{Control>}{Delete}{/Control}{Tab}{Enter}');
  await expect.element(screen.getByText('200 bills', { exact: true })).toBeVisible();
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  // Either neighbour of the deleted A195 will do, as which one moves up depends on the direction
  // in which the list is sorted.
  await expect.poll(current).toMatch(/A19[46]/);
});

test('the lines of a bill with batches need no scrolling in a window of its first size', async () => {
  await page.viewport(1280, 800);
  // These ids match the accounts made below from their place in the list: a1 is the sales account,
  // a2 the CGST one and a3 the SGST one.
  const accounts = { account: 'a1', cgst_account: 'a2', sgst_account: 'a3' };
  const dates = { batch_number: 'E7460', manufactured: '2026-01-31', expiry: '2027-12-31' };
  const item = { sku: 'CHA22', name: 'Chakra Imidacloprid 17.8% Sl 250ml', hsn: '38089199' };
  // The net amount is the taxable one with 18% tax: 43,904 + 7,902.72 = 51,806.72. The cell is
  // found by that figure further down.
  const sums = { price: 5488, gross_amount: 43_904, taxable_amount: 43_904, net_amount: 51_806.72 };
  const line = sampleSavedLine({ id: 'one', ...item, ...sums, ...accounts, ...dates });
  const names = ['Pesticide Sales 18%', 'Output CGST', 'Output SGST'].map((display_name, place) =>
    sampleAccount({ id: `a${place + 1}`, display_name }),
  );
  const { screen } = await openApp(`/transactions/invoices/${id(7)}`, {
    answers: [
      answered(listAccounts, names),
      answered(getInvoice, sampleSavedInvoice({ id: id(7), party_has_gstin: true, items: [line] })),
    ],
  });
  const table = screen.getByRole('table', { name: 'Bill lines' });
  // Waits for the names of the accounts, since measuring before they stand in the table would miss
  // the room they take.
  await expect.element(table).toHaveTextContent('SGST Output SGST');
  const box = table.element().parentElement;
  // Content wider than its box makes scrollWidth larger than clientWidth; equal or less means that
  // nothing is cut off.
  expect(box?.scrollWidth).toBeLessThanOrEqual(box?.clientWidth ?? 0);
  // Nobody reads that text on every line: it stands in one, and makes none of them higher.
  expect(table.element().querySelector('tbody tr')?.clientHeight).toBeLessThan(30);

  // In a narrower one the amount stays beside the item, wherever the table is scrolled to.
  await page.viewport(820, 800);
  const amount = screen.getByRole('cell', { name: '51,806.72' });
  // The browser stops at the end of what can be scrolled, so 10,000 simply means all the way to
  // the right.
  for (const left of [0, 10_000]) {
    box?.scrollTo({ left });
    await expect.poll(() => isOnTop(amount.element())).toBe(true);
  }
  // The size of the window outlives this test, so the later ones get the usual one back.
  await page.viewport(1280, 800);
});

/**
 * Asks the browser what is in front at two points of the cell, 3 pixels inside its left and right
 * edges and at half its height. A cell from 700 to 780 is tried at 703 and 777. It fails if
 * another element covers either point, if the point lies outside the window, or if an element
 * inside the cell is hit instead of the cell.
 */
function isOnTop(cell: Element): boolean {
  const { left, right, top, bottom } = cell.getBoundingClientRect();
  const middle = (top + bottom) / 2;
  return [left + 3, right - 3].every(place => document.elementFromPoint(place, middle) === cell);
}

test('a bill opens for an edit by keys that are pressed before it has come', async () => {
  const { screen } = await openBills('/transactions/invoices?q=158');
  await expect.element(screen.getByText('1 bill', { exact: true })).toBeVisible();
  await userEvent.click(screen.getByRole('grid'));
  // All three keys go out together, without a wait for the bill: F4 and ↑ must be kept until there
  // is something to edit.
  await userEvent.keyboard('{Enter}{F4}{ArrowUp}');
  await expect.element(screen.getByRole('heading', { name: 'Edit sale A158' })).toBeVisible();
  // It begins on the row that waits to be filled: from there ↑ leads to its lines, and Ctrl+↑ to its head.
  await expect.element(screen.getByLabelText('Item, line 2', { exact: true })).toHaveFocus();
  await userEvent.keyboard('{Control>}{ArrowUp}{/Control}');
  await expect.element(screen.getByLabelText('Date', { exact: true })).toHaveFocus();
});

test('a bill that somebody else has changed opens as it is now', async () => {
  const changed = sampleSavedInvoice({ id: id(158), invoice_number: 'A158', transport: 'VRL Logistics' });
  const late = lateAnswer<typeof changed>();
  let isChanged = false;
  const before = sampleSavedInvoice({ id: id(158), invoice_number: 'A158' });
  // This answer for getInvoice has to come before those of bills(), which answer the same request
  // with an unchanged bill.
  const { screen } = await openApp('/transactions/invoices?q=158', {
    answers: [answered(getInvoice, () => (isChanged ? late.promise : before)), ...bills()],
  });
  const heading = (name: string) => screen.getByRole('heading', { name, exact: true });
  await expect.element(screen.getByText('1 bill', { exact: true })).toBeVisible();
  await userEvent.keyboard('{Enter}{Enter}');
  await expect.element(heading('Sale A158')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByRole('grid')).toHaveFocus();

  // The switch must come before refreshAnswers, or a bill asked for again at once would still be
  // the old one.
  isChanged = true;
  refreshAnswers();
  await userEvent.keyboard('{F4}');
  // The old copy was already read, so seeing the loading state proves that it is not offered for
  // the edit. The new one is let through only after that.
  await expect.element(screen.getByRole('status', { name: 'Loading bill' })).toBeVisible();
  late.resolve(changed);
  await expect.element(heading('Edit sale A158')).toBeVisible();
  await expect.element(screen.getByLabelText('Transport', { exact: true })).toHaveValue('VRL Logistics');
});

test('the newest bills stand there before those of the year have come', async () => {
  const year = lateAnswer();
  // Takes the place of the last row, so there are still 201 bills, but this one is from September
  // while the others are from April.
  const newest = sampleRegisterRow({ id: id(201), number: 'A201', date: '2026-09-25' });
  const address = '/transactions/invoices?start_date=2026-04-01&end_date=2026-09-30';
  const { screen } = await openApp(address, {
    answers: [
      answered(readDocumentRegister, async ({ query }) => {
        // The list first asks for the last seven days of the period, 24 to 30 September, and gets
        // them at once. Any other start waits until the test lets the year through.
        if (query.start_date !== '2026-09-24') await year.promise;
        return listedIn(query, [...rows.slice(0, -1), newest]);
      }),
    ],
  });
  await expect.element(screen.getByRole('row').filter({ hasText: 'A201' })).toBeVisible();
  await expect.element(screen.getByText('Loading the rest…')).toBeVisible();
  // A count and a sum over part of the bills would mislead, so neither may be there while the rest
  // is loading.
  await expect.element(screen.getByText(/bills · Net/)).not.toBeInTheDocument();
  year.resolve();
  await expect.element(screen.getByText(/^201 bills · Net/)).toBeVisible();
});

test('whole pages for dealers are printed by themselves where the others go on A5 sheets', async () => {
  // Set before the app opens, so that the choice of paper is there from the start.
  localStorage.setItem('zarvo-half-page-paper', 'a5');
  // Only the second bill has a GSTIN, which makes its party the dealer with a page of its own.
  const listed = rows
    .slice(0, 3)
    .map((row, place) => ({ ...row, gstin: place === 1 ? '37ABCDE1234F1Z5' : '' }));
  const { screen, print } = await openBills(`/transactions/invoices?at=${listed[0]?.id}`, { listed });
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  await expect.element(screen.getByText('3 bills', { exact: true })).toBeVisible();
  await userEvent.keyboard('{F8}{F10}');
  await expect.poll(() => print.mock.calls.length).toBe(2);
  // One row for each print and one column for each bill: A1 and A3 go together in the first print,
  // A2 alone in the second.
  const printed = print.mock.calls.map(([{ url }]) => listed.map(({ id: bill }) => url.includes(bill)));
  expect(printed).toEqual([
    [true, false, true],
    [false, true, false],
  ]);
});

test('marked bills print as one, up to the limit', async () => {
  const { screen, print, printed, path } = await openBills(
    `/transactions/invoices?at=${id(201)}&page_size=half`,
  );
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  await expect.element(screen.getByText('201 bills', { exact: true })).toBeVisible();
  await userEvent.keyboard('{F8}');
  await expect.element(screen.getByText('201 marked — F10 prints these bills')).toBeVisible();
  await userEvent.keyboard('{F10}');
  await expect
    .element(screen.getByText('Print at most 200 bills at a time; mark fewer.').first())
    .toBeVisible();
  // Means something only after the refusal is on the screen, as before that the print might just
  // not have happened yet.
  expect(print).not.toHaveBeenCalled();
  // Takes the mark off one bill, which leaves exactly the 200 that are allowed.
  await userEvent.keyboard('{F2}');
  await expect.element(screen.getByText('200 marked — F10 prints these bills')).toBeVisible();
  await userEvent.keyboard('{F10}');
  await expect.poll(printed).toBeDefined();
  const { pathname, search } = new URL(printed()?.url ?? '');
  // Split at its slashes, the path begins with five parts that are no bills: an empty one, api,
  // zarvo, invoice and print-view. With 200 ids that makes 205 parts.
  expect([pathname.split('/').length - 5, search]).toEqual([200, '?page_size=half']);

  await userEvent.selectOptions(screen.getByLabelText('Show'), 'Sales');
  // Another choice of bills drops the marks, which the address keeps under sel.
  await expect.poll(path).not.toContain('sel=');
});

test('an earlier version can only be read', async () => {
  const { screen, heading, print } = await openBills(`/transactions/altered-invoices/${id(3)}`);
  await expect.element(heading('Changed Sale A3')).toHaveFocus();
  await userEvent.keyboard('{F10}{F4}{F9}');
  // Waiting for the link gives the keys before it time to have had an effect, if they had any.
  await expect.element(screen.getByRole('link', { name: 'Current bill' })).toBeVisible();
  expect(print).not.toHaveBeenCalled();
  // elements() reads the page once and does not retry, so it has to come after the waits above.
  const buttons = screen.getByRole('banner').getByRole('button').elements();
  expect(buttons.filter(button => /Edit|Delete|Print/.test(button.textContent ?? ''))).toEqual([]);
});

test('books that are only read print their bills and change none', async () => {
  const { screen } = await openBills(`/transactions/invoices/${id(3)}`, { mode: 'managed_readonly' });
  // Checked first, because the two buttons below would also be missing from a page that has not
  // loaded yet.
  await expect.element(screen.getByRole('button', { name: 'Print', exact: true })).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Edit bill' })).not.toBeInTheDocument();
  await expect.element(screen.getByRole('button', { name: 'Delete' })).not.toBeInTheDocument();
});

test('the print menu keeps what it is told and prints elsewhere', async () => {
  const { screen, heading, printed } = await openBills(`/transactions/invoices/${id(3)}`);
  await expect.element(heading('Sale A3')).toHaveFocus();
  await userEvent.keyboard('{Shift>}{F10}{/Shift}');
  await expect.element(screen.getByText('Prints on the default printer')).toBeVisible();
  // The menu stays open while its choices are made, so the clicks follow each other without
  // opening it again; printing closes it.
  await userEvent.click(screen.getByRole('menuitemradio', { name: 'A5 sheet' }));
  await userEvent.click(screen.getByRole('menuitemradio', { name: 'Half page', exact: true }));
  await userEvent.click(screen.getByRole('menuitemradio', { name: '1 copy (Original)' }));
  await userEvent.click(screen.getByRole('menuitem', { name: 'Print on another printer…' }));
  await expect.poll(printed).toEqual({
    url: `http://127.0.0.1:4100/api/zarvo/invoice/print-view/${id(3)}?page_size=half&paper=a5&number_of_copies=1`,
    output: 'printer',
  });
  await expect.element(screen.getByRole('menu')).not.toBeInTheDocument();
  await userEvent.keyboard('{Shift>}{F10}{/Shift}');
  await userEvent.click(screen.getByRole('menuitemradio', { name: 'Full page', exact: true }));
  // The A5 sheet goes with the half page, so it can't be chosen once the full page is.
  await expect.element(screen.getByRole('menuitemradio', { name: 'A5 sheet' })).toBeDisabled();
});

test('a bill that is gone says so', async () => {
  const { screen } = await openBills(`/transactions/invoices/${id(999)}`);
  await expect.element(screen.getByText('This bill does not exist.')).toBeVisible();
});
