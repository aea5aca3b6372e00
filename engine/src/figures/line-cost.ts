import type { BooksDatabase } from '@zarvo/service/database';
import { balanceSheetAccounts } from './account-statement';
import type { TaxAccounts, TaxAmounts, TaxedLine } from './taxed-line';

/** Whether goods count at what they cost with GST or before it. */
export type TaxMode = 'inclusive' | 'exclusive';

/** What a purchase's line tells about the cost of its goods, in paise. */
export interface CostedLine extends Omit<TaxedLine, 'line_type'> {
  /** The bill's charges that fall to the line, the tax to be claimed in them, and its deductions. */
  added: number;
  added_tax: number;
  deducted: number;
}

export interface Cost {
  cost_exclusive: number | null;
  cost_inclusive: number | null;
}

export const UNKNOWN_COST: Cost = { cost_exclusive: null, cost_inclusive: null };

/** Tax that has no account of its own can't be claimed, so it counts as cost before tax, too. */
export function lineCost(line: Omit<CostedLine, 'taxable_amount'>): {
  cost_exclusive: number;
  cost_inclusive: number;
} {
  const { exclusive, inclusive } = chargedCost(billedCost(line), line);
  return { cost_exclusive: exclusive, cost_inclusive: inclusive };
}

/** The share of the units from one to another of a line's count; all shares add up to the whole cost. */
export function costPart(
  cost: { cost_exclusive: number; cost_inclusive: number },
  from: number,
  to: number,
  quantity: number,
): Cost {
  const upTo = (paise: number, units: number) => Math.round((paise * units) / quantity);
  return {
    cost_exclusive: upTo(cost.cost_exclusive, to) - upTo(cost.cost_exclusive, from),
    cost_inclusive: upTo(cost.cost_inclusive, to) - upTo(cost.cost_inclusive, from),
  };
}

type ChargeShare = Pick<CostedLine, 'added' | 'added_tax' | 'deducted'>;

/** What goods cost that were billed at so much, with their share of the bill's charges. */
export function chargedCost(
  billed: Record<TaxMode, number>,
  { added, added_tax, deducted }: ChargeShare,
): Record<TaxMode, number> {
  return {
    exclusive: billed.exclusive + added - added_tax - deducted,
    inclusive: billed.inclusive + added - deducted,
  };
}

/**
 * Shares a purchase's charges over its goods by their taxable value, to the paisa, with the remainder on the
 * last line of value. Gives one share for each line; charges have none themselves. What is posted to an account of the
 * balance sheet, such as tax that was collected at source, comes back: it is no cost.
 */
export function shareCharges(
  database: BooksDatabase,
  lines: readonly (TaxedLine & { account: string | null })[],
): ChargeShare[] {
  const posted = lines.filter(({ line_type }) => line_type !== 'ITEM').map(({ account }) => account);
  const comesBack = posted.length ? balanceSheetAccounts(database, posted) : new Set();
  const charges = { added: 0, added_tax: 0, deducted: 0 };
  for (const line of lines) {
    if (line.line_type !== 'ITEM' && comesBack.has(line.account ?? '')) continue;
    if (line.line_type === 'LESS') charges.deducted += Math.abs(line.net_amount);
    else if (line.line_type !== 'ITEM') {
      charges.added += line.net_amount;
      charges.added_tax += claimedTax(line);
    }
  }
  const values = lines.map(line => (line.line_type === 'ITEM' ? line.taxable_amount : 0));
  const total = values.reduce((sum, value) => sum + value, 0);
  const added = splitByValue(charges.added, values, total);
  const addedTax = splitByValue(charges.added_tax, values, total);
  const deducted = splitByValue(charges.deducted, values, total);
  return lines.map((_, index) => ({
    added: added[index] ?? 0,
    added_tax: addedTax[index] ?? 0,
    deducted: deducted[index] ?? 0,
  }));
}

/** An amount in parts that are to each other as these values; what is rounded stays with the last. */
export function splitByValue(paise: number, values: readonly number[], total: number): number[] {
  if (total === 0) return values.map(() => 0);
  const last = values.findLastIndex(value => value !== 0);
  let rest = paise;
  return values.map((value, index) => {
    const share = index === last ? rest : Math.round((paise * value) / total);
    rest -= share;
    return share;
  });
}

/** What the line itself came to, after its discounts and without the bill's charges. */
export function billedCost(line: TaxAmounts & TaxAccounts & { net_amount: number }): Record<TaxMode, number> {
  return { exclusive: line.net_amount - claimedTax(line), inclusive: line.net_amount };
}

const billedExclusive = (line: 'line.' | '') => {
  const claimed = ['cgst', 'sgst', 'igst'].map(
    tax => `iif(${line}${tax}_account IS NULL, 0, ${line}${tax}_amount)`,
  );
  return `${line}net_amount - ${claimed.join(' - ')}`;
};

/** The same in SQL for a `line` of `invoice_items`, exclusive of tax. */
export const BILLED_EXCLUSIVE = billedExclusive('line.');

/** What `lineCost` tells, as SQL over `billLines`. */
export const LINE_COST: Record<TaxMode, string> = {
  exclusive: `(${billedExclusive('')} + added - added_tax - deducted)`,
  inclusive: '(net_amount + added - deducted)',
};

function claimedTax(line: TaxAmounts & TaxAccounts): number {
  return (
    (line.cgst_account ? line.cgst_amount : 0) +
    (line.sgst_account ? line.sgst_amount : 0) +
    (line.igst_account ? line.igst_amount : 0)
  );
}
