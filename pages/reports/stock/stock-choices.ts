// What the addresses of stock reports are read by. The first script of every page has this file in it, so nothing else
// stands here.

/** The figures that a report can have of an item over a period, in the order of its columns. */
export const stockFigureKeys = [
  'opening',
  'purchases',
  'salesReturns',
  'inward',
  'total',
  'sales',
  'purchaseReturns',
  'damage',
  'outward',
  'closing',
] as const;

export type StockFigureKey = (typeof stockFigureKeys)[number];

export const stockUnitOptions = [
  { value: 'units', label: 'Units' },
  { value: 'bulk', label: 'Litres / kg' },
  { value: 'tonnes', label: 'Tonnes' },
  { value: 'quintals', label: 'Quintals' },
] as const;

export type StockUnit = (typeof stockUnitOptions)[number]['value'];

/** What a list does with items or batches below zero. */
export const stockNegativeOptions = [
  { value: 'show', label: 'Show' },
  { value: 'hide', label: 'Hide' },
  { value: 'only', label: 'Only these' },
] as const;

export type StockNegative = (typeof stockNegativeOptions)[number]['value'];
