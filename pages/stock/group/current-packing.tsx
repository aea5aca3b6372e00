import { batchLabel, formatBatchDate } from '@zarvo/values/batch-dates';
import { titleCaseItemName } from '@zarvo/values/item-name';
import { formatReportAmount, formatReportQuantity } from '~/kit/figures/formats';
import { KeyedText } from '~/kit/keyboard/key-hint';
import { keyText } from '~/runtime/keyboard/key-text';
import type { GroupPackingRow } from './packing-rows';
import styles from './screen.module.css';

const OTHER_SIZES =
  'Other sizes are made in Packings (3 B), before the product: what is typed here is lost on the way.';

interface CurrentPackingProps {
  row: GroupPackingRow | undefined;
  groupName: string;
  gstRate: string;
}

/** The line under the grid: what the books know of the packing that the user is at. */
export function CurrentPacking({ row, groupName, gstRate }: CurrentPackingProps) {
  const onHand = row?.saved?.quantity_on_hand ?? 0;
  const name = row && (row.packing_label || row.saved) && titleCaseItemName(groupName, row.packing_label);
  return (
    <div aria-live="polite" className={styles.current}>
      {row && (
        <>
          <strong>{name || 'New packing'}</strong>
          <span>GST {gstRate ? `${gstRate}%` : '—'}</span>
          {row.mrp > 0 && <span>MRP {formatReportAmount(row.mrp)}</span>}
          <span>
            On hand{' '}
            <b className={onHand < 0 ? styles.shortStock : undefined}>{formatReportQuantity(onHand)}</b>
          </span>
          <Batches row={row} />
          {!row.packing_label && !row.saved && (
            <span>
              <KeyedText>{OTHER_SIZES}</KeyedText>
            </span>
          )}
        </>
      )}
    </div>
  );
}

function Batches({ row: { saved } }: { row: GroupPackingRow }) {
  if (!saved) return null;
  if (!saved.batches.length) return <span>No batches ({keyText('openingStock')} opening stock)</span>;
  return (
    <>
      <span>Batches</span>
      {saved.batches.map(({ id, number, expiry_date, closing_stock }) => (
        <span key={id}>
          {batchLabel(number)}
          {expiry_date && ` exp ${formatBatchDate(expiry_date)}`} · {formatReportQuantity(closing_stock)}
        </span>
      ))}
    </>
  );
}
