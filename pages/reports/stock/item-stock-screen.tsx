import { counted, countedOf } from '@zarvo/values/format';
import type { ReportPeriod } from '~/kit/report/report-period';
import { isGroupRow, type ReportGroup, type ReportLine, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen, type StockVariantScreenProps } from '~/kit/report/stock-variant-screen';
import { useOpenStockLedger } from './open-stock-ledger';
import { stockLineClass } from './stock-columns';

type GivenProps = 'things' | 'emptyText' | 'status';

interface ItemStockScreenProps
  extends Omit<StockVariantScreenProps<ReportLine>, GivenProps>,
    Partial<Pick<StockVariantScreenProps<ReportLine>, GivenProps>> {
  /** The period of the stock ledger that Enter opens. */
  period: Pick<ReportPeriod, 'start' | 'end'>;
  /** Whether there is any stock at all. An empty list says whether only the choices leave nothing over. */
  hasRows: boolean;
  noStockText?: string;
  /** What the groups are, where their number matters: "companies". */
  groups?: string | false;
  onOpenGroup?: ((group: ReportGroup) => void) | undefined;
  /** What the columns leave out, in sentences. */
  notes?: readonly string[];
}

/** The screen of a report that lists items with their stock: Enter leads to an item's ledger. */
export function ItemStockScreen(props: ItemStockScreenProps) {
  const {
    period,
    hasRows,
    noStockText = 'No stock recorded for this period.',
    groups,
    onOpenGroup,
    notes = [],
    ...screen
  } = props;
  const { lines, rows } = screen.view;
  const openLedger = useOpenStockLedger();
  const open = (row: ReportRow) => {
    if (isGroupRow(row)) return onOpenGroup?.(row);
    openLedger(row, period.start, period.end);
  };
  return (
    <StockVariantScreen
      things="items"
      emptyText={hasRows ? 'No items match these choices.' : noStockText}
      status={
        <>
          <span>
            {counted(lines.length, 'item')}
            {groups && ` in ${countedOf(rows.filter(isGroupRow).length, groups)}`}
          </span>
          {notes.map(note => (
            <span key={note}>{note}</span>
          ))}
          <span>Quantities in units</span>
        </>
      }
      rowClass={stockLineClass}
      onOpen={open}
      jumpLabel="Jump to item"
      {...screen}
    />
  );
}
