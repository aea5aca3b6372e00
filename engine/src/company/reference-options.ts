/*
 * Searches the reference options of one kind by label or category and returns one page of them
 * with the total number found.
 */
import type {
  NewReferenceOption,
  ReferenceOption,
} from '@zarvo/native-contract/books/company/reference-options';
import { type BooksDatabase, rows, value } from '@zarvo/service/database';

interface OptionSearch {
  kind: NewReferenceOption['kind'];
  q: string;
  page: number;
  per_page: number;
}

export function pageOfOptions(database: BooksDatabase, { kind, q, page, per_page }: OptionSearch) {
  // Shared by both queries, so that the total counts exactly what the pages show. `instr` takes %
  // and _ literally.
  const found = `FROM reference_options
    WHERE kind = ? AND (instr(lower(label), lower(?)) > 0 OR instr(lower(category), lower(?)) > 0)`;
  // A `sort_order` of 0 comes last: 2, 0, 1 is listed as 1, 2, 0. Pages count from 1, so page 3 of
  // 20 skips 40.
  const items = rows<ReferenceOption>(
    database,
    `SELECT id, kind, label, category, sort_order ${found}
     ORDER BY sort_order = 0, sort_order, label COLLATE NOCASE, id LIMIT ? OFFSET ?`,
    kind,
    q,
    q,
    per_page,
    (page - 1) * per_page,
  );
  const total = Number(value(database, `SELECT count(*) ${found}`, kind, q, q));
  return { items, total, page, per_page };
}
