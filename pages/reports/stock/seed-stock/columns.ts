/*
 * Describes the columns of the seed stock register, for the screen and for paper. The keys match
 * the names under `text` and `figures` in `SeedStockLine`, apart from the variety, which reads the
 * line's name. The chosen unit changes how stocks are written, not their values, because the model
 * has converted them before they arrive here. The table therefore has to be built anew when the
 * unit changes.
 */
import { blankZero, formatReportQuantity, formatThreeDecimals } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, serialColumn, textColumn } from '~/kit/report/list-columns';
import type { ReportLine } from '~/kit/report/report-view';
import type { SeedStockSearch, seedStockOptionalColumns } from './route';

/**
 * The optional keys come from the route, so a column added there belongs to this type too. The
 * keys written out here are the columns that cannot be hidden.
 */
type Key =
  | (typeof seedStockOptionalColumns)[number]
  | 'crop'
  | 'date'
  | 'supplier'
  | 'item'
  | 'opening'
  | 'inward'
  | 'outward'
  | 'closing';

export function formatSeedQuantity(quantity: number, units: SeedStockSearch['units']): string {
  return units === 'units' ? formatReportQuantity(quantity) : formatThreeDecimals(quantity);
}

export function seedStockColumns(units: SeedStockSearch['units']): ColumnTable<ReportLine, Key> {
  const ofLot = (title: string, paper: string) =>
    textColumn(title, '6rem', {
      muted: true,
      phone: 'late',
      paper: { title: paper, kind: 'code' },
    });
  // The formatter holds on to `units` from the call, and the paper title falls back to the one on
  // the screen.
  const quantity = (title: string, paper = title) =>
    figureColumn(title, figure => formatSeedQuantity(figure, units), {
      width: '5.75rem',
      paper: { title: paper },
    });
  // These figures tell what was received and do not follow the chosen unit. Entries without them
  // count as 0 in the model, hence the wrapper for zeros.
  const received = (title: string, paper: string, width: string, format = formatReportQuantity) =>
    figureColumn(title, blankZero(format), { width, paper: { title: paper } });
  return {
    serial: serialColumn(),
    crop: textColumn('Crop Name', '9rem', { paper: { minEm: 8, maxEm: 12 } }),
    date: textColumn('Date', '5.75rem', { paper: { title: 'Date of Stock Recd', kind: 'code' } }),
    supplier: textColumn('Company & Distributor', 'minmax(10rem, 1fr)', {
      fill: true,
      paper: { title: 'Name of the Company & Distributor' },
    }),
    item: {
      title: 'Variety',
      width: '10rem',
      // The line has no `item` among its texts; its `name` is the product name or, where that is
      // blank, the item name.
      text: line => line.name,
      paper: { title: 'Name of the Variety', minEm: 10, maxEm: 16 },
    },
    lot: ofLot('Lot No.', 'Lot No.'),
    mfg: ofLot('Mfg.', 'Mfg. Date'),
    exp: ofLot('Exp.', 'Exp. Date'),
    packets: received('Packets', 'Total Packets', '4.5rem'),
    packing: textColumn('Packing', '5rem', { muted: true, paper: { title: 'Packing Size', kind: 'code' } }),
    grams: received('Grams', 'Total in Grams', '5.75rem'),
    kgs: received('Kgs', 'Total in Kgs', '5.75rem', formatThreeDecimals),
    // Opening and closing stock have no total: the closing of one line is the opening of the next.
    opening: { ...quantity('Opening', 'Opening Stock'), summed: false, redBelowZero: true },
    inward: quantity('Received'),
    outward: quantity('Sales'),
    closing: { ...quantity('Closing'), summed: false, bold: true, redBelowZero: true, phone: 'main' },
  };
}
