/*
 * Reads stock groups with the names of their company and technical name and the number of their
 * packings. The list and the single group share one SELECT and one conversion, and the saving code
 * uses the single read to compare typed fields with saved ones.
 */
import type { StockGroup } from '@zarvo/native-contract/books/stock-groups/stock-groups';
import { type BooksDatabase, row, rows } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { compareCodeOrder, compareText } from '@zarvo/values/text-order';

/**
 * The left joins keep groups without a company or technical name. Ingredients then become '[]', so
 * that parsing them gives an empty list.
 */
const GROUPS = `
  SELECT product.id, product.sku, product.name, coalesce(company.name, '') AS company_name,
    coalesce(technical.name, '') AS technical_name, coalesce(technical.ingredients, '[]') AS ingredients, hsn, gst_rate,
    coalesce(category, '') AS category, manufacturer_name, manufacturer_short_name, cib_registration_number,
    cib_registration_date, (SELECT count(*) FROM stock WHERE "group" = product.id) AS items
  FROM stock_groups product
  LEFT JOIN item_companies company ON company.id = product.company
  LEFT JOIN technical_names technical ON technical.id = product.technical_name`;

type GroupRow = Omit<StockGroup, 'ingredients'> & { ingredients: string };

/** By name. */
export function listGroups(database: BooksDatabase): StockGroup[] {
  const found = rows<GroupRow>(database, GROUPS);
  // The id decides between equal names, so their order stays the same from one read to the next.
  return found.map(shown).sort((a, b) => compareText(a.name, b.name) || compareCodeOrder(a.id, b.id));
}

export function findGroup(database: BooksDatabase, id: string): StockGroup {
  const found = row<GroupRow>(database, `${GROUPS} WHERE product.id = ?`, id);
  if (!found) throw new Refusal(404, 'This group was deleted or merged meanwhile. Choose another.');
  return shown(found);
}

function shown(row: GroupRow): StockGroup {
  return { ...row, ingredients: JSON.parse(row.ingredients) };
}
