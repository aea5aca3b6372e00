import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { roundAmount } from '../amounts';
import { roundQuantity } from '../bill-line';

/** How much of something there is, in millilitres or grams. */
export interface Measure {
  measure: 'volume' | 'weight';
  amount: number;
}

/** Unit words as bills print them, with what one is in millilitres. */
export const VOLUME_UNITS: Readonly<Record<string, number>> = {
  ML: 1,
  ...sameUnit('L LT LTS LTR LTRS LITRE LITRES LITER LITERS', 1000),
  KL: 1_000_000,
};

/** The same in grams. */
export const WEIGHT_UNITS: Readonly<Record<string, number>> = {
  MG: 0.001,
  ...sameUnit('G GM GMS GR GRM GRMS GRAM GRAMS', 1),
  ...sameUnit('KG KGS KILO KILOS KILOGRAM KILOGRAMS', 1000),
  ...sameUnit('QTL QTLS QUINTAL QUINTALS', 100_000),
  ...sameUnit('MT MTS TON TONS TONNE TONNES', 1_000_000),
};

function sameUnit(words: string, amount: number): Record<string, number> {
  return Object.fromEntries(words.split(' ').map(word => [word, amount]));
}

export function measureOf(quantity: number, unit: string): Measure | undefined {
  const word = unit.toUpperCase().replace(/[^A-Z]/g, '');
  if (!(quantity > 0)) return undefined;
  const volume = VOLUME_UNITS[word];
  if (volume) return { measure: 'volume', amount: quantity * volume };
  const weight = WEIGHT_UNITS[word];
  return weight ? { measure: 'weight', amount: quantity * weight } : undefined;
}

/** The same in the measure of a pack: one column of "L/KG" counts liquids and powders. */
export function measureLike(pack: Measure | undefined, quantity: number, unit: string): Measure | undefined {
  return [unit, ...unit.split(/[^A-Za-z]+/)]
    .map(word => measureOf(quantity, word))
    .find(printed => printed !== undefined && printed.measure === pack?.measure);
}

/** The words of a name or pack, with numbers and units apart however they are written: 500ML. is 500 and ML. */
export function packTokens(text: string): string[] {
  return text
    .toUpperCase()
    .replace(/(?<=\d)(?=[A-Z])|(?<=[A-Z])(?=\d)/g, ' ')
    .replace(/(?<=\d)\.(?!\d)/g, ' ')
    .replace(/[^A-Z\d.]+/g, ' ')
    .split(' ')
    .map(word => word.replace(/^\.+|\.+$/g, ''))
    .filter(Boolean);
}

/** The first measure that a text states. */
export function measureInText(text: string): Measure | undefined {
  const words = packTokens(text);
  for (const [index, word] of words.entries()) {
    const measure = /^\d+(\.\d+)?$/.test(word) && measureOf(Number(word), words[index + 1] ?? '');
    if (measure) return measure;
  }
  return undefined;
}

type Packed = Pick<StockItem, 'packaging_size' | 'packaging_unit' | 'packing_label' | 'name'>;

/** What one pack of an item holds. */
export function itemPackMeasure(item: Packed): Measure | undefined {
  return (
    measureOf(item.packaging_size, item.packaging_unit) ??
    measureInText(item.packing_label) ??
    measureInText(item.name)
  );
}

const MEASURE_UNITS = { volume: ['ML', 'L'], weight: ['G', 'KG'] } as const;

/** 500 ML, 1.5 L, 250 G, 50 KG */
export function measureLabel({ measure, amount }: Measure): string {
  const [small, large] = MEASURE_UNITS[measure];
  return amount >= 1000 ? `${roundAmount(amount / 1000)} ${large}` : `${roundAmount(amount)} ${small}`;
}

const NEARLY_WHOLE = 0.01;

/** A division of two measures that were rounded themselves comes out near a whole number of packs. */
export function snapUnits(units: number): number {
  const whole = Math.round(units);
  return Math.abs(units - whole) <= NEARLY_WHOLE ? whole : roundQuantity(units);
}
