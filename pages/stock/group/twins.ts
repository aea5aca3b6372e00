import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { compactCode, normalizeStockName } from '@zarvo/values/item-name';
import type { GroupForm, GroupFormProblem } from './model';
import { keptPackingRows } from './packing-rows';

/**
 * The packings that other products of the same name have already: bills would offer two equal lines, and the stock would
 * be split between them. Only two companies tell such products apart, not one that was left out. Old books may hold such
 * pairs, so only what is new or changed is asked about.
 */
export function twinDoubts(form: GroupForm, items: readonly StockItem[], groupId = ''): GroupFormProblem[] {
  const { values, saved, rows } = form;
  const name = normalizeStockName(values.name);
  const company = normalizeStockName(values.company_name);
  const isRenamed =
    normalizeStockName(saved?.name ?? '') !== name ||
    normalizeStockName(saved?.company_name ?? '') !== company;
  const twins = new Map(
    items
      .filter(({ entry_type, group }) => entry_type === 'ITEM' && group !== groupId)
      .filter(item => normalizeStockName(item.product_name) === name)
      .filter(item => {
        const other = normalizeStockName(item.company_name);
        return !company || !other || other === company;
      })
      .map(item => [compactCode(item.packing_label), item]),
  );
  return keptPackingRows(rows).flatMap(row => {
    const packing = compactCode(row.packing_label);
    const twin = twins.get(packing);
    if (!twin || (!isRenamed && packing === compactCode(row.saved?.packing_label ?? ''))) return [];
    const code = twin.sku && `, with the code ${twin.sku}`;
    const message = `${twin.name} is in the books already${code}. Save again to have it twice.`;
    return [{ row: row.key, column: 'packing_label', message }];
  });
}
