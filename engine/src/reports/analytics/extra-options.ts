import { type BooksDatabase, values } from '@zarvo/service/database';
import { compareText } from '@zarvo/values/text-order';

const MANUFACTURERS = `
  SELECT DISTINCT company.name FROM stock item
  JOIN stock_groups product ON product.id = item."group"
  JOIN item_companies company ON company.id = product.company
  WHERE company.name <> ''`;

/** The companies whose items the shop keeps. A company that has no item left would only give empty analyses. */
export function manufacturers(database: BooksDatabase): string[] {
  return values<string>(database, MANUFACTURERS).sort(compareText);
}
