import { useQuery } from '@tanstack/react-query';
import type { BillLine, StockBatch } from '@zarvo/bill-model/bill-line';
import { isChargeItem } from '@zarvo/bill-model/item-line';
import { batchUnitsLeft, productUnitsLeft, type SavedUnits } from '@zarvo/bill-model/line-batches';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { groupBy } from '@zarvo/values/group-by';
import { useMemo } from 'react';
import { optionsByLabel } from '~/kit/choose/option-order';
import { gstRatesQuery, inventoryCategoriesQuery, itemMastersQuery } from '~/stock/stock-queries';
import { type ItemOption, itemOption } from '../item-option';

const NO_RATES: readonly number[] = [];

/** Everything that can stand on a line. The lists change only with the books, never with what is typed. */
export function useBillItems(accountNames: ReadonlyMap<string, string>) {
  const items = useQuery(itemMastersQuery);
  const { data: gstRates = NO_RATES } = useQuery(gstRatesQuery);
  const { data: named } = useQuery(inventoryCategoriesQuery);

  const masters = useMemo(() => new Map(items.data?.map(item => [item.id, item])), [items.data]);
  const options = useMemo(() => optionsByLabel((items.data ?? []).map(itemOption)), [items.data]);
  const chargeOptions = useMemo(
    () =>
      options
        .filter(({ item }) => isChargeItem(item))
        .map(option => ({
          ...option,
          description: accountNames.get(option.item.posting_account),
          keywords: option.item.hsn,
        })),
    [options, accountNames],
  );
  const categories = useMemo(
    () => Object.fromEntries((named ?? []).map(({ id, name }) => [id, name])),
    [named],
  );
  return { items, masters, options, chargeOptions, categories, gstRates };
}

const NO_OPTIONS: readonly ItemOption[] = [];

/** What the bill's type lets it sell; a multi-book sale has no charges that its bills could share. */
export function sellableOptions(
  options: readonly ItemOption[],
  allowed: readonly string[],
  { typeMissing, multiKey }: { typeMissing: boolean; multiKey: string },
): readonly ItemOption[] {
  if (typeMissing) return NO_OPTIONS;
  return options.filter(({ item }) =>
    isChargeItem(item) ? !multiKey : !allowed.length || allowed.includes(item.category),
  );
}

/** Units by batch and by item that an outward bill under edit has taken already. */
export function unitsOfSaved(saved: SavedInvoice | undefined, inward: boolean): SavedUnits {
  const units = new Map<string, number>();
  if (!saved || inward) return units;
  for (const { calculation_mode, batch_id, product_id, quantity } of saved.items) {
    if (calculation_mode === 'amount') continue;
    for (const id of [batch_id, product_id]) if (id) units.set(id, (units.get(id) ?? 0) + quantity);
  }
  return units;
}

/** Tells what a line has left of its item or batch. Only other lines of the same item can have taken from that. */
export function unitsLeftOf(
  lines: readonly BillLine[],
  masters: ReadonlyMap<string, StockItem>,
  savedUnits: SavedUnits,
): (line: BillLine, batch?: StockBatch) => number {
  const ofProduct = groupBy(lines, line => line.product_id);
  return (line, batch) => {
    const same = ofProduct.get(line.product_id) ?? [];
    if (batch) return batchUnitsLeft(batch, line.id, same, savedUnits);
    const onHand = masters.get(line.product_id)?.quantity_on_hand ?? 0;
    return productUnitsLeft(onHand, line, same, savedUnits);
  };
}
