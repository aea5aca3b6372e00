/*
 * Turns the layout of a money book into columns, once for the screen and once for paper. Both
 * tables use the same keys and start from the same text and figure columns. The paper table takes
 * its figures in print order and gathers the details of a line below its account. The order in
 * which keys are set is the order of the columns, so the spreads that build a table must keep
 * their places.
 */
import { formatDate } from '@zarvo/values/format';
import { formatFixedAmount } from '~/kit/figures/formats';
import {
  type ColumnTable,
  type FigureColumn,
  paperColumns,
  type TextColumn,
} from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { orderChoice } from '~/kit/report/print/print-model';
import type { ReportRow } from '~/kit/report/report-view';
import { parseSortSpec } from '~/runtime/search/sort-keys';
import { type MoneyBookKind, type MoneyFigure, moneyBookKinds } from './kinds';
import { bookFigure, type MoneyBookRow, type MoneyBookView, moneyBookPrintTotals } from './model';
import styles from './money-book.module.css';
import { MONEY_BOOK_SORT_KEYS, type MoneyBookSearch } from './route';

type BookTable = ColumnTable<MoneyBookRow>;
type BookColumn = TextColumn<MoneyBookRow>;

/** Which columns the lines of the book have something to tell in. */
type FilledColumns = Pick<MoneyBookView, 'hasCheque' | 'hasSubaccount'>;

/**
 * Notes have none of these texts, so their cells stay empty. On paper the column is for export
 * alone: narration, cheque and sub account are printed below the account instead.
 */
function textColumn(
  key: 'ref' | 'narration' | 'cheque' | 'subaccount',
  title: string,
  width: string,
  shown = true,
): BookColumn {
  const text = (row: MoneyBookRow) => (row.kind === 'line' ? row[key] : '');
  return { title, width, text, shown, phone: 'late', paper: { exportOnly: true } };
}

const date: BookColumn = {
  title: 'Date',
  width: '5.75rem',
  muted: true,
  text: row => (row.kind === 'line' ? formatDate(row.date) : ''),
};

const ref = textColumn('ref', 'Ref.No', '7rem');

const account: BookColumn = {
  title: 'A/c Name',
  width: 'minmax(14rem, 1fr)',
  fill: true,
  // Notes put their label here, so headings, totals and balances read in the account column.
  text: row => (row.kind === 'line' ? row.account : row.label),
  cellClass: row => (row.kind === 'line' ? styles.account : undefined),
};

/**
 * The lead figures stand before the account and the rest after it: kind four gives Receipts,
 * Credit, A/c Name, Debit, Payments.
 */
export function moneyBookColumns(kind: MoneyBookKind, filled: FilledColumns): BookTable {
  const { figures, lead } = moneyBookKinds[kind];
  const keys = figures.map(({ key }) => key);
  // A key keeps the place where it was first set. With lead 0 the ref comes right after the date
  // and setting it again doesn't move it; otherwise it follows the last figure.
  return {
    date,
    ...(lead === 0 && { ref }),
    ...figureColumns(kind, keys.slice(0, lead)),
    account,
    ...figureColumns(kind, keys.slice(lead)),
    ref,
    ...lastColumns(filled),
  };
}

function figureColumns(kind: MoneyBookKind, keys: readonly MoneyFigure[]): BookTable {
  return Object.fromEntries(keys.map(key => [key, figureColumn(kind, key)]));
}

/**
 * The figure is the bare number, zero where the row has none, while the cell and the paper take
 * their text from bookFigure.
 */
function figureColumn(kind: MoneyBookKind, key: MoneyFigure): FigureColumn<MoneyBookRow> {
  const { title = '', printTitle = title } = moneyBookKinds[kind].figures.find(own => own.key === key) ?? {};
  const value = (row: MoneyBookRow) => bookFigure(row, key);
  return {
    title,
    width: '8rem',
    figure: row => row.figures[key] ?? 0,
    format: formatFixedAmount,
    cell: value,
    paper: { title: printTitle, value, comfortEm: 7 },
  };
}

/**
 * A column with nothing to tell stays in the table with shown false, so its key and title can
 * still be looked up.
 */
function lastColumns({ hasSubaccount, hasCheque }: FilledColumns): BookTable {
  return {
    subaccount: textColumn('subaccount', 'Sub A/c Name', '9rem', hasSubaccount),
    cheque: textColumn('cheque', 'Cheque', '10rem', hasCheque),
    narration: { ...textColumn('narration', 'Narration', 'minmax(10rem, 1fr)'), muted: true },
  };
}

/** The paper of a book, but for its title and the lines that say what it is about. */
export function moneyBookPaper(
  kind: MoneyBookKind,
  view: MoneyBookView,
  { sort, hide }: Pick<MoneyBookSearch, 'sort' | 'hide'>,
  { rows }: Pick<PrintedList<MoneyBookRow>, 'rows'>,
): ReportPaper {
  const { lead, printOrder, byDay } = moneyBookKinds[kind];
  const sorted = parseSortSpec(sort, MONEY_BOOK_SORT_KEYS);
  const printedRef: BookColumn = {
    ...ref,
    paper: {
      kind: 'code',
      // A voucher's number stands on its first row alone, as long as its rows stand together.
      value: row => (kind !== 'journal' || sorted.length || isFirst(row) ? ref.text(row, 'ref') : ''),
    },
  };
  // Cash book and journal print the number right after the date; in the other books it stands
  // after the figures and is for export alone.
  const numbersFirst = lead === 0 && kind !== 'bank';
  // Day headings already print the date, so the column is left to export; the bank book has no
  // such headings and prints it on its lines.
  const table: BookTable = {
    date: { ...date, paper: { title: 'Tr.Date', kind: 'code', exportOnly: kind !== 'bank' } },
    ...(numbersFirst && { ref: printedRef }),
    ...figureColumns(kind, printOrder.slice(0, lead)),
    account: { ...account, paper: { ...particulars(hide), ruleBefore: lead > 0 } },
    ...figureColumns(kind, printOrder.slice(lead)),
    ...(!numbersFirst && { ref }),
    ...lastColumns(view),
  };
  // The sort order is told in the titles of the screen: a cash book sorted by receipt says
  // Receipt, though that column prints as Debit.
  const titles = Object.entries(moneyBookColumns(kind, view)).map(([key, { title }]) => [key, title]);
  const order = orderChoice(sorted, Object.fromEntries(titles));
  const isNote = (row: ReportRow<MoneyBookRow>) => row.kind === 'note';
  // The opening row is left out of the paper's rows because moneyBookPrintTotals states that
  // balance among the totals.
  return {
    columns: paperColumns(table, { hide }, rows),
    rows: rows.filter(row => row.id !== 'opening'),
    groupLabel: (row: ReportRow<MoneyBookRow>) => (row.kind === 'note' ? row.label : undefined),
    // Only a note without figures may take the full width. A day heading with an opening balance
    // has a figure, even at zero, and needs its column.
    groupWide: (row: ReportRow<MoneyBookRow>) => isNote(row) && Object.keys(row.figures ?? {}).length === 0,
    choices: [byDay ? order.replace('Order', 'Within each day') : order],
    totals: moneyBookPrintTotals(kind, view),
    emptyText: 'No entries in this period.',
  };
}

function isFirst(row: MoneyBookRow): boolean {
  return row.kind === 'line' && row.firstOfVoucher;
}

/** Paper has the account in capitals, with what else the line tells below it. */
function particulars(hide: readonly string[]): BookColumn['paper'] {
  // A line without an account goes by its narration, and the detail then leaves the narration out
  // so that it doesn't print twice.
  const name = (row: MoneyBookRow) => (row.kind === 'line' ? row.account || row.narration : row.label);
  return {
    title: 'Particulars',
    minEm: 14,
    maxEm: 32,
    value: row => (row.kind === 'line' ? name(row).toUpperCase() : name(row)),
    detail: row => {
      // Hiding the narration takes the sub account and the cheque off the paper with it.
      if (row.kind !== 'line' || hide.includes('narration')) return '';
      const { narration, subaccount, cheque } = row;
      // Empty parts drop out: narration Rent and cheque 12 without a sub account give "Rent · Chq
      // : 12".
      const parts = [
        row.account && narration,
        subaccount && `Sub A/c : ${subaccount}`,
        cheque && `Chq : ${cheque}`,
      ];
      return parts.filter(Boolean).join(' · ');
    },
    exportValue: name,
  };
}
