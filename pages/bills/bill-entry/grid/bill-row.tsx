import type { BillColumn } from '@zarvo/bill-model/bill-columns';
import { isBlankLine, isChargeLine, isEmptyLine, linkedUnits } from '@zarvo/bill-model/bill-line';
import { capitalised } from '@zarvo/values/format';
import { memo, type ReactNode } from 'react';
import { EntryGridRow, type GridLayout } from '~/entry/entry-grid';
import { GRID_CELL_CLASS, GRID_SELECT_CLASS } from '~/entry/grid-cells';
import { formatGridQuantity } from '~/entry/grid-formats';
import { TextCell } from '~/entry/text-cell';
import { focusField } from '~/kit/keyboard/enter-navigation';
import { isPlainEnter } from '~/kit/keyboard/key-event';
import { classNames } from '~/kit/theme/class-names';
import { batchCell, expiryCell, manufacturedCell } from './batch-cell';
import { type CellProps, cellLabel, type LineView } from './cells';
import styles from './cells.module.css';
import {
  agreedRateCell,
  amountCell,
  casesCell,
  chargeGstCell,
  codeCell,
  gstCell,
  mrpCell,
  stockCell,
  typedCell,
  unitsCell,
} from './figure-cells';
import { GodownCell } from './godown-cell';
import { ChargeCell, ItemCell } from './item-cell';
import { otherBatchText, waitingGoodsText } from './linked-goods';
import { OriginalCell } from './original-cell';

type Cells = Readonly<Record<string, (props: CellProps) => ReactNode>>;

const BLANK_CELLS: Cells = { item: props => <ItemCell {...props} /> };

const CHARGE_CELLS: Cells = {
  code: codeCell,
  item: props => <ChargeCell {...props} />,
  amount: typedCell('amount'),
  gst: chargeGstCell,
  batch: billCategoryCell,
};

const ITEM_CELLS: Cells = {
  code: codeCell,
  item: props => <ItemCell {...props} />,
  ref: props => <OriginalCell {...props} />,
  godown: godownCell,
  stock: stockCell,
  mrp: mrpCell,
  cases: casesCell,
  units: unitsCell,
  incl: typedCell('incl'),
  rate: typedCell('rate'),
  gross: typedCell('gross'),
  disc: typedCell('disc'),
  discAmt: typedCell('discAmt'),
  disc2: typedCell('disc2'),
  amount: amountCell,
  gst: gstCell,
  batch: batchCell,
  mfg: manufacturedCell,
  exp: expiryCell,
  dc: goodsCell,
  agreed: agreedRateCell,
  delivery: deliveryCell,
};

interface BillRowProps extends LineView {
  layout: GridLayout<BillColumn>;
  onRemove: (id: string) => void;
}

/** A line of the bill. It is drawn anew only when what it shows has changed, however many lines the bill has. */
export const BillRow = memo(function BillRow({ layout, onRemove, ...view }: BillRowProps) {
  const { line, number } = view;
  const charge = isChargeLine(line);
  const cells = isBlankLine(line) ? BLANK_CELLS : charge ? CHARGE_CELLS : ITEM_CELLS;
  return (
    <EntryGridRow
      layout={layout}
      id={line.id}
      number={number}
      blank={isEmptyLine(line)}
      muted={charge}
      cell={column => cells[column.key]?.({ ...view, column })}
      onRemove={onRemove}
    />
  );
});

function godownCell(props: CellProps): ReactNode {
  const { godowns } = props.settings;
  return godowns && props.line.calculation_mode !== 'amount' && <GodownCell godowns={godowns} {...props} />;
}

/** The cell that tells which of the bills of a multi-book sale the charge goes on. */
function billCategoryCell({ line, number, settings }: CellProps): ReactNode {
  const { sheet, multiKey, allowedCategories, categories } = settings;
  if (!multiKey) return null;
  // None at all stand for every category.
  const offered = allowedCategories.length ? allowedCategories : Object.keys(categories);
  return (
    <select
      data-cell="batch"
      aria-label={`Bill category, line ${number}`}
      className={GRID_SELECT_CLASS}
      value={line.category_id}
      onChange={({ target }) =>
        sheet.updateLine(line.id, before => ({ ...before, category_id: target.value }))
      }
      onKeyDown={event => {
        // Until one is chosen, Enter shows the choices, where it would otherwise go on through the grid.
        if (line.category_id || !isPlainEnter(event)) return;
        event.preventDefault();
        focusField(event.currentTarget);
      }}
    >
      <option value="">Category…</option>
      {offered.map(id => (
        <option key={id} value={id}>
          {categories[id] || id}
        </option>
      ))}
    </select>
  );
}

function goodsCell({ line, number, openGoods: waiting, settings }: CellProps): ReactNode {
  if (line.calculation_mode === 'amount') return null;
  const linked = linkedUnits(line);
  const otherBatch = otherBatchText(line, settings.waitingGoods.get(line.product_id) ?? []);
  return (
    <button
      type="button"
      data-cell="dc"
      data-enter-skip=""
      aria-label={`Goods already received, line ${number}`}
      className={classNames(
        GRID_CELL_CLASS,
        styles.button,
        linked > 0 && styles.stocked,
        (waiting > 0 || otherBatch) && styles.alert,
      )}
      title={waiting ? waitingGoodsText(waiting) : capitalised(otherBatch) || undefined}
      onClick={() => settings.showGoods(line.id)}
      onKeyDown={event => {
        // Enter presses this button, where it would otherwise go on through the grid.
        if (!isPlainEnter(event)) return;
        event.preventDefault();
        settings.showGoods(line.id);
      }}
    >
      {formatGridQuantity(linked) || (waiting ? `Link ${formatGridQuantity(waiting)}` : 'Link')}
    </button>
  );
}

function deliveryCell(props: CellProps): ReactNode {
  const { line, settings } = props;
  return (
    <TextCell
      cell="delivery"
      label={cellLabel(props)}
      value={line.delivery_reference}
      onText={delivery_reference =>
        settings.sheet.updateLine(line.id, before => ({ ...before, delivery_reference }))
      }
    />
  );
}
