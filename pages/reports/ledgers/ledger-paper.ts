import { formatAmountOrBlank, formatBalance } from '~/kit/figures/formats';
import { type ColumnTable, paperColumns } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import type { PrintTotal } from '~/kit/report/print/print-model';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { type LedgerColumns, ledgerColumns } from './ledger-columns';
import type { LedgerRow, LedgerView } from './ledger-view';

/** How a ledger's paper differs from the screen, in its columns, too. */
export interface LedgerPaper extends LedgerColumns {
  /** The debit stands before the credit. Most statements name what the party gave first. */
  debitFirst?: boolean;
  dateTitle?: string;
  /**
   * The title of the descriptions, where no column tells the other account; with such a column, both stand together as
   * "Particulars".
   */
  descriptionTitle?: string;
  /** Every account begins on a new page. */
  pagePerAccount?: boolean;
  /** The totals begin with the openings. False for a statement that sums up its postings alone. */
  openings?: boolean;
}

/** The paper of a ledger, but for its title and the lines that say what it is about. */
export function ledgerPaper(
  { rows, find = '' }: Pick<PrintedList<LedgerRow>, 'rows'> & { find?: string },
  paper: LedgerPaper,
  hide: readonly string[],
): ReportPaper {
  return {
    columns: paperColumns(paperTable(paper, hide), { hide }, rows),
    choices: [find && `${find} (postings shown only)`],
    groupLabel: (row: ReportRow<LedgerRow>) => {
      if (isGroupRow(row)) return `Account Name : ${row.label.toUpperCase()}`;
      return row.kind === 'footer' ? row.narration : undefined;
    },
    groupWide: isGroupRow,
    beginsPart: isGroupRow,
    breakBefore: (row: ReportRow<LedgerRow>, place) =>
      (paper.pagePerAccount ?? false) && place > 0 && isGroupRow(row),
    emptyText: 'No entries for these choices.',
  };
}

function paperTable(paper: LedgerPaper, hide: readonly string[]): ColumnTable<LedgerRow> {
  const { debitFirst = false, dateTitle, descriptionTitle } = paper;
  const { date, company, type, ref, narration, debit, credit, ...last } = ledgerColumns(paper);
  const together = (paper.particulars ?? false) && !hide.includes('particulars');
  const description = together
    ? {
        title: 'Particulars',
        minEm: 14,
        value: (row: LedgerRow) => row.particulars.toUpperCase() || row.narration,
        detail: (row: LedgerRow) => (row.particulars ? row.narration : ''),
      }
    : { title: descriptionTitle ?? narration.title, minEm: 12 };
  return {
    date: { ...date, paper: { ...date.paper, title: dateTitle ?? date.title } },
    company,
    type,
    ref,
    narration: { ...narration, paper: description },
    ...(debitFirst ? { debit, credit } : { credit, debit }),
    ...last,
  };
}

/** The totals under a printed ledger; without a balance column the closing stands on its side. */
export function ledgerTotals(
  { totals, withOpenings, closing }: LedgerView,
  { balance = true, openings = true }: Pick<LedgerPaper, 'balance' | 'openings'> = {},
): PrintTotal[] {
  const { debit = 0, credit = 0 } = openings ? withOpenings : totals;
  const sums = { debit: formatAmountOrBlank(debit), credit: formatAmountOrBlank(credit) };
  if (closing === null) return [{ label: 'Totals', values: sums }];
  const side = closing < 0 ? 'credit' : 'debit';
  return [
    { label: 'Totals', values: sums },
    balance
      ? { label: 'Closing Balance', values: { balance: formatBalance(closing) } }
      : {
          label: `Closing Balance (${closing < 0 ? 'Cr' : 'Dr'})`,
          values: { [side]: formatAmountOrBlank(Math.abs(closing)) || '0.00' },
        },
  ];
}
