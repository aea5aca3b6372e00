import { isInwardType, lineUnits } from '@zarvo/bill-model/bill-line';
import { stageAmount, stagePercent } from '@zarvo/bill-model/discounts';
import {
  setChargeAmount,
  setDiscountAmount,
  setDiscountPercent,
  setLineCases,
  setLineGstRate,
  setLineInclusiveRate,
  setLineRate,
  setLineTotal,
  setLineUnits,
} from '@zarvo/bill-model/line-changes';
import { lineGross, lineRate, lineShownAmount } from '@zarvo/bill-model/line-figures';
import type { ReactNode } from 'react';
import { GRID_NUMBER_SELECT_CLASS, GRID_NUMBER_TEXT_CLASS, GRID_TEXT_CLASS } from '~/entry/grid-cells';
import { formatGridAmount, formatGridPercent, formatGridQuantity } from '~/entry/grid-formats';
import { NumberCell } from '~/entry/number-cell';
import { classNames } from '~/kit/theme/class-names';
import { type CellProps, cellLabel } from './cells';
import styles from './cells.module.css';

// The figures of a line.

/** A quantity of which 0 is worth reading. */
export const quantityText = (quantity: number): string => formatGridQuantity(quantity) || '0';

function numberText(text: string, className?: string, title?: string): ReactNode {
  return (
    <span className={classNames(GRID_NUMBER_TEXT_CLASS, className)} title={title}>
      {text}
    </span>
  );
}

export function stockCell({ line, stock, settings }: CellProps): ReactNode {
  const isShort = !isInwardType(settings.docType) && lineUnits(line) > stock;
  return isShort
    ? numberText(quantityText(stock), styles.alert, 'More than the stock on hand')
    : numberText(quantityText(stock));
}

export function mrpCell({ line, settings }: CellProps): ReactNode {
  return numberText(formatGridAmount(settings.masters.get(line.product_id)?.mrp ?? 0));
}

export function casesCell(props: CellProps): ReactNode {
  const { line, settings } = props;
  if (line.pieces_per_case <= 1) return null;
  const { sheet } = settings;
  return (
    <NumberCell
      cell="cases"
      label={cellLabel(props)}
      format={formatGridQuantity}
      value={line.conversion_basis === 'cases' ? line.case_quantity : 0}
      onValue={cases =>
        sheet.updateLine(line.id, (before, tax) =>
          cases > 0 ? setLineCases(before, cases, tax) : setLineUnits(before, before.quantity, tax),
        )
      }
    />
  );
}

export function unitsCell(props: CellProps): ReactNode {
  const { line, settings } = props;
  if (line.calculation_mode === 'amount') {
    return numberText('—', undefined, 'Recorded as an amount without stock movement');
  }
  const { sheet } = settings;
  return (
    <NumberCell
      cell="units"
      label={cellLabel(props)}
      format={formatGridQuantity}
      value={lineUnits(line)}
      onValue={units => sheet.updateLine(line.id, (before, tax) => setLineUnits(before, units, tax))}
    />
  );
}

export function inclusiveRateCell(props: CellProps): ReactNode {
  const { line, settings } = props;
  const { sheet } = settings;
  return (
    <NumberCell
      cell="incl"
      label={cellLabel(props)}
      disabled={line.calculation_mode === 'amount'}
      value={line.included_unit_price}
      onValue={rate => sheet.updateLine(line.id, (before, tax) => setLineInclusiveRate(before, rate, tax))}
    />
  );
}

export function rateCell(props: CellProps): ReactNode {
  const { line, settings } = props;
  const { sheet } = settings;
  return (
    <NumberCell
      cell="rate"
      label={cellLabel(props)}
      disabled={line.calculation_mode === 'amount'}
      value={lineRate(line, settings.tax)}
      onValue={rate => sheet.updateLine(line.id, (before, tax) => setLineRate(before, rate, tax))}
    />
  );
}

export function grossCell(props: CellProps): ReactNode {
  const { line, settings } = props;
  const { sheet } = settings;
  return (
    <NumberCell
      cell="gross"
      label={cellLabel(props)}
      className={line.calculation_mode === 'line_total' ? styles.fixed : undefined}
      value={lineGross(line, settings.tax)}
      emptyIsNull
      onValue={total => sheet.updateLine(line.id, (before, tax) => setLineTotal(before, total, tax))}
    />
  );
}

export function discountPercentCell(props: CellProps): ReactNode {
  const { line, settings } = props;
  const { sheet } = settings;
  return (
    <NumberCell
      cell="disc"
      label={cellLabel(props)}
      format={formatGridPercent}
      problem={line.discount_error}
      value={stagePercent(line)}
      onValue={percent =>
        sheet.updateLine(line.id, (before, tax) => setDiscountPercent(before, percent, tax))
      }
    />
  );
}

/** The amount of a discount stage: the first one, or the special discount after it. */
export function discountAmountCell(props: CellProps, stage = 0): ReactNode {
  const { line, settings, column } = props;
  const { sheet } = settings;
  return (
    <NumberCell
      cell={column.key}
      label={cellLabel(props)}
      problem={line.discount_error}
      value={stageAmount(line, stage)}
      onValue={amount =>
        sheet.updateLine(line.id, (before, tax) => setDiscountAmount(before, amount, tax, stage))
      }
    />
  );
}

export function amountCell({ line, settings }: CellProps): ReactNode {
  return numberText(formatGridAmount(lineShownAmount(line, settings.tax)), styles.strong);
}

export function chargeAmountCell(props: CellProps): ReactNode {
  const { line, settings } = props;
  const { sheet } = settings;
  return (
    <NumberCell
      cell="amount"
      label={cellLabel(props)}
      value={lineRate(line, settings.tax)}
      onValue={amount => sheet.updateLine(line.id, (before, tax) => setChargeAmount(before, amount, tax))}
    />
  );
}

export function gstCell(props: CellProps): ReactNode {
  const { line, settings } = props;
  const { sheet, docType, gstRates } = settings;
  const isTyped = docType !== 'SIN' && line.calculation_mode !== 'amount' && gstRates.length > 0;
  if (!isTyped) return numberText(quantityText(line.gst_rate));
  const rates = [...new Set([...gstRates.filter(rate => rate > 0), line.gst_rate])].sort((a, b) => a - b);
  return (
    <select
      data-cell="gst"
      aria-label={cellLabel(props)}
      className={GRID_NUMBER_SELECT_CLASS}
      value={line.gst_rate}
      onChange={({ target }) =>
        sheet.updateLine(line.id, (before, tax) => setLineGstRate(before, Number(target.value), tax))
      }
    >
      {rates.map(rate => (
        <option key={rate} value={rate}>
          {quantityText(rate)}
        </option>
      ))}
    </select>
  );
}

/** The amount shown stays when a charge gets another rate. */
export function chargeGstCell(props: CellProps): ReactNode {
  const { line, settings } = props;
  const { sheet } = settings;
  if (line.line_type !== 'ADDG') return line.gst_rate ? numberText(quantityText(line.gst_rate)) : null;
  return (
    <NumberCell
      cell="gst"
      label={cellLabel(props)}
      format={formatGridQuantity}
      value={line.gst_rate}
      onValue={gst_rate =>
        sheet.updateLine(line.id, (before, tax) =>
          setChargeAmount({ ...before, gst_rate }, lineRate(before, tax), tax),
        )
      }
    />
  );
}

export function agreedRateCell(props: CellProps): ReactNode {
  const { line, settings } = props;
  return (
    <NumberCell
      cell="agreed"
      label={cellLabel(props)}
      value={line.agreed_unit_price}
      onValue={agreed_unit_price =>
        settings.sheet.updateLine(line.id, before => ({ ...before, agreed_unit_price }))
      }
    />
  );
}

export function codeCell({ line }: CellProps): ReactNode {
  return <span className={GRID_TEXT_CLASS}>{line.sku}</span>;
}
