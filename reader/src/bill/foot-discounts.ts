import { toPaise } from '@zarvo/values/rounding';
import type { PrintedPage } from './read-page';
import type { PrintedTable } from './roles';
import type { PrintedSum } from './sums';
import type { TableRow } from './table-rows';

// Some programs print each line's discount in percent beside an amount from which it isn't taken off yet: the foot of the
// bill does so for all lines together.

/** The pages with the discounts taken off their lines, where the foot takes off just as much. */
export function withFootDiscounts(pages: PrintedPage[], sums: PrintedSum[]): PrintedPage[] {
  const reduced = pages.map(({ table }) => table && { ...table, rows: table.rows.map(takeOff(table)) });
  const amountsOf = (tables: (PrintedTable | null)[]) =>
    tables.flatMap(table => table?.rows.map(row => amountOf(row, table)) ?? []);
  const before = amountsOf(pages.map(({ table }) => table));
  const all = sumOf(before) - sumOf(amountsOf(reduced));
  const isSummed = ({ kind, amount }: PrintedSum) =>
    kind === 'less' && Math.abs(Math.abs(amount) - all) <= before.length;
  return all > 0 && sums.some(isSummed)
    ? pages.map((page, index) => ({ ...page, table: reduced[index] ?? null }))
    : pages;
}

function amountOf(row: TableRow, { roles }: PrintedTable): number {
  return toPaise(row.figures.get(roles.amount)?.value ?? 0);
}

function sumOf(amounts: number[]): number {
  return amounts.reduce((sum, amount) => sum + amount, 0);
}

function takeOff(table: PrintedTable): (row: TableRow) => TableRow {
  const { columns, roles } = table;
  const column = roles.discounts.length ? undefined : columns.find(({ kind }) => kind === 'discount');
  return row => {
    const percent = (column && row.figures.get(column)?.value) ?? 0;
    const figure = row.figures.get(roles.amount);
    if (!figure || !(percent > 0 && percent < 100)) return row;
    const amount = amountOf(row, table);
    const value = (amount - Math.round((amount * percent) / 100)) / 100;
    return {
      ...row,
      discounts: [...row.discounts, { type: 'percent', value: percent }],
      figures: new Map(row.figures).set(roles.amount, { ...figure, value }),
    };
  };
}
