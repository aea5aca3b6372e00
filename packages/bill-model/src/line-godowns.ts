import type { BillType } from '@zarvo/native-contract/books/document-fields';
import type { SavedInvoiceLine, StockLocation } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { Godown, GodownStock } from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { formatMoney } from '@zarvo/values/format';
import { compareText } from '@zarvo/values/text-order';
import { type BillLine, isInwardType, isItemLine, lineUnits } from './bill-line';

/** Item id → godown id → units. */
export type GodownStockMap = ReadonlyMap<string, ReadonlyMap<string, number>>;

/** Where the goods lie; the books keep godowns. */
export interface BillGodowns {
  readonly stock: GodownStock;
  readonly map: GodownStockMap;
}

export interface GodownOption {
  value: string;
  label: string;
  keywords: string;
  stock: number;
}

/** The choice of no godown: an empty value would mean that nothing was chosen yet. */
export const NO_GODOWN = 'none';
const NO_GODOWN_LABEL = 'No godown';

export function godownStockMap({ balances }: GodownStock): GodownStockMap {
  const stock = new Map<string, Map<string, number>>();
  for (const { product, location, quantity } of balances) {
    const ofProduct = stock.get(product) ?? new Map<string, number>();
    stock.set(product, ofProduct.set(location, (ofProduct.get(location) ?? 0) + quantity));
  }
  return stock;
}

export function stockAtGodown(map: GodownStockMap, product: string, godown: string): number {
  return map.get(product)?.get(godown) ?? 0;
}

export function godownOptions(
  answer: GodownStock,
  map: GodownStockMap,
  product: string,
  keepOrder: boolean,
): GodownOption[] {
  const options = answer.locations.map(({ id, code, name }) => ({
    value: id,
    label: name,
    keywords: code,
    stock: stockAtGodown(map, product, id),
  }));
  if (!keepOrder) options.sort((a, b) => b.stock - a.stock || compareText(a.label, b.label));
  const stock = stockAtGodown(map, product, '');
  return [...options, { value: NO_GODOWN, label: NO_GODOWN_LABEL, keywords: '', stock }];
}

/** The godown last used for the item, else the only one that holds it; goods leave only where there are some. */
export function defaultGodown(
  answer: GodownStock,
  map: GodownStockMap,
  product: string,
  inward: boolean,
): string | undefined {
  if (!product) return undefined;
  const stocked = godownsWithStock(answer, map, product);
  const last = (inward ? answer.last_inward : answer.last_outward)[product];
  const usable = inward ? answer.locations : stocked;
  if (last && usable.some(({ id }) => id === last)) return last;
  return stocked.length === 1 ? stocked[0]?.id : undefined;
}

/** A line that was just made, in the godown that is proposed for its item. */
export function withDefaultGodown(
  line: BillLine,
  godowns: BillGodowns | undefined,
  docType: BillType,
): BillLine {
  if (!godowns || !isItemLine(line) || line.stock_location !== undefined) return line;
  const { stock, map } = godowns;
  const godown = defaultGodown(stock, map, line.product_id, isInwardType(docType));
  return godown ? setLineGodown(line, godown) : line;
}

function godownsWithStock(answer: GodownStock, map: GodownStockMap, product: string): Godown[] {
  return answer.locations.filter(({ id }) => stockAtGodown(map, product, id) > 0);
}

export function needsGodownChoice(line: BillLine, answer: GodownStock, map: GodownStockMap): boolean {
  if (!isItemLine(line) || line.calculation_mode === 'amount') return false;
  if (line.stock_location !== undefined || line.recorded_godowns) return false;
  const linked = line.goods_allocations.reduce((sum, { quantity }) => sum + quantity, 0);
  // Goods that all came before their bill lie where they were put then, be it in no godown.
  if (linked > 0 && linked >= lineUnits(line)) return false;
  return godownsWithStock(answer, map, line.product_id).length > 1;
}

export function setLineGodown(line: BillLine, value: string): BillLine {
  const { recorded_godowns: _, ...rest } = line;
  return { ...rest, stock_location: value === NO_GODOWN ? '' : value };
}

/** Chosen by the user himself: goods that came before their bill lie there, too. */
export function chooseLineGodown(line: BillLine, value: string): BillLine {
  return { ...setLineGodown(line, value), godown_chosen: true };
}

/** One godown that holds all of a saved line is the line's choice; several are only shown. */
export function godownFromSaved(
  line: Pick<SavedInvoiceLine, 'quantity' | 'goods_allocations' | 'stock_locations'>,
): Pick<BillLine, 'stock_location' | 'recorded_godowns'> {
  const [first, ...others] = line.stock_locations;
  if (!first) return {};
  const allocated = line.goods_allocations.reduce((sum, { quantity }) => sum + quantity, 0);
  const moved = Math.abs(line.quantity - allocated);
  // Goods that all came before their bill lie where they were put then.
  return !others.length && (moved < 1e-6 || Math.abs(first.quantity - moved) < 1e-6)
    ? { stock_location: first.location }
    : { recorded_godowns: line.stock_locations };
}

/** By the list of godowns; documents of an earlier day may name one that is gone. */
export function godownName(godowns: readonly Godown[], id: string): string {
  return godowns.find(godown => godown.id === id)?.name ?? 'Deleted godown';
}

export function godownsText(recorded: readonly StockLocation[], nameOf: (id: string) => string): string {
  return recorded
    .map(({ location, quantity }) => `${nameOf(location)} ${formatMoney(quantity, true)}`)
    .join(' · ');
}

export function lineGodownText(line: BillLine, answer: GodownStock): string {
  const nameOf = (id: string) => godownName(answer.locations, id);
  if (line.recorded_godowns) return godownsText(line.recorded_godowns, nameOf);
  if (line.stock_location === '') return NO_GODOWN_LABEL;
  return line.stock_location ? nameOf(line.stock_location) : '';
}

/** More leaves a godown than lies there. */
export function godownShort(line: BillLine, units: number, map: GodownStockMap, skip: boolean): boolean {
  if (skip || !line.stock_location) return false;
  return units - stockAtGodown(map, line.product_id, line.stock_location) > 1e-9;
}
