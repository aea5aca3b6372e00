import { toPaise } from '@zarvo/values/rounding';
import { addsUp, type Discount, factorBetween, grossOf, type LineFigures } from './arithmetic';
import type { Column } from './column';
import type { ColumnKind } from './headings';
import type { ItemTable } from './table';
import type { TableRow } from './table-rows';

/** Which columns make a line: quantity × rate, less the discounts, is the amount. */
export interface Roles {
  quantity: Column;
  rate: Column;
  /** `each`: in rupees for each unit. */
  discounts: { column: Column; type: Discount['type'] | 'each' }[];
  amount: Column;
  /** In paise for each unit, by which rates may be rounded. */
  slack: number;
}

/** The bill's lines as one photo has them, and what its columns are for. */
export interface PrintedTable extends ItemTable {
  roles: Roles;
}

const NO_FIGURES: readonly (ColumnKind | '')[] = [
  'list price',
  'serial',
  'name',
  'maker',
  'hsn',
  'code',
  'pack',
  'batch',
  'made',
  'expiry',
  'unit',
  'gst rate',
  'free',
  'shipped',
];
/** What holds no figures of a line, whatever adds up by chance. */
const TEXTS: readonly (ColumnKind | '')[] = ['name', 'maker', 'hsn', 'code', 'batch', 'made', 'expiry'];
/** A quantity that follows from one of these is none. */
const NO_QUANTITIES: readonly (ColumnKind | '')[] = ['discount', 'tax', 'taxable'];
export const ROUNDED_RATE = 0.5;
/** Of two columns of discounts. */
const MOST_DISCOUNT_FIT = 0.3;

/** Finds by arithmetic what each column is; headings decide between columns that add up equally well. */
export function findRoles(columns: Column[], rows: TableRow[]): Roles | null {
  const byHeadings = rolesAmong(
    columns.filter(({ kind }) => !NO_FIGURES.includes(kind)),
    rows,
  );
  const sound = byHeadings ? countSound(rows, byHeadings) : 0;
  if (sound * 2 >= rows.length) return byHeadings;
  // A heading may be unusual, or misread: it forbids nothing that makes the lines add up.
  const others = columns.filter(
    ({ kind }, index) => !TEXTS.includes(kind) && (index > 0 || kind !== 'serial'),
  );
  const byArithmetic = rolesAmong(others, rows);
  return byArithmetic && countSound(rows, byArithmetic) * 2 > rows.length ? byArithmetic : byHeadings;
}

function rolesAmong(used: Column[], rows: TableRow[]): Roles | null {
  const filled = used.filter(column => rows.some(row => row.figures.has(column)));
  const often = filled.filter(
    column => rows.filter(row => row.figures.has(column)).length * 3 >= rows.length,
  );
  const paise = new Map(often.map(column => [column, decimalsIn(rows, column)]));
  const inPaise = (column: Column) => paise.get(column) ?? 0;
  const knownOf = ({ quantity, rate, amount }: Pick<Roles, 'quantity' | 'rate' | 'amount'>) =>
    fit(quantity, 'quantity') +
    fit(rate, 'rate') +
    fit(amount, 'amount', 'taxable') +
    0.2 * (inPaise(rate) + inPaise(amount) - inPaise(quantity)) +
    0.1 * wholeIn(rows, quantity);
  const triples = often
    .flatMap(amount => often.flatMap(rate => often.map(quantity => ({ amount, rate, quantity }))))
    .filter(({ amount, rate, quantity }) => new Set([amount, rate, quantity]).size === 3)
    .filter(({ quantity }) => !NO_QUANTITIES.includes(quantity.kind))
    .map(triple => ({ ...triple, known: knownOf(triple) }))
    .sort((a, b) => b.known - a.known);
  let best: { roles: Roles; score: number } | null = null;
  for (const { known, ...triple } of triples) {
    // Even with every line sound, those that are left can't do better.
    if (best && rows.length * (1 + known + MOST_DISCOUNT_FIT) <= best.score) break;
    const rest = filled.filter(column => !Object.values(triple).includes(column));
    for (const discounts of discountChoices(rest)) {
      const likely = rows.length * (known + discountFit(discounts));
      if (best && rows.length + likely <= best.score) continue;
      const roles = { ...triple, discounts, slack: 0 };
      const score = countSound(rows, roles) + likely;
      if (!best || score > best.score) best = { roles, score };
    }
  }
  if (!best) return null;
  const { roles } = best;
  const rounded = { ...roles, slack: ROUNDED_RATE };
  const isRounded = countSound(rows, roles) * 2 < countSound(rows, rounded);
  return isRounded ? rounded : roles;
}

/** Amounts and rates have two decimals, quantities mostly none. */
function decimalsIn(rows: TableRow[], column: Column): number {
  const figures = rows.flatMap(row => row.figures.get(column) ?? []);
  return figures.filter(({ decimals }) => decimals === 2).length / Math.max(1, figures.length);
}

/** Also where "12.00" is printed, beside rates of three decimals. */
function wholeIn(rows: TableRow[], column: Column): number {
  const figures = rows.flatMap(row => row.figures.get(column) ?? []);
  return figures.filter(({ value }) => Number.isInteger(value)).length / Math.max(1, figures.length);
}

/** A heading that says so counts for a part of the rows, one that says something else against it. */
function fit({ kind }: Column, ...wanted: ColumnKind[]): number {
  if (!kind) return 0;
  const place = wanted.indexOf(kind);
  return place < 0 ? -0.4 : 0.2 + 0.1 * place;
}

/** Of two columns that add up, the one after the discounts is the line's amount, whatever these are called. */
const DISCOUNT_FIT: Partial<Record<ColumnKind | '', number>> = { discount: 0.15, '': 0.01 };

function discountFit(discounts: Roles['discounts']): number {
  return discounts.reduce((sum, { column }) => sum + (DISCOUNT_FIT[column.kind] ?? -0.3), 0);
}

function discountChoices(columns: Column[]): Roles['discounts'][] {
  const single = columns.flatMap(column => [
    [{ column, type: 'percent' as const }],
    [{ column, type: 'amount' as const }],
  ]);
  const headed = single.filter(([choice]) => choice?.column.kind === 'discount');
  const likely = single.filter(
    ([choice]) => choice?.column.kind === 'discount' || choice?.column.kind === '',
  );
  const pairs = headed.flatMap(first =>
    likely
      .filter(([second]) => first[0] && second && second.column.left > first[0].column.left)
      .map(second => [...first, ...second]),
  );
  // Of a line with one unit the discount could be either: the usual ones come first.
  const each = headed.flatMap(([choice]) =>
    choice?.type === 'amount' ? [[{ ...choice, type: 'each' as const }]] : [],
  );
  const percents = headed.flatMap(([choice]) => (choice?.type === 'percent' ? [choice] : []));
  return [[], ...single, ...pairs, ...each, ...(percents.length > 2 ? [percents] : [])];
}

/** What adds up only with GST between rate and amount speaks a little less for its columns. */
const WITH_GST_BETWEEN = 0.9;

function countSound(rows: TableRow[], roles: Roles): number {
  return rows.reduce((count, row) => {
    const figures = lineFigures(row, roles);
    if (figures.amount <= 0) return count;
    if (addsUp(figures, roles.slack)) return count + 1;
    return factorBetween(figures, roles.slack) ? count + WITH_GST_BETWEEN : count;
  }, 0);
}

/** Whether the row adds up as it's printed. */
export function isSound(row: TableRow, roles: Roles): boolean {
  return addsUp(lineFigures(row, roles), roles.slack);
}

/** The columns that have no part in what a line comes to, but for its discounts. */
export function otherColumns(columns: Column[], { quantity, rate, amount }: Roles): Column[] {
  return columns.filter(column => ![quantity, rate, amount].includes(column));
}

/** As printed; 0 where a cell is empty. */
export function lineFigures(
  { figures, discounts: own, taxFactor }: TableRow,
  { quantity, rate, discounts, amount }: Roles,
): LineFigures {
  const units = figures.get(quantity)?.value ?? 0;
  return {
    quantity: units,
    rate: figures.get(rate)?.value ?? 0,
    amount: toPaise(figures.get(amount)?.value ?? 0),
    taxFactor,
    discounts: [
      ...discounts.flatMap(({ column, type }): Discount[] => {
        const figure = figures.get(column);
        const value = Math.abs(figure?.value ?? 0);
        if (!value) return [];
        if (figure?.unit === '%') return [{ type: 'percent', value }];
        return [
          type === 'each'
            ? { type: 'amount', value: grossOf({ quantity: units, rate: value }) / 100 }
            : { type, value },
        ];
      }),
      ...own,
    ],
  };
}
