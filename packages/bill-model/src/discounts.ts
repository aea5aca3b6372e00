/*
 * Takes a line's discounts off its amount one after another, and reads them back from a finished
 * line. applyDiscountStages records on each stage the rupees it took. The functions for a stage's
 * amount, remainder and percentage rely on those recorded rupees instead of calculating the chain
 * again, so they are meant for lines whose stages were applied before.
 */
import type { DiscountStage } from '@zarvo/native-contract/books/document-fields';
import {
  addAmounts,
  isAmount,
  mulDivAmount,
  multiplyAmounts,
  roundAmount,
  splitInclusive,
  subtractAmounts,
} from './amounts';
import type { BillLine } from './bill-line';

export interface AppliedDiscounts {
  stages: DiscountStage[];
  total: number;
  /** Why the stages can't be taken; they then come back as they came, with a total of 0. */
  error: string;
}

/** Each stage is taken from what the earlier ones left: 10% and 5% make 14.5%. */
export function applyDiscountStages(
  base: number,
  converted: number,
  stages: DiscountStage[],
): AppliedDiscounts {
  const refused = (error: string) => ({ stages, total: 0, error });
  if (!isAmount(base)) return refused('Discount gross must be finite and nonnegative.');
  const whole = roundAmount(base);
  let remaining = whole;
  const applied: DiscountStage[] = [];
  // On 200, a stage of 10% takes 20 and a following amount of 50 takes 50, which leaves 130 and a
  // total of 70.
  for (const [index, stage] of stages.entries()) {
    const amount = stageRupees(stage, remaining, converted);
    if (amount === undefined)
      return refused(
        `Discount ${index + 1} needs a valid value and a converted quantity for per-unit discounts.`,
      );
    // A stage may take exactly what is left. The negated comparison also refuses NaN, which a
    // plain greater-than would let through.
    if (!(amount <= remaining)) return refused(`Discount ${index + 1} exceeds the remaining line amount.`);
    applied.push({ ...stage, applied_amount: amount });
    remaining = subtractAmounts(remaining, amount);
  }
  return { stages: applied, total: subtractAmounts(whole, remaining), error: '' };
}

function stageRupees({ basis, value }: DiscountStage, remaining: number, converted: number) {
  if (!isAmount(value)) return undefined;
  if (basis === 'percent') return mulDivAmount(remaining, value, 100);
  if (basis === 'amount') return roundAmount(value);
  // A per-unit discount needs a converted quantity above 0. Otherwise the undefined result makes
  // the caller refuse the whole chain.
  return isAmount(converted) && converted > 0 ? multiplyAmounts(converted, value) : undefined;
}

type DiscountedLine = Pick<
  BillLine,
  'discount_amount' | 'taxable_amount' | 'net_amount' | 'cgst_rate' | 'sgst_rate' | 'igst_rate'
> & { discount_tax_basis: string };

/** By how much a discount lowers the taxable value, also where it was taken off a price with GST. */
export function discountBeforeGst(line: DiscountedLine): number {
  const { discount_amount, taxable_amount, net_amount, cgst_rate, sgst_rate, igst_rate } = line;
  if (!discount_amount || line.discount_tax_basis !== 'inclusive') return discount_amount;
  // Splits the price as it was before the discount. With 18% GST, a net of 106.20 and 11.80 off
  // give 118, of which 100 is taxable; against a taxable amount of 90 the discount is 10.
  const whole = splitInclusive(addAmounts(net_amount, discount_amount), cgst_rate, sgst_rate, igst_rate);
  return subtractAmounts(whole.taxable_amount, taxable_amount);
}

/** What the stage at the index is taken from. */
export function amountBeforeStage(line: BillLine, index = 0): number {
  const base =
    line.discount_tax_basis === 'inclusive'
      ? addAmounts(line.net_amount, line.discount_amount)
      : line.gross_amount;
  const earlier = line.discounts.slice(0, index);
  // An earlier stage without recorded rupees counts as having taken nothing.
  return earlier.reduce((left, stage) => subtractAmounts(left, stage.applied_amount ?? 0), base);
}

export function stageAmount(line: BillLine, index = 0): number {
  const stage = line.discounts[index];
  if (!stage) return 0;
  // Without recorded rupees, an amount stage still states its own, while a percentage or a
  // per-unit stage gives 0.
  return stage.applied_amount ?? (stage.basis === 'amount' ? stage.value : 0);
}

export function amountAfterStage(line: BillLine, index = 0): number {
  return subtractAmounts(amountBeforeStage(line, index), stageAmount(line, index));
}

export function stagePercent(line: BillLine, index = 0): number {
  const stage = line.discounts[index];
  if (!stage) return 0;
  if (stage.basis === 'percent') return stage.value;
  const before = amountBeforeStage(line, index);
  // 50 off 200 reads as 25%. The check for a positive base avoids dividing by 0.
  return before > 0 ? mulDivAmount(stageAmount(line, index), 100, before) : 0;
}

const STAGE_SIGNS = { percent: '%', per_converted_unit: '/u', amount: '' };

/** Such as 10%+2.5/u+50. */
export function discountStagesText(stages: readonly DiscountStage[]): string {
  return stages
    .filter(stage => stage.value !== 0)
    .map(stage => `${roundAmount(stage.value)}${STAGE_SIGNS[stage.basis]}`)
    .join('+');
}
