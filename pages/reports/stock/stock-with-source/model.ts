/*
 * Builds the two lists of the source statement: one line for each item with stock, and the
 * receipts behind those items. Both take raw rows of the books, turn them into report lines and
 * leave grouping, sorting and totals to the shared view builders. The receipts are joined to
 * finished statement lines by item id, so the statement has to be built first: its lines decide
 * which receipts stay, what item name they carry and how their groups are ordered.
 */
import type { SourceReceipt } from '@zarvo/native-contract/books/reports/stock/stock-receipts';
import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import { compareCodeOrder } from '@zarvo/values/text-order';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { ReportLine, ReportModelResult } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { buildItemStock } from '../item-stock-view';
import { hasStock, type StockItemInfo } from '../stock-statement-view';
import { type SourceStatementSearch, sourceStatementSortKeys } from './route';

export function buildSourceStatement(
  rows: readonly StockRow[],
  items: ReadonlyMap<string, Pick<StockItemInfo, 'category'>>,
  choices: Pick<SourceStatementSearch, 'category' | 'sort' | 'q'>,
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  // Rows that fail hasStock are gone before the category, the search text and the sorting are
  // applied, so no choice can bring them back.
  return buildItemStock(rows.filter(hasStock), items, choices, {
    lineOf: statementLine,
    sortKeys: sourceStatementSortKeys,
    table,
  });
}

function statementLine(row: StockRow): ReportLine {
  // belowZero turns a comparison into a figure: a closing stock of -3 gives 1, while 0 or 8 gives
  // 0.
  return {
    kind: 'line',
    id: row.item_id,
    item: row.item_id,
    name: row.item_name,
    text: { manufacturer: row.company_name.trim() },
    figures: {
      opening: row.opening_stock,
      inward: row.inward,
      total: row.total,
      outward: row.outward,
      closing: row.closing_stock,
      damage: row.leakage,
      belowZero: Number(row.closing_stock < 0),
    },
  };
}

/** The receipts that brought the goods of these lines, under each item in the order of the statement. */
export function buildSourceReceipts(
  receipts: readonly SourceReceipt[],
  statement: readonly ReportLine[],
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  // An item's place is its index in the statement, so the receipt groups follow whatever sorting
  // the statement has at the moment.
  const places = new Map(statement.map((line, place) => [line.item, place]));
  const placeOf = (item: string) => places.get(item) ?? 0;
  const lines = receipts.flatMap((receipt, place) => {
    // A receipt whose item isn't in the statement looks up index -1, finds undefined and yields an
    // empty array, which flatMap drops.
    const item = statement[places.get(receipt.item_id) ?? -1];
    return item ? receiptLine(receipt, place, item.name) : [];
  });
  return buildVariantView(lines, {
    sort: '',
    sortKeys: [],
    table,
    // With no sort key this order decides within an item. Comparing text gives the order of time
    // as long as dates are written year first with padded months and days.
    fallback: (a, b) => compareCodeOrder(a.text.date ?? '', b.text.date ?? ''),
    group: {
      of: line => line.item,
      label: (_, first) => first.text.itemName ?? '',
      compare: (a, b) => placeOf(a.value) - placeOf(b.value),
    },
  });
}

function receiptLine(receipt: SourceReceipt, place: number, itemName: string): ReportLine {
  // The id comes from the receipt's index in the whole incoming list, so two receipts of one item
  // stay distinct: the third is 'receipt:2' even if the first two were dropped. The name is the
  // party, which is why the item's name travels in the text for the group label.
  return {
    kind: 'line',
    id: `receipt:${place}`,
    item: receipt.item_id,
    name: receipt.party_name.trim(),
    text: {
      itemName,
      date: receipt.date,
      reference: receipt.reference.trim(),
      batch: receipt.batch_number.trim(),
      invoice: receipt.invoice_id,
    },
    figures: { quantity: receipt.quantity },
  };
}
