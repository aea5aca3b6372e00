/*
 * Sums up a built statement in a row of short texts: its lines and groups, then quantity, average
 * rates and amount, and last the unit. Counts and totals come ready in `view`; only the averages
 * are worked out here, out of the totals.
 */
import { counted } from '@zarvo/values/format';
import { missingSizeCount } from '~/reports/stock/missing-size';
import { formatStockQuantity, stockUnitNotes } from '~/reports/stock/stock-figures';
import { formatBillLineMoney } from '../line-formats';
import { groupLabel } from './columns';
import type { BillLineStatementKind } from './kinds';
import { type BillStatementView, billLineAverageRate } from './model';
import type { BillLineStatementSearch } from './search';
import styles from './statement-status.module.css';

interface StatementStatusProps {
  kind: BillLineStatementKind;
  view: BillStatementView;
  search: Pick<BillLineStatementSearch, 'group' | 'unit'>;
}

export function StatementStatus({ kind, view, search: { group, unit } }: StatementStatusProps) {
  const { lines, totals, missingSize, filled } = view;
  // The average is not a number when no line has a known amount. Where the formatter gives an
  // empty text, a dash stands in its place.
  const average = (which: 'rate' | 'price') => formatBillLineMoney(billLineAverageRate(totals, which)) || '—';
  const { rateTitle, priceTitle, valueTitle, amountTitle } = kind;
  // A movement keeps its quantities apart by kind of bill, so it gets no single quantity, average
  // or amount here. The average price also needs a value title and at least some price found.
  return (
    <>
      <span>
        {counted(lines.length, 'line')}
        {group && ` in ${counted(view.groups, `${groupLabel(group).toLowerCase()} group`)}`}
      </span>
      {kind.key !== 'movement' && (
        <>
          <span>Units {formatStockQuantity(totals.qty ?? 0, unit)}</span>
          {rateTitle && (
            <span>
              Avg. {rateTitle.toLowerCase()} {average('rate')}
            </span>
          )}
          {valueTitle && filled?.price?.found && (
            <span>
              Avg. {priceTitle.toLowerCase()} {average('price')}
            </span>
          )}
          <span>
            {amountTitle} {formatBillLineMoney(totals.amount ?? 0)}
          </span>
        </>
      )}
      <span>{stockUnitNotes[unit]}</span>
      {missingSize > 0 && <span className={styles.alert}>{missingSizeCount(missingSize)}</span>}
    </>
  );
}
