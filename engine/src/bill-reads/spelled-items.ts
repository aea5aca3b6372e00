import type { PrintedLine } from '@zarvo/native-contract/control/bill-reads';
import { asPhotographed } from './name-index';
import type { ShopItem, ShopProduct } from './shop-items';
import { printedKey } from './supplier';

/** Finds the items that the shop itself calls as a line does, letter for letter and with the pack. */
export function itemSpeller(products: readonly ShopProduct[]): (line: PrintedLine) => ShopItem[] {
  const spelled = new Map<string, Set<ShopItem>>();
  for (const { name, technical, items } of products) {
    for (const item of items) {
      // Without a pack a name doesn't tell between several.
      if (!item.label && items.length > 1) continue;
      for (const text of [name + item.label, name + technical + item.label]) {
        const key = keyOf(text);
        spelled.set(key, (spelled.get(key) ?? new Set()).add(item));
      }
    }
  }
  return ({ description, printed_pack: pack }) => {
    // A ruled line before a pack is read as its first digit.
    const packs = [pack, pack.replace(/^1(?=\d)/, '')];
    const found = packs.map(text => spelled.get(keyOf(description + text))).find(Boolean);
    return [...(found ?? [])];
  };
}

function keyOf(text: string): string {
  return asPhotographed(printedKey(text));
}
