import { formatCount } from '~/kit/figures/formats';
import { type FigureColumn, figureColumn, textColumn } from '~/kit/report/list-columns';
import type { ReportGroup, ReportLine } from '~/kit/report/report-view';
import type { StockFigureKey, StockUnit } from './stock-choices';
import styles from './stock-columns.module.css';
import { formatStockQuantity } from './stock-figures';

interface StockColumnChoices {
  unit: StockUnit;
  /** Returns have columns of their own. */
  returns: boolean;
}

/** The figures of an item over a period, as every statement of stock has them. */
export function stockStatementColumns({
  unit,
  returns,
}: StockColumnChoices): Record<StockFigureKey, FigureColumn<ReportLine>> {
  // The three decimals of litres and tonnes need more room: a figure is never cut.
  const width = unit === 'units' ? '5.25rem' : '7.5rem';
  const figure = (title: string, paper: string, more: Partial<FigureColumn<ReportLine>> = {}) =>
    figureColumn(title, quantity => formatStockQuantity(quantity, unit), {
      width,
      isBlank: (line, key) => line.figures[key] === undefined,
      paper: { title: paper },
      ...more,
    });
  return {
    opening: figure('Opening', 'Op.Stock'),
    purchases: figure('Purchases', 'Purchases', { shown: returns }),
    salesReturns: figure('Sales ret.', 'Sal.Ret', { shown: returns }),
    inward: figure('Inward', 'Inward', { shown: !returns }),
    total: figure('Total', 'Total', { redBelowZero: true }),
    sales: figure('Sales', 'Sales', { shown: returns }),
    purchaseReturns: figure('Pur. ret.', 'Pur.Ret', { shown: returns }),
    damage: figure('Damage', 'Dmg/Lkg', { shown: returns }),
    outward: figure('Outward', 'Outward', { shown: !returns }),
    closing: figure('Closing', 'Cl.Stock', { bold: true, redBelowZero: true, phone: 'main' }),
  };
}

export function manufacturerColumn(shown: boolean) {
  return textColumn('Manufacturer', 'minmax(8.5rem, 0.6fr)', {
    shown,
    muted: true,
    phone: 'late',
    paper: { title: 'Company', minEm: 6, maxEm: 11 },
  });
}

/** The look of a line that only tells more of the one above: it stands under that one's name. */
export function partClass({ partOf }: ReportLine): string | undefined {
  return partOf === undefined ? undefined : styles.indented;
}

/** What the heading of a group of items has beside its name. */
export const belowZeroSum = { belowZero: (line: ReportLine) => line.figures.belowZero ?? 0 };

/** The heading of a group: its name with how many items it has, and how many of them are below zero. */
export function stockGroupCell({ label, count, figures }: ReportGroup) {
  return (
    <>
      {label}{' '}
      <span className={styles.count}>
        ({formatCount(count)}
        {Boolean(figures.belowZero) && (
          <>
            , <span className={styles.belowZero}>{formatCount(figures.belowZero ?? 0)} below zero</span>
          </>
        )}
        )
      </span>
    </>
  );
}

export function stockLineClass({ figures, partOf, hidden }: ReportLine): string | undefined {
  if (partOf !== undefined || hidden?.detail) return styles.part;
  return figures.belowZero ? styles.belowZero : undefined;
}
