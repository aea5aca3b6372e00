import { isEmptyCharge, isInwardType } from '@zarvo/bill-model/bill-line';
import { CHARGE_TYPE_OPTIONS } from '@zarvo/bill-model/item-line';
import { setChargeType } from '@zarvo/bill-model/line-changes';
import { GRID_CELL_CLASS, GRID_SELECT_CLASS } from '~/entry/grid-cells';
import { TextCell } from '~/entry/text-cell';
import { Lookup } from '~/kit/choose/lookup';
import { classNames } from '~/kit/theme/class-names';
import type { ItemOption } from '../../item-option';
import { type CellProps, cellLabel } from './cells';
import styles from './cells.module.css';
import { CHARGE_COLUMNS, PURCHASE_ITEM_COLUMNS, SALE_ITEM_COLUMNS } from './item-columns';

const ITEM_PANEL_PX = 860;
const CHARGE_PANEL_PX = 620;

export function ItemCell(props: CellProps) {
  const { line, number, stray, settings } = props;
  const { sheet, docType, typeMissing, addNew } = settings;
  const inward = isInwardType(docType);
  const pick = ({ item }: ItemOption) => {
    sheet.pickItem(line.id, item);
    settings.goPast(line.id, 'item');
  };
  return (
    <Lookup
      id={`bill-item-${line.id}`}
      data-cell="item"
      aria-label={cellLabel(props)}
      aria-invalid={stray || undefined}
      className={classNames(GRID_CELL_CLASS, styles.strong)}
      options={settings.itemOptions}
      columns={inward ? PURCHASE_ITEM_COLUMNS : SALE_ITEM_COLUMNS}
      panelWidth={ITEM_PANEL_PX}
      loading={settings.itemsLoading}
      disabled={typeMissing && !line.product_id}
      placeholder={line.product_id ? '' : itemPlaceholder(number, typeMissing)}
      value={line.product_id}
      label={line.name}
      onSelect={pick}
      onRefresh={settings.refreshLookups}
      onAddNew={text => addNew({ field: 'line', line: line.id }, text)}
      addNewLabel="New item"
      elsewhere={settings.itemElsewhere}
    />
  );
}

function itemPlaceholder(number: number, typeMissing: boolean): string {
  if (typeMissing) return 'Choose the bill type first';
  return number === 1 ? 'Type item name or code (F2 lists all)' : '';
}

/**
 * The cell for what is added to the bill or taken off it: chosen from the charges, or only named on a bill saved
 * without one.
 */
export function ChargeCell(props: CellProps) {
  const { line, number, settings } = props;
  const { sheet, chargeOptions, itemsLoading } = settings;
  if (line.product_id) return <ItemCell {...props} />;
  if (isEmptyCharge(line)) {
    return (
      <Lookup
        id={`bill-item-${line.id}`}
        data-cell="item"
        aria-label={`Charge, line ${number}`}
        className={classNames(GRID_CELL_CLASS, styles.strong)}
        options={chargeOptions}
        columns={CHARGE_COLUMNS}
        panelWidth={CHARGE_PANEL_PX}
        loading={itemsLoading}
        mustChoose
        placeholder={
          chargeOptions.length || itemsLoading
            ? 'Type a charge (F2 lists all)'
            : 'No charges: set them up in Setup Stock N'
        }
        value={line.product_id}
        label={line.name}
        onSelect={({ item }) => {
          sheet.pickItem(line.id, item);
          settings.goPast(line.id, 'item');
        }}
        onRefresh={settings.refreshLookups}
      />
    );
  }
  return (
    <span className={styles.pair}>
      <select
        data-cell="item"
        aria-label={`Charge type, line ${number}`}
        className={classNames(GRID_SELECT_CLASS, styles.narrow)}
        value={line.line_type}
        onChange={({ target }) => {
          const type = CHARGE_TYPE_OPTIONS.find(({ value }) => value === target.value)?.value;
          if (type) sheet.updateLine(line.id, (before, tax) => setChargeType(before, type, tax));
        }}
      >
        {CHARGE_TYPE_OPTIONS.map(({ value, label }) => (
          <option key={value} value={value}>
            {label}
          </option>
        ))}
      </select>
      <TextCell
        cell="item"
        label={`Charge name, line ${number}`}
        placeholder="Charge or discount name"
        value={line.name}
        onText={name => sheet.updateLine(line.id, before => ({ ...before, name }))}
      />
    </span>
  );
}
