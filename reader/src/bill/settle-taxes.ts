import { TRADE_GST_RATES } from '@zarvo/values/gst-rates';
import type { TextLine } from '../page/text-lines';
import type { Balance } from './balance';
import { rateOf, ratesByHsn, type SettledRates, settleRates } from './gst-rates';
import { saysTaxIsInside } from './headings';
import { ratesBySums } from './rates-by-sums';
import { REMARKED, type ReadItem, type ReadPage } from './read-page';
import type { TaxGroup } from './tax-rows';
import { tellsOfTax } from './tax-table';

/** Of lines that don't tell their rate. */
export function withRatesByHsn(items: ReadItem[], pages: ReadPage[]): ReadItem[] {
  const rates = ratesByHsn(pages.flatMap(({ below }) => below));
  return items.map(item =>
    item.gst.rate === null
      ? { ...item, gst: { rate: rates.get(item.texts.hsn) ?? null, certainty: REMARKED } }
      : item,
  );
}

export interface SettledTaxes extends SettledRates {
  /** The printed one, with the charges that are taxed. */
  taxable: number;
  charges: (Balance['charges'][number] & { gst_rate: number })[];
}

/** The GST rates of lines and charges, as far as the bill tells them. */
export function settleTaxes(
  items: ReadItem[],
  sound: Balance,
  groups: TaxGroup[],
  isHidden: boolean,
): SettledTaxes {
  const asPrinted = settleWithCharges(items, sound, groups, isHidden);
  const tax = sound.cgst + sound.sgst + sound.igst;
  const off = sumOf(sound.charges.filter(({ kind }) => kind === 'LESS'));
  if (!off || !tax || isHidden || sound.includesTax) return asPrinted;
  // What is taken off the whole bill is so before its taxes where these are those of the goods without it.
  const goods = items.reduce((sum, { figures }) => sum + figures.amount, 0);
  const left = goods - off;
  const reduced = items.map(item => {
    const amount = Math.round((item.figures.amount * left) / goods);
    return { ...item, figures: { ...item.figures, amount } };
  });
  const others = {
    ...sound,
    charges: sound.charges.filter(({ kind }) => kind !== 'LESS'),
    taxable: sound.taxable === goods ? left : sound.taxable,
  };
  const [before, after] = [reduced, items].map(lines => settleWithCharges(lines, others, groups, false));
  const isBefore = before && isWhole(before) && !(after && isWhole(after));
  if (!before || !(isBefore || sound.taxable === left)) return asPrinted;
  const charges = sound.charges.map(charge =>
    charge.kind === 'LESS'
      ? { ...charge, gst_rate: Math.round((100 * tax) / left) }
      : (before.charges[others.charges.indexOf(charge)] ?? { ...charge, gst_rate: 0 }),
  );
  return isBefore ? { ...before, charges } : { ...asPrinted, charges };
}

/** It's counted on the whole bill, GST and all. */
const TAX_AT_SOURCE = /\bt\W?[cd]\W?s\b/i;

function sumOf(charges: Balance['charges']): number {
  return charges.reduce((sum, { amount }) => sum + amount, 0);
}

function isWhole({ rates, agree }: SettledRates): boolean {
  return agree && !rates.includes(null);
}

function settleWithCharges(
  items: ReadItem[],
  sound: Balance,
  groups: TaxGroup[],
  isHidden: boolean,
): SettledTaxes {
  const tax = sound.cgst + sound.sgst + sound.igst;
  const settled = ratesWithTax(items, sound, groups, isHidden, tax);
  const charges = sound.charges.map(charge => ({
    ...charge,
    gst_rate: charge.kind === 'ADDG' ? chargeRate(items, settled.rates, sound) : 0,
  }));
  const mayBeTaxed = ({ kind, label }: Balance['charges'][number]) =>
    kind === 'ADD' && !TAX_AT_SOURCE.test(label);
  const added = sumOf(charges.filter(mayBeTaxed));
  const taxable = isHidden ? 0 : sound.taxable;
  const asPrinted = { ...settled, charges, taxable };
  if (!added || !tax || isHidden || sound.includesTax || isWhole(settled)) return asPrinted;
  // Freight at the foot may bear GST: then the lines' rates make only what is left of the tax.
  const [only, other] = TRADE_GST_RATES.slice(1).flatMap(rate => {
    const rest = ratesWithTax(items, sound, groups, isHidden, tax - (added * rate) / 100);
    return isWhole(rest) ? [{ rate, rest }] : [];
  });
  if (!only || other) return asPrinted;
  const taxed = charges.map(charge =>
    mayBeTaxed(charge) ? { ...charge, kind: 'ADDG' as const, gst_rate: only.rate } : charge,
  );
  return { ...only.rest, charges: taxed, taxable: taxable && taxable + added };
}

function ratesWithTax(
  items: ReadItem[],
  { reachesNet, includesTax, charges }: Balance,
  groups: TaxGroup[],
  isHidden: boolean,
  taxPaise: number,
): SettledRates {
  const taxOn = (amount: number, rate: number) => (amount * rate) / (includesTax ? 100 + rate : 100);
  const lines = items.map(({ gst, figures, texts }) => ({ ...gst, amount: figures.amount, hsn: texts.hsn }));
  const rates = ratesBySums(lines, { groups, taxPaise, taxOn, includesTax });
  // Without a total that the taxes are part of, nothing says that they were read well.
  const isKnown = reachesNet && !charges.some(({ kind }) => kind === 'ADDG') && !rates.includes(null);
  if (!isKnown || isHidden) return { rates, agree: true };
  const settled = settleRates(
    lines.map((line, index) => ({ ...line, rate: rates[index] ?? null })),
    taxPaise,
    taxOn,
  );
  // What is taken off the whole bill may be taken off before its taxes.
  const isReduced = charges.some(({ kind }) => kind === 'LESS');
  return isReduced && !settled.agree ? { rates, agree: true } : settled;
}

/** Whether the lines make the total without any tax, though the paper shows some: it's inside their rates. */
export function hidesTax(
  items: ReadItem[],
  { reachesNet, cgst, sgst, igst }: Balance,
  below: TextLine[],
): boolean {
  if (!reachesNet || cgst + sgst + igst > 0) return false;
  return items.some(({ gst, roles }) => gst.rate || saysTaxIsInside(roles.rate.heading)) || tellsOfTax(below);
}

/** What the lines leave of the bill's tax is that of its charges. */
function chargeRate(
  items: ReadItem[],
  rates: (number | null)[],
  { charges, cgst, sgst, igst }: Balance,
): number {
  const taxed = charges.filter(({ kind }) => kind === 'ADDG').reduce((sum, { amount }) => sum + amount, 0);
  const tax = items.reduce(
    (sum, { figures }, index) => sum + (figures.amount * (rates[index] ?? 0)) / 100,
    0,
  );
  return rateOf(cgst + sgst + igst - tax, taxed, items.length + 1);
}
