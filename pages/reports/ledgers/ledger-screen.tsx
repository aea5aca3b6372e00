import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { isGroupRow, type ReportGroup, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen, type StockVariantScreenProps } from '~/kit/report/stock-variant-screen';
import { type LedgerColumns, ledgerColumns } from './ledger-columns';
import { type LedgerPaper, ledgerPaper, ledgerTotals } from './ledger-paper';
import styles from './ledger-screen.module.css';
import { ledgerHideable } from './ledger-search';
import { type LedgerRow, type LedgerView, ledgerRowNames } from './ledger-view';
import { useOpenPosting } from './open-posting';

const NOT_SORTED: readonly string[] = [];

type ShellProps = StockVariantScreenProps<LedgerRow>;

interface LedgerScreenProps
  extends Omit<ShellProps, 'things' | 'table' | 'view' | 'sortKeys' | 'hideable' | 'prints' | 'onOpen'> {
  view: LedgerView;
  /** The columns. They must be the same object from one drawing to the next, since all rows are drawn by them. */
  columns: LedgerColumns;
  paper?: LedgerPaper;
  /** The title and the heading lines of the paper; all else follows from the ledger. */
  prints: (list: PrintedList<LedgerRow>) => ReportPaper;
  /** What Enter does on the heading of an account. */
  onOpenAccount?: (account: ReportGroup) => void;
  /** Opens something else than the bill or voucher behind a posting; null where there is nothing to open. */
  onOpenPosting?: ((posting: LedgerRow) => void) | null;
}

/** The screen of every report that shows ledgers: it brings its choices, its ledgers and the columns it has. */
export function LedgerScreen(props: LedgerScreenProps) {
  const { view, columns, paper = {}, prints, onOpenAccount, onOpenPosting, search, ...shell } = props;
  const openDocument = useOpenPosting();
  const table = useMemo(() => ledgerColumns(columns), [columns]);
  const hideable = ledgerHideable.filter(key => columns[key as keyof LedgerColumns]);

  const open = (row: ReportRow<LedgerRow>) => {
    if (isGroupRow(row)) onOpenAccount?.(row);
    else if (row.kind === 'line') (onOpenPosting ?? openDocument)(row);
  };

  return (
    <StockVariantScreen
      things="entries"
      findPlaceholder="Narration, ref, amount…"
      openLabel="Open bill / voucher"
      markable={false}
      foldable={false}
      pinned={1}
      totalLabel={`Total · ${counted(view.lines.length, 'entry')}`}
      namesOf={ledgerRowNames}
      jumpText={row => (onOpenAccount || row.kind !== 'line' ? '' : row.narration)}
      rowClass={row => (row.kind === 'line' ? undefined : styles.balance)}
      {...shell}
      search={search}
      table={table}
      view={view}
      sortKeys={NOT_SORTED}
      // A single column isn't worth a choice.
      hideable={hideable.length > 1 ? hideable : []}
      {...(onOpenPosting !== null && { onOpen: open })}
      prints={list => {
        const usual = ledgerPaper(list, { ...columns, ...paper }, search.hide);
        const own = prints(list);
        const choices = [...(own.choices ?? []), ...(usual.choices ?? [])];
        const [only, other] = view.accounts;
        const about = other ? undefined : only?.name;
        return [{ ...usual, about, totals: ledgerTotals(view, paper), ...own, choices }];
      }}
    />
  );
}
