import { type BillLine, lineUnits, roundQuantity } from '@zarvo/bill-model/bill-line';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { QuickBillField } from '@zarvo/native-contract/books/quick-bill/quick-bill';
import { formatDate, formatMoney } from '@zarvo/values/format';
import { useState } from 'react';
import { keepFigure } from '~/entry/figure-keys';
import { twoDecimals } from '~/entry/grid-formats';
import { NumberCell } from '~/entry/number-cell';
import { fieldInputClass } from '~/kit/fields/field';
import { formatReportQuantity } from '~/kit/figures/formats';
import { hasModifier } from '~/kit/keyboard/key-event';
import { classNames } from '~/kit/theme/class-names';
import {
  type QuickBillEntry,
  quickProductTotal,
  quickStockAvailable,
  sellsExpired,
  stepUnits,
} from './lines';
import styles from './screen.module.css';

interface ItemRowProps {
  item: StockItem;
  entry: QuickBillEntry;
  /** The lines of the whole bill. */
  lines: readonly BillLine[];
  date: string;
  visible: ReadonlySet<QuickBillField>;
  begins: boolean;
  onUnits: (units: number) => void;
  onRate: (rate: number) => void;
}

export function ItemRow(props: ItemRowProps) {
  const { item, entry, lines, date, visible, begins, onUnits, onRate } = props;
  const total = quickProductTotal(lines, item.id);
  return (
    <li data-line={item.id} className={classNames(styles.item, entry.units > 0 && styles.sold)}>
      <div className={styles.name}>
        <strong>{item.name}</strong>
        <ItemFacts {...{ item, entry, lines, date, visible }} />
      </div>
      <UnitsField name={item.name} units={entry.units} begins={begins} onUnits={onUnits} />
      <span className={styles.rate}>
        Rate ₹
        <NumberCell
          inField
          cell="rate"
          label={`${item.name} rate including GST`}
          value={entry.rate}
          onValue={onRate}
        />
      </span>
      <span className={styles.total}>{total ? formatMoney(total) : ''}</span>
    </li>
  );
}

type FactsProps = Pick<ItemRowProps, 'item' | 'entry' | 'lines' | 'date' | 'visible'>;

function ItemFacts({ item, entry, lines, date, visible }: FactsProps) {
  const stock = quickStockAvailable(item, date);
  const isExpired = sellsExpired(lines, item.id, date);
  const short = roundQuantity(entry.units - (isExpired ? item.quantity_on_hand : stock));
  const lacks = [
    isExpired && ' · only expired stock is left',
    short > 0 && ` · ${formatReportQuantity(short)} short`,
  ].filter(Boolean);
  const batched = lines.filter(line => line.product_id === item.id && line.batch_number);
  return (
    <span className={styles.facts}>
      {(visible.has('stock') || lacks.length > 0) && (
        <span className={lacks.length || stock <= 0 ? styles.short : undefined}>
          Stock {formatReportQuantity(stock)}
          {lacks}
        </span>
      )}
      {visible.has('batch') && batched.length > 0 && (
        <span>Batch {batched.map(line => batchText(line, batched.length > 1)).join(', ')}</span>
      )}
      {visible.has('gst') && <span>GST {item.gst_rate}%</span>}
      {visible.has('mrp') && item.mrp !== 0 && <span>MRP {twoDecimals(item.mrp)}</span>}
    </span>
  );
}

function batchText(line: BillLine, isOneOfMany: boolean): string {
  const expiry = line.expiry && ` exp ${formatDate(line.expiry).replaceAll('-', '/')}`;
  return `${line.batch_number}${expiry}${isOneOfMany ? ` × ${formatReportQuantity(lineUnits(line))}` : ''}`;
}

interface UnitsFieldProps {
  name: string;
  units: number;
  begins: boolean;
  onUnits: (units: number) => void;
}

function UnitsField({ name, units, begins, onUnits }: UnitsFieldProps) {
  const [typed, setTyped] = useState('');
  // "2." and "2.0" stay as they are typed, until the units are changed in another way.
  const shown = (Number(typed) || 0) === units ? typed : String(units || '');
  const step = (by: 1 | -1) => onUnits(stepUnits(units, by));
  const change = (text: string) => {
    const digits = text.replace(/[^\d.]/g, '');
    const isWord = !digits && text.trim() !== '';
    if (isWord || digits.split('.').length > 2) return;
    setTyped(digits);
    onUnits(Number(digits) || 0);
  };
  return (
    <span className={styles.units}>
      <button
        type="button"
        tabIndex={-1}
        data-enter-skip=""
        aria-label={`One less ${name}`}
        disabled={units <= 0}
        onClick={() => step(-1)}
      >
        −
      </button>
      <input
        type="text"
        inputMode="decimal"
        autoComplete="off"
        placeholder="0"
        data-cell="units"
        aria-label={`${name} units`}
        data-autofocus={begins ? '' : undefined}
        className={fieldInputClass}
        value={shown}
        onFocus={({ target }) => target.select()}
        onChange={({ target }) => change(target.value)}
        onKeyDown={event => {
          keepFigure(event, '+-');
          if (!['+', '-'].includes(event.key) || hasModifier(event) || event.defaultPrevented) return;
          event.preventDefault();
          event.stopPropagation();
          step(event.key === '+' ? 1 : -1);
        }}
      />
      <button
        type="button"
        tabIndex={-1}
        data-enter-skip=""
        aria-label={`One more ${name}`}
        onClick={() => step(1)}
      >
        +
      </button>
    </span>
  );
}
