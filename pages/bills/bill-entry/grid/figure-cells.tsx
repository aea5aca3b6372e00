import { isInwardType, lineUnits } from '@zarvo/bill-model/bill-line';
import { setChargeAmount, setLineGstRate } from '@zarvo/bill-model/line-changes';
import { lineRate, lineShownAmount } from '@zarvo/bill-model/line-figures';
import type { ReactNode } from 'react';
import { GRID_NUMBER_SELECT_CLASS, GRID_NUMBER_TEXT_CLASS, GRID_TEXT_CLASS } from '~/entry/grid-cells';
import { formatGridAmount, formatGridQuantity } from '~/entry/grid-formats';
import { NumberCell } from '~/entry/number-cell';
import { classNames } from '~/kit/theme/class-names';
import { LineFigure, type LineFigureKey } from '../../line-figure';
import { type CellProps, cellLabel } from './cells';
import styles from './cells.module.css';

// The figures of a line.

/** The text of a quantity whose 0 is worth reading. */
export const quantityText = (quantity: number): string => formatGridQuantity(quantity) || '0';

function numberText(text: string, className?: string, title?: string): ReactNode {
  return (
    <span className={classNames(GRID_NUMBER_TEXT_CLASS, className)} title={title}>
      {text}
    </span>
  );
}

/** How a figure looks in a line that sells more than there is. */
function shortLook({ line, stock, settings }: CellProps): { className?: string | undefined; title?: string } {
  const isShort = !isInwardType(settings.docType) && lineUnits(line) > stock;
  return isShort ? { className: styles.alert, title: 'More than the stock on hand' } : {};
}

export function stockCell(props: CellProps): ReactNode {
  const { className, title } = shortLook(props);
  return numberText(quantityText(props.stock), className, title);
}

export function mrpCell({ line, settings }: CellProps): ReactNode {
  return numberText(formatGridAmount(settings.masters.get(line.product_id)?.mrp ?? 0));
}

export function typedCell(figure: LineFigureKey): (props: CellProps) => ReactNode {
  return props => (
    <LineFigure
      figure={figure}
      line={props.line}
      tax={props.settings.tax}
      label={cellLabel(props)}
      onChange={change => props.settings.sheet.updateLine(props.line.id, change)}
      {...(figure === 'units' && shortLook(props))}
    />
  );
}

const typedCases = typedCell('cases');
const typedUnits = typedCell('units');

export function casesCell(props: CellProps): ReactNode {
  return props.line.pieces_per_case > 1 && typedCases(props);
}

export function unitsCell(props: CellProps): ReactNode {
  return props.line.calculation_mode === 'amount'
    ? numberText('—', undefined, 'Recorded as an amount without stock movement')
    : typedUnits(props);
}

export function amountCell({ line, settings }: CellProps): ReactNode {
  return numberText(formatGridAmount(lineShownAmount(line, settings.tax)), styles.strong);
}

export function gstCell(props: CellProps): ReactNode {
  const { line, settings } = props;
  const { sheet, docType, gstRates } = settings;
  const isTyped = docType !== 'SIN' && line.calculation_mode !== 'amount' && gstRates.length > 0;
  if (!isTyped) return numberText(quantityText(line.gst_rate));
  return (
    <RateSelect
      {...props}
      onRate={rate => sheet.updateLine(line.id, (before, tax) => setLineGstRate(before, rate, tax))}
    />
  );
}

/** The rates of GST to choose from, with the line's own. */
function RateSelect({ onRate, ...props }: CellProps & { onRate: (rate: number) => void }) {
  const { line, settings } = props;
  const { docType, gstRates } = settings;
  // A supplier may charge none on goods that have a rate: one under composition never does.
  const isOurs = docType === 'SIN' || docType === 'SR';
  const offered = isOurs ? gstRates.filter(rate => rate > 0) : gstRates;
  const rates = [...new Set([...offered, line.gst_rate])].sort((a, b) => a - b);
  return (
    <select
      data-cell="gst"
      aria-label={cellLabel(props)}
      className={GRID_NUMBER_SELECT_CLASS}
      value={line.gst_rate}
      onChange={({ target }) => onRate(Number(target.value))}
    >
      {rates.map(rate => (
        <option key={rate} value={rate}>
          {quantityText(rate)}
        </option>
      ))}
    </select>
  );
}

/** The cell for a charge's GST rate. With another rate the charge keeps the amount that is shown. */
export function chargeGstCell(props: CellProps): ReactNode {
  const { line, settings } = props;
  const { sheet } = settings;
  if (line.line_type !== 'ADDG') return line.gst_rate ? numberText(quantityText(line.gst_rate)) : null;
  return (
    <RateSelect
      {...props}
      onRate={gst_rate =>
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
