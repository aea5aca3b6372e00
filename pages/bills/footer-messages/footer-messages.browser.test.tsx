/*
 * Drives the footer messages screen in a browser with keys and fields against canned answers, then
 * checks what it sent to be saved. openFooter keeps the messages in one array that a save
 * rewrites, so the screen reads back what it has just sent. The tests cover saving for two books
 * at once, a kind without a series, and leaving with a line unsaved.
 */
import {
  type BookSeries,
  type DocumentBook,
  type DocumentBooks,
  listDocumentBooks,
} from '@zarvo/native-contract/books/document-books/document-books';
import {
  type FooterMessage,
  listFooterMessages,
  saveFooterMessages,
} from '@zarvo/native-contract/books/footer-messages/footer-messages';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { accessibilityFaults } from '~/testing/accessibility';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

const bookOf = (id: string, invoice_type: DocumentBook['invoice_type'], description: string) => ({
  ...{ id, invoice_type, description, account: '', account_name: '', cash_account: '' },
  ...{ cash_account_name: '', item_categories: [], trade_channel: '' as const, documents: 0 },
});
const seriesOf = (id: string, book: string, series: string): BookSeries => ({
  ...{ id, book, series, voucher_book: '', multi_key: '', current_number: 1, last_number: 0, documents: 0 },
});

/**
 * Both sale books have a series, so the default choice covers s1 and s2. The purchase book has
 * none, which the second test relies on.
 */
const BOOKS: DocumentBooks = {
  books: [bookOf('b1', 'SIN', 'Pesticides'), bookOf('b2', 'SIN', 'Seeds'), bookOf('b3', 'PIN', 'Purchases')],
  series: [seriesOf('s1', 'b1', 'P-'), seriesOf('s2', 'b2', 'S-')],
  voucher_books: [],
};

/**
 * Under SIN the first series, s1, prints m2 and then m1 by their sort_order, while s2 prints m2
 * alone, so the screen reports different lines. m3 has no series and shows only where the choice
 * has none either.
 */
async function openFooter(address = '/settings/footer-messages') {
  const messages: FooterMessage[] = [
    { id: 'm1', message: 'No returns', sort_order: 2, series: ['s1'] },
    { id: 'm2', message: 'Interest at 24%', sort_order: 1, series: ['s1', 's2'] },
    { id: 'm3', message: 'Old line', sort_order: 1, series: [] },
  ];
  const open = await openApp(address, {
    answers: [
      answered(listDocumentBooks, { data: BOOKS }),
      answered(listFooterMessages, () => ({ data: messages })),
      answered(saveFooterMessages, ({ body: { series, messages: texts } }) => {
        const lines = texts.map((message, index) => ({
          ...{ id: `n${index}`, message, sort_order: index + 1, series },
        }));
        // Changed in place, because the list answer hands out this same array at each later read.
        messages.splice(0, messages.length, ...lines);
      }),
    ],
  });
  // Keys go to whatever has the focus, so no test may type before the grid has it.
  await expect.element(open.screen.getByRole('grid', { name: 'Footer Messages' })).toHaveFocus();
  const sent = () => open.sent(saveFooterMessages).map(({ body }) => body);
  return { ...open, sent };
}

test('lines are typed, moved and removed for all books of a kind at once', async () => {
  const { screen, sent } = await openFooter();
  await expect.element(screen.getByText(/These books print different lines/)).toBeVisible();
  await userEvent.keyboard('{F9}Goods once sold{Enter}{F9}{Enter}');
  // There are four rows now. Four steps up reach "Interest at 24%", and Alt with the arrow moves
  // it below "No returns".
  await userEvent.keyboard('{ArrowUp}{ArrowUp}{ArrowUp}{ArrowUp}{Alt>}{ArrowDown}{/Alt}');
  // One step up lands on "No returns", which is struck, so three of the four lines are left.
  await userEvent.keyboard('{ArrowUp}{Control>}{Delete}{/Control}');
  await expect.element(screen.getByText('3 lines')).toBeVisible();
  expect(await accessibilityFaults('main')).toEqual([]);

  // What is typed isn't lost to another choice.
  const kind = screen.getByLabelText('Kind');
  await userEvent.selectOptions(kind, 'PIN');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Save (F3) or discard the changes');
  await expect.element(kind).toHaveValue('SIN');
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText('Footer lines saved.')).toBeVisible();
  expect(sent()).toEqual([{ series: ['s1', 's2'], messages: ['Interest at 24%', 'Goods once sold', ''] }]);
  // The saved lines come back as n0 to n2; the edits count as settled only because rows are found
  // again by their text.
  await expect.element(screen.getByRole('button', { name: 'Discard' })).not.toBeInTheDocument();
});

test('a kind without a series has nowhere to print; lines of no series are a choice of their own', async () => {
  const { screen, sent } = await openFooter('/settings/footer-messages?kind=PIN');
  await expect.element(screen.getByText('Old line')).toBeVisible();
  await userEvent.keyboard('{F9}Lost{Enter}{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('This choice has no series to print on.');
  await userEvent.click(screen.getByRole('button', { name: 'Discard' }));
  // The empty kind has no series either, but there the save goes through with an empty series
  // list.
  await userEvent.selectOptions(screen.getByLabelText('Kind'), '');
  await screen.getByRole('grid').element().focus();
  await userEvent.keyboard('{F9}Kept{Enter}{F3}');
  await expect.element(screen.getByText('Footer lines saved.')).toBeVisible();
  expect(sent()).toEqual([{ series: [], messages: ['Old line', 'Kept'] }]);
});

test('an address that leads to other bills takes no typed line along', async () => {
  const { screen, router, path } = await openFooter();
  await userEvent.keyboard('{F9}Mine{Enter}');
  await expect.element(screen.getByRole('gridcell', { name: 'Mine' })).toBeVisible();
  // Not awaited, since the navigation stays pending until the dialog is answered.
  const open = () => void router.navigate({ to: '/settings/footer-messages', search: { kind: 'PIN' } });
  open();
  await screen.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
  await expect.element(screen.getByText('Mine')).toBeVisible();
  open();
  await screen.getByRole('alertdialog').getByRole('button', { name: 'Leave' }).click();
  await expect.element(screen.getByText('Old line')).toBeVisible();
  await expect.element(screen.getByText('Mine')).not.toBeInTheDocument();
  expect(path()).toContain('kind=PIN');
});
