import type { UnvaluedStock } from '@zarvo/native-contract/books/reports/stock/unvalued-stock';
import { formatReportQuantity } from '~/kit/figures/formats';

/** Sentences for the reasons why a value of stock isn't that of the units that lie there. */
export function unvaluedNotes(stock: UnvaluedStock): string[] {
  const { unpriced, unbilled, sold_unbilled, gone_unbilled } = stock;
  return [
    unitsNote(unpriced, 'has no price yet and adds nothing', 'have no price yet and add nothing'),
    unitsNote(
      unbilled,
      'came without its bill and adds nothing until then',
      'came without their bill and add nothing until then',
    ),
    unitsNote(
      sold_unbilled,
      'was sold before its bill came: its cost is still missing',
      'were sold before their bill came: their cost is still missing',
    ),
    unitsNote(
      gone_unbilled,
      'went out without a bill and still counts',
      'went out without a bill and still count',
    ),
  ].filter(Boolean);
}

/** A sentence on units, such as "24 units have no recorded cost"; nothing for none. */
export function unitsNote(units: number, one: string, many: string): string {
  if (!units) return '';
  return units === 1 ? `1 unit ${one}` : `${formatReportQuantity(units)} units ${many}`;
}
