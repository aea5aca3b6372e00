import type { DocumentBooks } from '@zarvo/native-contract/books/document-books/document-books';
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '~/app/page.css';
import { accessibilityFaults } from '~/testing/accessibility';
import { type BooksAnswer, closeApp, openApp } from '~/testing/open-app';
import { sampleAccount } from '../testing/sample-account';

const BOOK = {
  account: 'sales',
  account_name: 'Sales',
  cash_account: 'cash',
  cash_account_name: 'Cash',
  item_categories: ['seed'],
  trade_channel: '',
} as const;
const SERIES = { book: '', voucher_book: '', multi_key: '', last_number: 0, documents: 0, current_number: 1 };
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

const answer: BooksAnswer = ({ method, path }) => {
  if (method !== 'GET') return;
  if (path === '/api/zarvo/document-books') return { body: { data: BOOKS } };
  if (path === '/api/zarvo/accounts') {
    return {
      body: [
        sampleAccount({ id: 'sales', display_name: 'Sales', account_type: 'Sales' }),
        sampleAccount({ id: 'counter', display_name: 'Counter sales', account_type: 'Sales' }),
        sampleAccount({ id: 'cash', display_name: 'Cash', account_type: 'Cash' }),
      ],
    };
  }
  if (path === '/api/collections/account_types/records') {
    return { body: { items: ['Sales', 'Cash'].map(name => ({ id: name, name })) } };
  }
  return path === '/apis/categories' ? { body: [{ id: 'seed', name: 'SEEDS' }] } : undefined;
};

afterEach(closeApp);

test('a next number comes after the last one used, and a view with changes isn’t left', async () => {
  const { screen, asked, path } = await openApp('/settings/bill-books?view=series', { answer });
  await expect.element(screen.getByText('2 series')).toBeVisible();
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  await userEvent.keyboard('{ArrowRight}{ArrowRight}{ArrowRight}120{Enter}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('The next number of S- must be after 120, the last number used.');
  await userEvent.keyboard('{Backspace}{Backspace}50{Enter}');
  await userEvent.selectOptions(screen.getByLabelText('Show'), 'Voucher series');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('Save (F3) or discard the changes before switching.');
  expect(path()).toBe('/settings/bill-books?view=series');
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText('Saved.')).toBeVisible();
  const { path: address, body } = asked.find(({ method }) => method === 'PUT') ?? {};
  expect([address, body]).toEqual([
    '/api/zarvo/document-series/s1',
    { series: 'S-', current_number: 150, multi_key: '' },
  ]);
  await userEvent.keyboard('{Control>}{ArrowUp}{/Control}v');
  await expect.element(screen.getByRole('row')).toHaveTextContent('ReceiptsCR, BRR-10');
  await expect.element(screen.getByLabelText('Show')).toHaveFocus();
});

test('a series whose numbers the GST portal refuses is told, and none is typed anew', async () => {
  const [first, ...others] = BOOKS.series;
  const series = [{ ...first, series: 'PEST/2026-27/', last_number: 950, current_number: 951 }, ...others];
  const { screen } = await openApp('/settings/bill-books?view=series', {
    answer: call =>
      call.path === '/api/zarvo/document-books' ? { body: { data: { ...BOOKS, series } } } : answer(call),
  });
  await expect.element(screen.getByText(/no number after PEST\/2026-27\/999/)).toBeVisible();
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  await userEvent.keyboard('{ArrowRight}{ArrowRight}SEED/2026-27/{Enter}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('a series has at most 11');
  await userEvent.keyboard('{Escape}{ArrowDown}{ArrowLeft}{ArrowRight}PURCHASES 2026-27/{Enter}');
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
});

test('each row is saved by itself, and the refused one keeps what was typed', async () => {
  const { screen, asked } = await openApp('/settings/bill-books', {
    answer: call => {
      if (call.method === 'POST') return { status: 400, body: { message: 'The series S- is taken.' } };
      return answer(call);
    },
  });
  await expect.element(screen.getByText('2 books')).toBeVisible();
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  await userEvent.keyboard('{Control>}{Delete}{/Control}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('Seed sale has 120 documents and cannot be deleted.');
  expect(await accessibilityFaults('main')).toEqual([]);
  await userEvent.keyboard(
    '{Control>}{Delete}{/Control}{F9}{Enter}Counter{Enter}c{Enter}c{Enter}s{Enter}r{Enter}',
  );
  await userEvent.keyboard('S-{Enter}7{Enter}{F3}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('Not saved — Counter: The series S- is taken.');
  const sent = asked.filter(({ method }) => method !== 'GET');
  expect(sent.map(({ method, path }) => `${method} ${path}`)).toEqual([
    'DELETE /api/zarvo/document-books/b2',
    'POST /api/zarvo/document-books',
  ]);
  expect(sent[1]?.body).toEqual({
    invoice_type: 'SIN',
    description: 'Counter',
    account: 'counter',
    cash_account: 'cash',
    item_categories: ['seed'],
    trade_channel: 'retail',
    series: 'S-',
    start_number: 7,
  });
  await expect.element(screen.getByText('1 changed — F3 saves')).toBeVisible();
  await expect.element(screen.getByRole('row').last()).toHaveTextContent('Counter');
});

test('a new text of a series leaves the number that a bill has taken meanwhile', async () => {
  let [first, ...others] = BOOKS.series;
  const { screen, asked } = await openApp('/settings/bill-books?view=series', {
    answer: call =>
      call.method === 'GET' && call.path === '/api/zarvo/document-books'
        ? { body: { data: { ...BOOKS, series: [first, ...others] } } }
        : answer(call),
  });
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  await userEvent.keyboard('{ArrowRight}{ArrowRight}T-{Enter}');
  if (first) first = { ...first, last_number: 121, current_number: 122, multi_key: 'K' };
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText('Saved.')).toBeVisible();
  const sent = asked.filter(({ method }) => method === 'PUT').map(({ body }) => body);
  expect(sent).toEqual([{ series: 'T-', current_number: 122, multi_key: 'K' }]);
});

test('one Cancel at the PIN ends the save of all rows, and they keep what was typed', async () => {
  const { screen, asked } = await openApp('/settings/bill-books', {
    answer: call =>
      call.method === 'PUT'
        ? { status: 403, body: { message: 'Enter the admin PIN.', code: 'admin_lock_required' } }
        : answer(call),
  });
  await expect.element(screen.getByText('2 books')).toBeVisible();
  await userEvent.keyboard('{ArrowRight}Seeds{ArrowDown}Purchases{F3}');
  await expect.element(screen.getByRole('dialog')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Seeds: Enter the admin PIN.');
  await expect.element(screen.getByText('2 changed — F3 saves')).toBeVisible();
  expect(asked.filter(({ method }) => method === 'PUT')).toHaveLength(1);
});

test.each([
  ['series', { book: 'b1', series: 'T-' }],
  ['vouchers', { voucher_book: 'v1', series: 'T-' }],
])('a new series of view "%s" keeps the book that it begins with', async (view, sent) => {
  const { asked } = await openApp(`/settings/bill-books?view=${view}`, { answer });
  await expect.element(page.getByText(/^\d series$/)).toBeVisible();
  await userEvent.keyboard('{F9}{Enter}T-{F3}');
  await expect.poll(() => asked.find(({ method }) => method === 'POST')?.body).toMatchObject(sent);
});
