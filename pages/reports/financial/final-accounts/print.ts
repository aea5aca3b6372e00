/*
 * Lays out the three statements for paper. `finalAccountsPaper` makes the title, date and stock
 * line common to them and adds the table that the statement's kind calls for. The trading account
 * adds only its totals, while the other two bring their own columns and rows: profit and loss sets
 * expenses beside incomes, and the balance sheet puts liabilities above assets. Both work from the
 * statement's lines and totals and not from the printed list.
 */
import { formatFixedAmount } from '~/kit/figures/formats';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine, type PrintColumn, type ReportPrintModel } from '~/kit/report/print/print-model';
import {
  type FinalAccountsStatement,
  finalAccountsSides,
  heavierSide,
  type StatementKind,
  type StatementLine,
  type StatementSide,
} from './model';
import type { FinalAccountsSearch } from './route';

export interface StatementPaper {
  title: string;
  search: FinalAccountsSearch;
  /** The closing stock that the statement reckons with. */
  closingStock: number;
  /** Sentences on what has to be known of the stock behind the profit. */
  notes: readonly string[];
}

export function finalAccountsPaper(
  { total }: PrintedList<StatementLine>,
  statement: FinalAccountsStatement,
  { title, search, closingStock, notes }: StatementPaper,
): ReportPaper {
  const stock = `${closingStockNote(search)} : ${formatFixedAmount(closingStock)}`;
  // Functions rather than finished tables, so that only the table of the statement at hand is
  // built.
  const tables: Record<StatementKind, () => ReportPaper> = {
    // Keeps the list's total as it is and changes its label alone.
    trading: () => ({ totals: [{ ...total, label: 'Totals' }] }),
    'profit-loss': () => profitLossTable(statement),
    'balance-sheet': () => balanceSheetTable(statement, !search.hide.includes('group')),
  };
  return {
    title,
    lines: [{ label: dateRangeLine(undefined, search.as_on_date), value: stock }],
    choices: notes,
    ...tables[statement.kind](),
  };
}

export function closingStockNote({ closing_stock, tax_mode }: FinalAccountsSearch): string {
  // Compared with `undefined` because a typed 0 is a real choice and must not read as a valuation.
  if (closing_stock !== undefined) return 'Closing stock as typed';
  return `Closing stock valued at rates ${tax_mode === 'exclusive' ? 'before tax' : 'with tax'}`;
}

type PaperTable = Pick<ReportPrintModel, 'columns' | 'rows' | 'totals' | 'groupLabel'>;

/**
 * Either side may be missing where one list is longer; the blank row has neither.
 */
interface ProfitLossRow {
  id: string;
  expense?: StatementLine | undefined;
  income?: StatementLine | undefined;
}

/** The rows with expenses beside incomes; the net result stands apart, below both. */
export function pairProfitLossRows({ lines }: Pick<FinalAccountsStatement, 'lines'>): ProfitLossRow[] {
  const isNet = ({ kind }: StatementLine) => kind === 'net_profit' || kind === 'net_loss';
  // Picks one side's lines, either the net result alone or everything but it.
  const on = (side: StatementSide, net: boolean) =>
    lines.filter(line => line.side === side && isNet(line) === net);
  const expenses = on('dr', false);
  const incomes = on('cr', false);
  // The longer side sets the number of rows. Three expenses and one income make three rows, the
  // last two without an income.
  const rows = Array.from({ length: Math.max(expenses.length, incomes.length) }, (_, place) => ({
    id: `row:${place}`,
    expense: expenses[place],
    income: incomes[place],
  }));
  // Without a net line there is nothing to set apart, so the blank row is left out too.
  if (!lines.some(isNet)) return rows;
  // A net profit fills the expense half of the last row and a net loss the income half; the other
  // half stays empty.
  return [...rows, { id: 'blank' }, { id: 'net', expense: on('dr', true)[0], income: on('cr', true)[0] }];
}

function profitLossTable(statement: FinalAccountsStatement): PaperTable {
  const { dr, cr } = finalAccountsSides['profit-loss'];
  const columns: PrintColumn<ProfitLossRow>[] = [
    {
      key: 'expense',
      title: 'A/c Name',
      kind: 'text',
      fill: true,
      minEm: 10,
      // The blank keeps a row without any text as high as the others.
      value: ({ expense }) => expense?.name ?? '\u00a0',
    },
    { key: 'dr', title: dr, kind: 'figure', comfortEm: 8, value: ({ expense }) => amountText(expense) },
    {
      key: 'income',
      title: 'A/c Name',
      kind: 'text',
      // The width that "Gross Profit from Trading" needs to stay on one line.
      minEm: 16.5,
      maxEm: 24,
      ruleBefore: true,
      value: ({ income }) => income?.name ?? '',
    },
    { key: 'cr', title: cr, kind: 'figure', comfortEm: 8, value: ({ income }) => amountText(income) },
  ];
  const { totals } = statement;
  // The `income` text column carries the label of the credit total, as one row holds the totals of
  // both halves.
  const values = {
    dr: formatFixedAmount(totals.dr),
    income: 'Total Income',
    cr: formatFixedAmount(totals.cr),
  };
  return { columns, rows: pairProfitLossRows(statement), totals: [{ label: 'Total Expenses', values }] };
}

type SectionRow =
  | { type: 'heading'; id: string; label: string }
  | { type: 'line'; id: string; line: StatementLine }
  | { type: 'total'; id: string; label: string; side: StatementSide; amount: number };

/** Liabilities and then assets, each with its heading and its total. */
export function balanceSheetPrintSections({ lines, totals }: FinalAccountsStatement): SectionRow[] {
  return (['cr', 'dr'] as const).flatMap((side): SectionRow[] => {
    const name = finalAccountsSides['balance-sheet'][side];
    const own = lines.filter(line => line.side === side);
    // Heading and total are there even for a side without lines. Ids carry the side, so the two
    // headings and the two totals stay distinct.
    return [
      { type: 'heading', id: `heading:${side}`, label: name.toUpperCase() },
      ...own.map(line => ({ type: 'line' as const, id: line.id, line })),
      { type: 'total', id: `total:${side}`, label: `Total ${name}`, side, amount: totals[side] },
    ];
  });
}

function balanceSheetTable(statement: FinalAccountsStatement, withGroups: boolean): PaperTable {
  // Headings and totals both count as group rows; `undefined` marks an ordinary line.
  const labelOf = (row: SectionRow) => (row.type === 'line' ? undefined : row.label);
  const columns: PrintColumn<SectionRow>[] = [
    {
      key: 'name',
      title: 'A/c Name',
      kind: 'text',
      fill: true,
      minEm: 16,
      value: row => (row.type === 'line' ? row.line.name : row.label),
    },
    {
      key: 'group',
      title: 'Group',
      kind: 'text',
      exportOnly: true,
      // Headings and totals belong to no group and leave this cell empty.
      value: row => (row.type === 'line' ? row.line.group : ''),
    },
    {
      key: 'amount',
      title: 'Amount',
      kind: 'figure',
      comfortEm: 9,
      value: row => {
        if (row.type === 'heading') return '';
        return formatFixedAmount(row.type === 'line' ? row.line.amount : row.amount);
      },
    },
  ];
  // The sign is dropped since the label names the larger side: -250 reads "Difference : 250.00
  // (Liabilities more)". A difference of zero prints no totals row.
  const difference = formatFixedAmount(Math.abs(statement.difference));
  return {
    columns: columns.filter(({ key }) => withGroups || key !== 'group'),
    rows: balanceSheetPrintSections(statement),
    groupLabel: labelOf,
    totals: statement.difference
      ? [{ label: `Difference : ${difference} (${heavierSide(statement)} more)`, values: {} }]
      : [],
  };
}

/**
 * A missing line gives an empty cell, which differs from a line whose amount is 0.
 */
function amountText(line: StatementLine | undefined): string {
  return line ? formatFixedAmount(line.amount) : '';
}
