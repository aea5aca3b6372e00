import type { BillTax } from '@zarvo/bill-model/bill-line';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { ItemOption } from '../item-option';

/** What all printed lines share. It is another record only when a part of it has changed. */
export interface ReadLinesContext {
  readonly tax: BillTax;
  /** Items and charges by id. */
  readonly masters: ReadonlyMap<string, StockItem>;
  readonly itemOptions: readonly ItemOption[];
  readonly chargeOptions: readonly ItemOption[];
  readonly itemsLoading: boolean;
  readonly gstRates: readonly number[];
  readonly billDate: string;
  readonly refreshLookups: (reason: 'open' | 'miss') => void;
  /** Leaves for the screen that makes the missing item, and comes back with it. */
  readonly addItem: (line: string, name: string) => void;
}
