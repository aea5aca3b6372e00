/*
 * Reads how much a pack holds from its label and checks a typed size against that. A label of two
 * joined packs is split, and each half goes through the same parser again. Sizes are added and
 * compared in base units, so 1.5 l equals 1500 ml. An unreadable label gives an empty list, and
 * the check then lets any valid typed size stand.
 */
import { compactCode, normalizeStockName } from './item-name';

export const packingUnits = [
  { value: 'ml', label: 'ml' },
  { value: 'l', label: 'litre' },
  { value: 'g', label: 'g' },
  { value: 'kg', label: 'kg' },
  { value: 'nos', label: 'nos' },
] as const;

export type PackingUnit = (typeof packingUnits)[number]['value'];

/** How much one pack holds. */
export interface PackingSize {
  quantity: number;
  unit: PackingUnit;
}

const UNIT_WORDS: Record<PackingUnit, string> = {
  ml: 'ML',
  l: 'L LT LTS LTR LTRS LITRE LITRES LITER LITERS',
  g: 'G GM GMS GR GRS GRAM GRAMS',
  kg: 'KG KGS',
  nos: 'NOS NO PCS PC SEEDS SEED',
};

/**
 * From each written word to its unit: LTR gives l. An unknown word makes the label unreadable.
 */
const unitAliases = new Map(
  packingUnits.flatMap(({ value }) => UNIT_WORDS[value].split(' ').map(word => [word, value] as const)),
);

/** What a unit is measured in, and how much of that it is. */
const BASES: Record<PackingUnit, { unit: PackingUnit; quantity: number }> = {
  ml: { unit: 'ml', quantity: 1 },
  l: { unit: 'ml', quantity: 1000 },
  g: { unit: 'g', quantity: 1 },
  kg: { unit: 'g', quantity: 1000 },
  nos: { unit: 'nos', quantity: 1 },
};

function inBaseUnit({ quantity, unit }: PackingSize): PackingSize {
  const base = BASES[unit];
  return { quantity: quantity * base.quantity, unit: base.unit };
}

/**
 * The count before X, the number, its unit, and a second unit after a slash, as in 100ML/G.
 */
const SIZE = /^(?:(\d+)X)?(\d+(?:\.\d+)?)([A-Z]+)(?:\/([A-Z]+))?$/;

/** The sizes that a label states, first the one that counts: 20X250GM holds 5000 g, in packs of 250 g. */
export function parsePackingSizes(label: string): PackingSize[] {
  const text = compactCode(label).replace(/\(\d+\)$/, '');
  const parts = text.split('+');
  if (parts.length === 2) return joinedSize(parts);

  // Without a slash the second unit repeats the first, and the Set below keeps one of them.
  const [, count, number = '', first = '', second = first] = SIZE.exec(text) ?? [];
  const units = [...new Set([unitAliases.get(first), unitAliases.get(second)])];
  const sizes = (quantity: number) => units.flatMap(unit => (unit ? [{ quantity, unit }] : []));
  const whole = Number(number) * Number(count ?? 1);
  // Written this way round, the test refuses NaN as well as the zero of 0X100ML.
  if (!(whole > 0) || units.includes(undefined)) return [];
  return count ? [...sizes(whole), ...sizes(Number(number))] : sizes(whole);
}

/** Two packs sold as one, such as 1L+500ML. */
function joinedSize(parts: string[]): PackingSize[] {
  // Only the first size of each half counts: 2X1L+500ML gives 2000 + 500 = 2500 ml.
  const [a, b] = parts.map(parsePackingSize).map(size => size && inBaseUnit(size));
  return a && b && a.unit === b.unit ? [{ quantity: a.quantity + b.quantity, unit: a.unit }] : [];
}

export function parsePackingSize(label: string): PackingSize | undefined {
  return parsePackingSizes(label)[0];
}

const MOST_IN_A_PACK = 1_000_000;

/** Why a size can't stand beside this label; empty when it can. */
export function checkPackingSize(label: string, quantity: number, unit: string): string {
  if (!(Number.isFinite(quantity) && quantity > 0)) return 'Enter how much one pack holds, more than zero.';
  if (quantity > MOST_IN_A_PACK) return 'One pack holds up to 10,00,000.';
  const known = packingUnits.find(({ value }) => value === unit)?.value;
  if (!known) return 'Choose the unit of the size.';
  const stated = parsePackingSizes(label);
  const typed = inBaseUnit({ quantity, unit: known });
  const [first] = stated;
  // One match is enough: 20X250GM takes both 5 kg and 250 g.
  if (!first || stated.map(inBaseUnit).some(size => isSameSize(size, typed))) return '';
  return `${normalizeStockName(label)} says ${first.quantity} ${first.unit}; the size is ${quantity} ${unit}.`;
}

function isSameSize(stated: PackingSize, typed: PackingSize): boolean {
  // The tolerance grows with the size, 0.0015 for 1500 ml, since binary fractions rarely multiply
  // out exactly.
  const tolerance = 0.000001 * Math.max(1, stated.quantity);
  return stated.unit === typed.unit && Math.abs(stated.quantity - typed.quantity) < tolerance;
}
