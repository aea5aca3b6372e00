export interface PackingSize {
  quantity: number;
  unit: string;
}

/** Counted goods have no measure. */
const MEASURES: Record<string, { unit: 'litre' | 'kg'; parts: number }> = {
  ml: { unit: 'litre', parts: 1000 },
  l: { unit: 'litre', parts: 1 },
  g: { unit: 'kg', parts: 1000 },
  kg: { unit: 'kg', parts: 1 },
};

/** Litres or kilograms in one pack; 0 for what is counted, and without a packing. */
export function conversionFactor(packing: PackingSize | null): number {
  const measure = packing && MEASURES[packing.unit];
  return measure ? packing.quantity / measure.parts : 0;
}

export function convertedUnit(packing: PackingSize | null): 'litre' | 'kg' | '' {
  return (packing && MEASURES[packing.unit]?.unit) || '';
}

/** Litres or kilograms of so many thousandths of a pack, to six decimals. */
export function convert(factor: number, quantityMilli: number): number {
  return Math.round(quantityMilli * factor * 1000) / 1_000_000;
}
