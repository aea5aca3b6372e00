/*
 * Builds the columns of the grid in which bill books are edited. For each cell, value gives the
 * text to edit, set turns the new text into a changed copy of the row or an error, and display
 * gives names where the value is an id. The helpers below make the choices of the selects and keep
 * the current choice among them, even when the lists passed in do not offer it. Several categories
 * travel through a select as one string, made by categoryValue and read back by categoryIds.
 */
import { documentKindNames, documentKinds } from '@zarvo/bill-model/document-types';
import {
  CASH_ACCOUNT_TYPES,
  POSTING_ACCOUNT_TYPES,
} from '@zarvo/native-contract/books/document-books/document-books';
import type { ItemCategory } from '@zarvo/native-contract/books/items/items';
import { optionsOf } from '~/kit/choose/options-of';
import { type EditGridColumn, type EditOption, isRefusal } from '~/kit/edit-grid/column';
import { isNewRow } from '~/kit/edit-grid/new-row';
import { parseWholeNumber } from '~/kit/edit-grid/whole-number';
import { formatCount } from '~/kit/figures/formats';
import { type BookRow, sameSet } from './books';
import { unfiledSeries } from './series';

/** An account that a book may post to, with the name of its type. */
export interface PostingAccount {
  id: string;
  name: string;
  type: string;
}

const CHOOSE: EditOption = { value: '', label: '— choose —' };
/**
 * The select's value for all categories together; no category may have it as its id.
 */
const ALL = '*';
const CHANNELS = [
  { value: '', label: '—' },
  { value: 'wholesale', label: 'Wholesale' },
  { value: 'retail', label: 'Retail' },
] as const;

export function bookColumns(
  accounts: readonly PostingAccount[],
  categories: readonly ItemCategory[],
): EditGridColumn<BookRow>[] {
  return [
    {
      key: 'invoice_type',
      title: 'Kind',
      width: '9.5rem',
      edit: 'select',
      value: ({ invoice_type }) => invoice_type,
      // The kind is fixed once the book has documents.
      editable: ({ documents }) => documents === 0,
      options: kindOptions,
      set: (row, text) => {
        // The row's own kind is searched too, so one that documentKinds lacks can be chosen again.
        // A text that fits no kind leaves the row as it was.
        const kind = [...documentKinds, row.invoice_type].find(code => code === text);
        return kind ? { ...row, invoice_type: kind } : row;
      },
    },
    {
      key: 'description',
      title: 'Description',
      width: 'minmax(10.75rem, 1.2fr)',
      edit: 'text',
      maxLength: 100,
      value: ({ description }) => description,
      set: (row, text) =>
        text.trim() ? { ...row, description: text.trim() } : { error: 'Enter a description.' },
    },
    {
      key: 'account',
      title: 'Posting A/c',
      width: 'minmax(8rem, 1fr)',
      edit: 'select',
      value: ({ account }) => account,
      // The accounts on offer follow the kind of the row. A change of kind leaves the account
      // alone, and accountOptions goes on listing it.
      options: ({ invoice_type, account, account_name }) =>
        accountOptions(accounts, POSTING_ACCOUNT_TYPES[invoice_type], { id: account, name: account_name }),
      set: (row, account) => ({ ...row, account }),
      // set changes the id alone, while account_name stays as loaded, so the name is looked up by
      // id first.
      display: row => nameOf(accounts, row.account) ?? row.account_name,
    },
    {
      key: 'cash_account',
      title: 'Cash A/c',
      width: 'minmax(7rem, 9rem)',
      edit: 'select',
      value: ({ cash_account }) => cash_account,
      options: ({ cash_account, cash_account_name }) =>
        accountOptions(accounts, CASH_ACCOUNT_TYPES, { id: cash_account, name: cash_account_name }),
      set: (row, cash_account) => ({ ...row, cash_account }),
      display: row => nameOf(accounts, row.cash_account) ?? row.cash_account_name,
    },
    {
      key: 'item_categories',
      title: 'Category',
      width: 'minmax(8rem, 9rem)',
      edit: 'select',
      value: ({ item_categories }) => categoryValue(item_categories, categories),
      options: ({ item_categories }) => categoryOptions(item_categories, categories),
      set: (row, value) => ({ ...row, item_categories: categoryIds(value, categories) }),
      display: ({ item_categories }) => categoryText(item_categories, categories),
    },
    {
      key: 'trade_channel',
      title: 'W/R',
      width: 'minmax(5.5rem, 6.5rem)',
      edit: 'select',
      value: ({ trade_channel }) => trade_channel,
      options: () => CHANNELS,
      set: (row, text) => ({
        ...row,
        trade_channel: CHANNELS.find(({ value }) => value === text)?.value ?? '',
      }),
    },
    {
      key: 'series',
      title: 'Series',
      width: 'minmax(6rem, 8rem)',
      edit: 'text',
      maxLength: 30,
      value: ({ series }) => series,
      editable: isNewRow,
      set: (row, text) => {
        // Checked against the kind that the row has now, and on the trimmed text, which is also
        // what is kept.
        const error = unfiledSeries(row.invoice_type, text.trim());
        return error ? { error } : { ...row, series: text.trim() };
      },
    },
    {
      key: 'start_number',
      title: 'Start no.',
      width: 'minmax(5rem, 5.5rem)',
      numeric: true,
      edit: 'number',
      // Saved rows carry 0 here, which shows as an empty cell; a new book begins with 1.
      value: ({ start_number }) => (start_number ? String(start_number) : ''),
      editable: isNewRow,
      set: (row, text) => {
        const start_number = parseWholeNumber(text, { min: 1, label: 'start number' });
        return isRefusal(start_number) ? start_number : { ...row, start_number };
      },
    },
    {
      key: 'documents',
      title: 'Bills',
      width: 'minmax(4rem, 4.5rem)',
      numeric: true,
      value: row => (isNewRow(row) ? 'new' : formatCount(row.documents)),
    },
  ];
}

export function kindName(kind: string): string {
  return documentKindNames[kind] ?? kind;
}

function kindOptions({ invoice_type }: BookRow): EditOption[] {
  return [...new Set([...documentKinds, invoice_type])].map(kind => ({ value: kind, label: kindName(kind) }));
}

function nameOf(records: readonly { id: string; name: string }[], id: string): string | undefined {
  return records.find(record => record.id === id)?.name;
}

/** The accounts of these types, and the one that is chosen already whatever its type. */
function accountOptions(
  accounts: readonly PostingAccount[],
  types: readonly string[],
  current: { id: string; name: string },
): EditOption[] {
  // The current account passes whatever its type, so a book keeps showing an account that its kind
  // no longer offers.
  const allowed = accounts.filter(({ id, type }) => types.includes(type) || id === current.id);
  const options = optionsOf(allowed);
  // The empty choice is there only while nothing is chosen, so a chosen account can be replaced
  // but not cleared.
  if (!current.id) return [CHOOSE, ...options];
  const listed = allowed.some(({ id }) => id === current.id);
  // An account missing from the list altogether gets an option made from the row's own name, or
  // its id if the name is empty.
  return listed ? options : [{ value: current.id, label: current.name || current.id }, ...options];
}

/**
 * Order does not matter. A single category does not count as all, so it shows under its own name;
 * categoryOptions offers ALL under the same condition, and the two must agree.
 */
function isAll(ids: readonly string[], categories: readonly ItemCategory[]): boolean {
  return (
    categories.length > 1 &&
    sameSet(
      ids,
      categories.map(({ id }) => id),
    )
  );
}

function categoryValue(ids: readonly string[], categories: readonly ItemCategory[]): string {
  // Of three categories a, b and c, the ids a and b give "a,b", all three give "*", and none gives
  // an empty string.
  return isAll(ids, categories) ? ALL : ids.join();
}

function categoryText(ids: readonly string[], categories: readonly ItemCategory[]): string {
  return isAll(ids, categories) ? '* All' : ids.map(id => nameOf(categories, id) ?? id).join(', ');
}

function categoryIds(value: string, categories: readonly ItemCategory[]): string[] {
  if (value === ALL) return categories.map(({ id }) => id);
  // Splitting an empty string would give one empty id, hence the test. An id with a comma in it
  // would come back as two.
  return value ? value.split(',') : [];
}

function categoryOptions(ids: readonly string[], categories: readonly ItemCategory[]): EditOption[] {
  const options = optionsOf(categories);
  if (categories.length > 1) options.unshift({ value: ALL, label: '* All' });
  const current = categoryValue(ids, categories);
  if (!current) return [CHOOSE, ...options];
  // A mixture such as "a,b" is the value of no single category, so it gets an option of its own,
  // labelled with the names.
  const listed = options.some(({ value }) => value === current);
  return listed ? options : [{ value: current, label: categoryText(ids, categories) }, ...options];
}
