/*
 * Draws one charge read from the bill as a row where it is matched to a charge of the books and
 * its amount corrected. The row holds no state: the line comes in with the entry, and a choice or
 * a new amount goes out through setEntryLine or changeEntryLine under the entry's id. Without a
 * line the row stands open with only the select. A charge that is taken as a stock item shows the
 * item's name in place of the select, and its amount is then the line's total.
 */
import { isChargeLine } from '@zarvo/bill-model/bill-line';
import type { ReadChargeEntry } from '@zarvo/bill-model/bill-read/read-entries';
import { chargeLineFromRead, chargeReadAsItem } from '@zarvo/bill-model/bill-read/read-lines';
import { setChargeAmount, setLineTotal } from '@zarvo/bill-model/line-changes';
import { lineGross, lineRate } from '@zarvo/bill-model/line-figures';
import { memo } from 'react';
import { formatGridQuantity, twoDecimals } from '~/entry/grid-formats';
import { NumberCell } from '~/entry/number-cell';
import { Select } from '~/kit/fields/select';
import { changeEntryLine, setEntryLine } from './change-bill';
import type { ReadLinesContext } from './lines-context';
import { PrintedEntry } from './printed-entry';
import styles from './read-lines.module.css';

const CHARGE_KIND_WORDS = { ADD: 'add', ADDG: 'add with GST', LESS: 'less' } as const;

interface ReadChargeRowProps {
  entry: ReadChargeEntry;
  context: ReadLinesContext;
}

/** What the bill adds or takes off, and by which charge of the books. */
export const ReadChargeRow = memo(function ReadChargeRow({ entry, context }: ReadChargeRowProps) {
  const { id, read, line, skipped } = entry;
  const { label, kind, amount, gst_rate } = read;
  const { tax, masters, chargeOptions, gstRates } = context;
  const name = label || 'the charge';
  // ADDG with a gst_rate of 18 puts " + GST 18%" after the amount; a rate of 0 puts nothing there.
  const withGst = kind === 'ADDG' && gst_rate > 0 ? ` + GST ${formatGridQuantity(gst_rate)}%` : '';
  // False while there is no line, so an unmatched charge gets the select even if chargeReadAsItem
  // would take it as an item.
  const isItem = line !== null && (!isChargeLine(line) || chargeReadAsItem(read));
  // The writer must go with the figure in the amount cell: setLineTotal with lineGross,
  // setChargeAmount with lineRate. Changing one without the other would make the cell show one
  // figure and write another.
  const setAmount = isItem ? setLineTotal : setChargeAmount;
  const choose = (charge: string) => {
    // The picked charge replaces the one that was read, and item_id is emptied so that the copy
    // names a charge alone; the read itself stays as it was.
    const chosen = { ...read, charge_id: charge, item_id: '' };
    // The empty option sends null in place of a line, and a row without a line is open again.
    setEntryLine(id, charge ? chargeLineFromRead(id, chosen, masters, tax, gstRates) : null);
  };
  return (
    <PrintedEntry
      id={id}
      skipped={skipped}
      isOpen={!line}
      name={label || 'Charge'}
      facts={[`${CHARGE_KIND_WORDS[kind]} ${twoDecimals(Math.abs(amount))}${withGst}`]}
      note={read.note}
    >
      <div className={styles.charge}>
        {isItem ? (
          <span className={styles.chargeItem}>{masters.get(line.product_id)?.name ?? line.name}</span>
        ) : (
          <Select
            id={`read-item-${id}`}
            data-cell="item"
            aria-label={`Charge for ${name}`}
            required
            options={[
              { value: '', label: 'Choose the charge' },
              ...chargeOptions.map(option => ({ value: option.value, label: option.label })),
            ]}
            value={line?.product_id ?? ''}
            onValueChange={choose}
          />
        )}
        {line && (
          <NumberCell
            id={`read-amount-${id}`}
            inField
            cell="amount"
            label={`Amount of ${name}`}
            value={isItem ? lineGross(line, tax) : lineRate(line, tax)}
            onValue={value => changeEntryLine(id, before => setAmount(before, value, tax))}
          />
        )}
        {line && (isItem || line.line_type === 'ADDG') && (
          <span className={styles.facts}>GST {formatGridQuantity(line.gst_rate) || '0'}%</span>
        )}
      </div>
    </PrintedEntry>
  );
});
