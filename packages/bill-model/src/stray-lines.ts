import { type BillLine, isItemLine } from './bill-line';

/** An item that the chosen bill type doesn't sell. */
export interface StrayLine {
  /** Its place in the list, from 1. */
  number: number;
  name: string;
  category: string;
}

export interface StrayContext {
  /** Category id → name. */
  categories: Readonly<Record<string, string>>;
  /** What the bill type is called; may be empty. */
  bills: string;
  canChangeType: boolean;
}

/** A saved line that still carries its item stays allowed, whatever its type sells by now. */
export function strayLines(
  lines: readonly BillLine[],
  allowed: readonly string[],
  categoryOf: (line: BillLine) => string,
  savedProducts: ReadonlyMap<string, string>,
): StrayLine[] {
  if (!allowed.length) return [];
  return lines.flatMap((line, index) => {
    const category = categoryOf(line);
    const isSaved = savedProducts.get(line.invoice_item_id) === line.product_id;
    return isItemLine(line) && !isSaved && !allowed.includes(category)
      ? [{ number: index + 1, name: line.name, category }]
      : [];
  });
}

export function strayLineWarnings(stray: readonly StrayLine[], context: StrayContext): string[] {
  const advice = context.canChangeType ? 'Remove the line or choose another bill type.' : 'Remove the line.';
  return stray.map(({ number, name, category }) => {
    const where = context.categories[category] || 'another category';
    return `Line ${number} (${name}) is in ${where}, which is not sold on ${billsName(context)}. ${advice}`;
  });
}

export function straySummary(stray: readonly StrayLine[], context: StrayContext): string {
  if (!stray.length) return '';
  const numbers = stray.map(({ number }) => number).join(', ');
  const [which, them] = stray.length === 1 ? [`Line ${numbers} is`, 'it'] : [`Lines ${numbers} are`, 'them'];
  const orChange = context.canChangeType ? ' or choose another bill type' : '';
  return `${which} not sold on ${billsName(context)}: remove ${them}${orChange} before saving.`;
}

function billsName({ bills }: StrayContext): string {
  return bills ? `${bills} bills` : 'these bills';
}
