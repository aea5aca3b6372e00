import { PRINTED_GST_RATES } from '@zarvo/values/gst-rates';
import { addsUp, besideRate, factorBetween } from './arithmetic';
import { rateInRow } from './gst-rates';
import { lineFigures, otherColumns, type PrintedTable } from './roles';
import type { TableRow } from './table-rows';

// Small billing programs print rates without GST and amounts with it, and some the other way round. Whoever takes both
// for the same finds a quantity that makes the line add up, and it's wrong.

/** Where GST is: on the same side of the rates as of the amounts, or in one of them alone. */
export type TaxSides = 'same' | 'in the amounts' | 'in the rates';

/** Two paise a line, since each half of its GST is rounded by itself. */
const SLACK = 2;

/** Settles it for a whole bill, before any of its figures is mended; `taxes` is what its GST may be, in paise. */
export function settleTaxSides(tables: PrintedTable[], taxes: number[]): TaxSides {
  const lines = tables.flatMap(table =>
    table.rows.map(row => {
      const figures = lineFigures(row, table.roles);
      const { slack } = table.roles;
      const taxFactor = addsUp(figures, slack) ? 1 : factorBetween(figures, slack);
      return { ...figures, taxFactor, isUntaxed: printedRate(row, table, figures.amount) === 0 };
    }),
  );
  for (const sides of ['in the amounts', 'in the rates'] as const) {
    const taxed = lines.flatMap(({ amount, taxFactor }) =>
      taxFactor && isOn(sides, taxFactor) ? Math.abs(amount - besideRate({ amount, taxFactor })) : [],
    );
    const between = taxed.reduce((sum, tax) => sum + tax, 0);
    const isWhole = taxes.some(tax => Math.abs(tax - between) <= SLACK * lines.length);
    // What bears no GST is the same on both sides.
    const others = lines.filter(({ taxFactor, isUntaxed }) => taxFactor === 1 && !isUntaxed);
    // One line alone could as well have a quantity that was misread.
    const isMost = taxed.length > others.length && (taxed.length > 1 || taxes.length === 0);
    if (taxed.length && (isWhole || isMost)) return sides;
  }
  return 'same';
}

function isOn(sides: TaxSides, taxFactor: number): boolean {
  return sides === 'in the amounts' ? taxFactor > 1 : taxFactor < 1;
}

/** With the GST that stands between the row's rate and its amount. */
export function withTaxFactor(row: TableRow, table: PrintedTable, sides: TaxSides): TableRow {
  const figures = lineFigures(row, table.roles);
  if (sides === 'same' || addsUp(figures, table.roles.slack)) return row;
  const worked = factorBetween(figures, table.roles.slack);
  if (worked && isOn(sides, worked)) return { ...row, taxFactor: worked };
  const rate = printedRate(row, table, 0);
  const printed = rate === null ? Number.NaN : 1 + rate / 100;
  return { ...row, taxFactor: sides === 'in the amounts' ? printed : 1 / printed };
}

/** The GST rate by what stands between rate and amount; null where both have it, or neither. */
export function rateBetween({ taxFactor }: TableRow, sides: TaxSides): number | null {
  const part = Math.max(taxFactor, 1 / taxFactor);
  const isPart = (rate: number) => Math.abs(1 + rate / 100 - part) < 1e-6;
  return sides === 'same' ? null : (PRINTED_GST_RATES.find(isPart) ?? null);
}

/** By the columns of GST rates, and with an amount by those of taxes, too. */
function printedRate(row: TableRow, { columns, roles }: PrintedTable, amount: number): number | null {
  return rateInRow(row, otherColumns(columns, roles), amount).rate;
}
