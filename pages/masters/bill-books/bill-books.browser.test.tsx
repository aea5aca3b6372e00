/*
 * Drives the bill books settings in a real browser, mostly by keyboard, against recorded answers
 * instead of a service. Each test opens the app at one view, waits for the grid to be loaded,
 * types, and then checks both what is on the screen and which calls were sent. The shared answers
 * cover the plain case; a test that needs a refusal or changing data puts its own answer in front
 * of them.
 */
import { listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import { ADMIN_LOCK_REQUIRED } from '@zarvo/native-contract/books/admin-lock/admin-lock';
import {
  createBookSeries,
  createDocumentBook,
  type DocumentBooks,
  listDocumentBooks,
  removeDocumentBook,
  updateBookSeries,
  updateDocumentBook,
} from '@zarvo/native-contract/books/document-books/document-books';
import { listCategories } from '@zarvo/native-contract/books/items/items';
import { Refusal } from '@zarvo/service/refusal';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '~/app/page.css';
import { accessibilityFaults } from '~/testing/accessibility';
import { answered, recorded } from '~/testing/answered';
import { openApp } from '~/testing/open-app';
import { sampleAccount } from '../testing/sample-account';

const BOOK = {
  account: 'sales',
  account_name: 'Sales',
  cash_account: 'cash',
  cash_account_name: 'Cash',
  item_categories: ['seed'],
  trade_channel: '',
} as const;
/**
 * What a series has before any bill: nothing used, and 1 as the next number. Each series below
 * names either a book or a voucher book, and the other stays empty.
 */
const SERIES = { book: '', voucher_book: '', multi_key: '', last_number: 0, documents: 0, current_number: 1 };
/**
 * Seed sale has 120 documents and Seed purchase none, which decides what can be deleted. S- has
 * used 120, so its next number is 121.
 */
const BOOKS: DocumentBooks = {
  books: [
    { ...BOOK, id: 'b1', invoice_type: 'SIN', description: 'Seed sale', documents: 120, item_categories: [] },
    {
      ...BOOK,
      id: 'b2',
      invoice_type: 'PIN',
      description: 'Seed purchase',
      documents: 0,
      item_categories: [],
    },
  ],
  voucher_books: [{ id: 'v1', description: 'Receipts', voucher_types: ['CR', 'BR'] }],
  series: [
    { ...SERIES, id: 's1', book: 'b1', series: 'S-', last_number: 120, current_number: 121, documents: 120 },
    { ...SERIES, id: 's2', book: 'b2', series: 'P-' },
    { ...SERIES, id: 's3', voucher_book: 'v1', series: 'R-' },
  ],
};

/**
 * Tests put their own answers before these, so the order matters when two answer the same call.
 */
const answers = [
  answered(listDocumentBooks, { data: BOOKS }),
  answered(listAccounts, [
    sampleAccount({ id: 'sales', display_name: 'Sales', account_type: 'Sales' }),
    sampleAccount({ id: 'counter', display_name: 'Counter sales', account_type: 'Sales' }),
    sampleAccount({ id: 'cash', display_name: 'Cash', account_type: 'Cash' }),
  ]),
  recorded(
    'account_types',
    ['Sales', 'Cash'].map((name, place) => ({ id: name, name, display_order: place, statement: '' })),
  ),
  answered(listCategories, [{ id: 'seed', name: 'SEEDS' }]),
  answered(updateBookSeries, undefined),
  answered(createBookSeries, { data: 's9' }),
  answered(removeDocumentBook, undefined),
];

test('who types the next number of a saved book where new books begin is told its place', async () => {
  const { screen } = await openApp('/settings/bill-books', { answers });
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  // End goes to the last column, Bills, and ArrowLeft from there to Start no., which only a new
  // row can edit.
  await userEvent.keyboard('{End}{ArrowLeft}341');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('The next number of a saved book is changed under Show: Bill series.');
});

test('a next number comes after the last one used, and a view with changes isn’t left', async () => {
  const { screen, sent, path } = await openApp('/settings/bill-books?view=series', { answers });
  await expect.element(screen.getByText('2 series')).toBeVisible();
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  // 120 is the last number used, so it is refused; the smallest number that would do is 121.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}{ArrowRight}120{Enter}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('The next number of S- must be after 120, the last number used.');
  // The save below expects 150 and not 120150, so typing after the refusal must replace the
  // refused text.
  await userEvent.keyboard('150{Enter}');
  await userEvent.selectOptions(screen.getByLabelText('Show'), 'Voucher series');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('Save (F3) or discard the changes before switching.');
  // The address still names the old view: the switch was stopped, not made and then undone.
  expect(path()).toBe('/settings/bill-books?view=series');
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText('Saved.')).toBeVisible();
  expect(sent(updateBookSeries)).toMatchObject([
    { parameters: { id: 's1' }, body: { series: 'S-', current_number: 150, multi_key: '' } },
  ]);
  // Control with ArrowUp leaves the grid for the Show select, where v picks Voucher series. After
  // the save nothing holds the switch back.
  await userEvent.keyboard('{Control>}{ArrowUp}{/Control}v');
  // The cells run together without spaces: Receipts, then CR, BR, then R-, then 1 and 0.
  await expect.element(screen.getByRole('row')).toHaveTextContent('ReceiptsCR, BRR-10');
  await expect.element(screen.getByLabelText('Show')).toHaveFocus();
});

test('a series whose numbers the GST portal refuses is told, and none is typed anew', async () => {
  // The prefix has 13 characters, and a GST invoice number may have 16, which leaves three digits:
  // 999 is the last number that fits. The next one, 951, still does, so the notice comes ahead of
  // time.
  const series = BOOKS.series.map(one =>
    one.id === 's1' ? { ...one, series: 'PEST/2026-27/', last_number: 950, current_number: 951 } : one,
  );
  const { screen } = await openApp('/settings/bill-books?view=series', {
    answers: [answered(listDocumentBooks, { data: { ...BOOKS, series } }), ...answers],
  });
  await expect.element(screen.getByText(/no number after PEST\/2026-27\/999/)).toBeVisible();
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  // SEED/2026-27/ has 13 characters too, more than the 11 that a newly typed series may have.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}SEED/2026-27/{Enter}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('a series has at most 11');
  // The second series belongs to a purchase book. Its 18 characters raise no alert, so the limit
  // holds for the sale series and not for this one.
  await userEvent.keyboard('{Escape}{ArrowDown}{ArrowLeft}{ArrowRight}PURCHASES 2026-27/{Enter}');
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
});

test('each row is saved by itself, and the refused one keeps what was typed', async () => {
  const { screen, sent } = await openApp('/settings/bill-books', {
    answers: [answered(createDocumentBook, new Refusal(400, 'The series S- is taken.')), ...answers],
  });
  await expect.element(screen.getByText('2 books')).toBeVisible();
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  await userEvent.keyboard('{Control>}{Delete}{/Control}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('Seed sale has 120 documents and cannot be deleted.');
  expect(await accessibilityFaults('main')).toEqual([]);
  // F9 adds a row and Enter accepts its kind. After the description, single letters choose in the
  // selects: c for Counter sales, c for Cash, s for SEEDS and r for Retail.
  await userEvent.keyboard(
    '{Control>}{Delete}{/Control}{F9}{Enter}Counter{Enter}c{Enter}c{Enter}s{Enter}r{Enter}',
  );
  await userEvent.keyboard('S-{Enter}7{Enter}{F3}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('Not saved — Counter: The series S- is taken.');
  // The deletion was sent and answered although the new book was refused, so one row's failure
  // does not hold up another's.
  expect(sent(removeDocumentBook).map(({ parameters }) => parameters)).toEqual([{ id: 'b2' }]);
  expect(sent(createDocumentBook).map(({ body }) => body)).toEqual([
    {
      invoice_type: 'SIN',
      description: 'Counter',
      account: 'counter',
      cash_account: 'cash',
      item_categories: ['seed'],
      trade_channel: 'retail',
      series: 'S-',
      start_number: 7,
    },
  ]);
  // Only the refused row still counts as changed, and it keeps its text for another try.
  await expect.element(screen.getByText('1 changed — F3 saves')).toBeVisible();
  await expect.element(screen.getByRole('row').last()).toHaveTextContent('Counter');
});

test('of several new books the cursor goes to the one that was refused, and all of it is in sight', async () => {
  // Thirty books make the grid taller than its box, so that a new row at the end has to be
  // scrolled to. The list grows when a book is created.
  const kept = Array.from({ length: 30 }, (_, place) => ({
    ...{ ...BOOK, id: `k${place}`, invoice_type: 'SIN' as const, description: `Book ${place}`, documents: 0 },
    item_categories: [],
  }));
  const { screen } = await openApp('/settings/bill-books', {
    answers: [
      answered(listDocumentBooks, () => ({ data: { ...BOOKS, books: kept } })),
      answered(createDocumentBook, ({ body: { description } }) => {
        // The first of the two new books is refused and the second goes through, so the cursor has
        // to come back to the earlier row.
        if (description === 'Counter') return new Refusal(400, 'The series S- is taken.');
        kept.push({
          ...BOOK,
          id: 'new',
          invoice_type: 'SIN',
          description,
          documents: 0,
          item_categories: [],
        });
        return { data: 'new' };
      }),
      ...answers,
    ],
  });
  await expect.element(screen.getByText('30 books')).toBeVisible();
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  await userEvent.keyboard('{F9}{Enter}Counter{Enter}{F9}{Enter}Depot{Enter}{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Not saved — Counter');
  // The 30 books and Depot make 31; the refused Counter is not counted.
  await expect.element(screen.getByText('31 books')).toBeVisible();
  const cell = screen.getByRole('gridcell', { selected: true });
  // Polled, since the cursor may reach the refused row only after the list has been drawn again.
  await expect.poll(() => cell.element().parentElement?.textContent).toContain('Counter');
  const box = screen.getByRole('grid').element().parentElement;
  // The lower inner edge of the scrolling box: its top, plus the border, plus the height without
  // border or scroll bar. Without a box it is 0, and the check fails. The half pixel allows for
  // rounding, as clientHeight is a whole number and the rectangles are not.
  const bottom = box ? box.getBoundingClientRect().top + box.clientTop + box.clientHeight : 0;
  expect(cell.element().getBoundingClientRect().bottom).toBeLessThanOrEqual(bottom + 0.5);
});

test('a new text of a series leaves the number that a bill has taken meanwhile', async () => {
  // The answer is a function that reads this variable on each call, so assigning it later changes
  // what the next load finds.
  let { series } = BOOKS;
  const { screen, sent } = await openApp('/settings/bill-books?view=series', {
    answers: [answered(listDocumentBooks, () => ({ data: { ...BOOKS, series } })), ...answers],
  });
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  await userEvent.keyboard('{ArrowRight}{ArrowRight}T-{Enter}');
  // Stands for a bill made elsewhere after the text was typed but before the save: it took 121, so
  // 122 is next.
  series = series.map(one =>
    one.id === 's1' ? { ...one, last_number: 121, current_number: 122, multi_key: 'K' } : one,
  );
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText('Saved.')).toBeVisible();
  // Only the text was edited, so the number and multi_key must come from the newer load. Sending
  // the 121 loaded at first would offer a used number again.
  expect(sent(updateBookSeries).map(({ body }) => body)).toEqual([
    { series: 'T-', current_number: 122, multi_key: 'K' },
  ]);
});

test('one Cancel at the PIN ends the save of all rows, and they keep what was typed', async () => {
  const locked = new Refusal(403, 'Enter the admin PIN.', ADMIN_LOCK_REQUIRED);
  const { screen, sent } = await openApp('/settings/bill-books', {
    answers: [answered(updateDocumentBook, locked), ...answers],
  });
  await expect.element(screen.getByText('2 books')).toBeVisible();
  // ArrowRight goes from Kind to Description, and ArrowDown keeps the typed text and goes to the
  // same column of the next book, so two rows are changed.
  await userEvent.keyboard('{ArrowRight}Seeds{ArrowDown}Purchases{F3}');
  await expect.element(screen.getByRole('dialog')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Seeds: Enter the admin PIN.');
  await expect.element(screen.getByText('2 changed — F3 saves')).toBeVisible();
  // One call for two changed rows: after the Cancel the second is not tried, and the PIN is not
  // asked for twice.
  expect(sent(updateDocumentBook)).toHaveLength(1);
});

test.each([
  ['series', { book: 'b1', series: 'T-' }],
  ['vouchers', { voucher_book: 'v1', series: 'T-' }],
])('a new series of view "%s" keeps the book that it begins with', async (view, added) => {
  const { sent } = await openApp(`/settings/bill-books?view=${view}`, { answers });
  // Either view's count fits the pattern, 2 for bill series and 1 for voucher series.
  await expect.element(page.getByText(/^\d series$/)).toBeVisible();
  await userEvent.keyboard('{F9}{Enter}T-{F3}');
  // Polled because nothing on the screen is awaited after F3; until the call is sent there is no
  // body.
  await expect.poll(() => sent(createBookSeries)[0]?.body).toMatchObject(added);
});
