import type { PrintedLine } from '@zarvo/native-contract/control/bill-reads';
import { asPhotographed } from './name-index';
import { namesPack, type PrintedPacks, packFit } from './printed-packs';
import type { ShopItem } from './shop-items';
import { type ItemTie, printedKey } from './supplier';

/** What earlier bills of the supplier called so. A code and a name together say more than either. */
export function tiedItems(
  line: PrintedLine,
  ties: readonly ItemTie[],
  items: ReadonlyMap<string, ShopItem>,
): ShopItem[] {
  const [name, code] = [printedKey(line.description), printedKey(line.product_code)];
  const byName = name ? tiesNamed(name, ties) : [];
  const byCode = ties.filter(tie => code && tie.code === code);
  const byBoth = byName.filter(tie => byCode.includes(tie));
  const found = byBoth.length ? byBoth : [...byName, ...byCode];
  return [...new Set(found.map(({ item }) => item))].flatMap(id => items.get(id) ?? []);
}

/** One photo's "5LTR" is another's "51TR". */
function tiesNamed(name: string, ties: readonly ItemTie[]): ItemTie[] {
  const exact = ties.filter(tie => tie.name === name);
  const alike = asPhotographed(name);
  return exact.length ? exact : ties.filter(tie => asPhotographed(tie.name) === alike);
}

/** Which of them the line can be of: the name alone may have been printed, or read, without its pack. */
export function tiedWithPack(line: PrintedLine, packs: PrintedPacks, tied: readonly ShopItem[]): ShopItem[] {
  const packings = [...new Set(tied.flatMap(({ product }) => product.items))];
  const [same, others] = [tied, packings].map(items => items.filter(item => namesPack(line, packs, item)));
  if (same?.length) return same;
  // Where a column of its own has the pack, one name stands for every packing of the product.
  if (others?.length) return packs.areInColumn ? others : [];
  // The shop calls the pack otherwise, or has only one.
  const isOnly = packings.length === 1 && packings.every(item => packFit(line, packs, item) !== 'other');
  const isInName = !packs.areInColumn && packs.measures.length > 0;
  return isOnly || isInName ? [...tied] : [];
}
