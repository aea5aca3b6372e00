/*
 * Builds the rows of a stock report, at least one for each item and one more for each receipt
 * after its first. Receipts are grouped by item and matched by id to the stock figures of the same
 * period and category. Grouping by company changes both the order of the items and the way their
 * lines add up: a running balance instead of totals beside one closing figure. Quantities stay in
 * thousandths until the rows are written.
 */
import { recordsOfDays } from '@zarvo/native-contract/books/columns';
import type { DailyStockRow } from '@zarvo/native-contract/books/reports/stock/daily-stock';
import type { BooksDatabase } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import { compareText } from '@zarvo/values/text-order';
import { units } from '../../figures/amounts';
import { joinParts } from '../../figures/written-json';
import type { Period } from '../../figures/year-bounds';
import type { ListedMove } from './listed-moves';
import { stockReceipts } from './stock-receipts';
import { type ItemStock, stockOfItems } from './stock-rows';

interface DailyStockChoice {
  group_by: 'product' | 'company';
  category?: string | undefined;
  company?: string | undefined;
}

/**
 * The keys go to stockReceipts as the choice of fields and also shape DailyReceipt, so a field
 * added here reaches both. A key that ListedMove lacks doesn't compile.
 */
const DAILY_RECEIPT = {
  item: 'item',
  kind: 'kind',
  quantity: 'quantity',
  particulars: 'particulars',
  invoice_number: 'invoice_number',
  invoice_id: 'invoice_id',
  batch_number: 'batch_number',
  manufactured: 'manufactured',
  expiry: 'expiry',
} satisfies Partial<Record<keyof ListedMove, string>>;

type DailyReceipt = Pick<ListedMove, keyof typeof DAILY_RECEIPT>;

/** In thousandths of a unit. */
interface ReceiptLine {
  /**
   * Undefined for an item that received nothing; its row then has empty texts.
   */
  receipt: DailyReceipt | undefined;
  opening: number;
  inward: number;
  total: number;
  outward: number;
  closing: number;
  damage: number;
}

/**
 * Items with a line for each receipt, as registers by hand have them. Damage isn't issued to anybody here, but lowers
 * the closing stock, with which the next period opens.
 */
export function dailyStock(
  database: BooksDatabase,
  period: Period,
  { group_by, category, company }: DailyStockChoice,
): DailyStockRow[] {
  const receipts = receiptsByItem(database, period, category);
  const items = stockOfItems(database, period, category).filter(
    ({ item }) => !company || item.company_name === company,
  );
  // The sort is stable, so items of one company keep the order they had.
  if (group_by === 'company') {
    items.sort((a, b) => compareText(a.item.company_name, b.item.company_name));
  }
  const linesOf = group_by === 'company' ? runningLines : totalLines;
  const list: DailyStockRow[] = [];
  for (const { item, stock } of items) {
    for (const [place, line] of linesOf(stock, receipts.get(item.id) ?? []).entries()) {
      // The serial runs on over all items, while detail is false only on an item's first line.
      list.push(dailyRow(item, line, list.length + 1, place > 0));
    }
  }
  return list;
}

/** An item's first purchase stands on its own line: what customers gave back comes after all purchases. */
function receiptsByItem(
  database: BooksDatabase,
  period: Period,
  category: string | undefined,
): ReadonlyMap<string, DailyReceipt[]> {
  const written = stockReceipts(database, period, DAILY_RECEIPT, category);
  const days = JSON.parse(new TextDecoder().decode(joinParts(written)));
  const receipts = groupBy(recordsOfDays<DailyReceipt>(days), receipt => receipt.item);
  for (const received of receipts.values()) {
    // False counts as 0 and true as 1, which moves purchases to the front; the stable sort keeps
    // the order among them and among the rest.
    received.sort((a, b) => Number(a.kind !== 'purchases') - Number(b.kind !== 'purchases'));
  }
  return receipts;
}

/** The item's line has all its issues and the closing; each further receipt tells the total up to it. */
function totalLines(stock: ItemStock['stock'], [first, ...others]: readonly DailyReceipt[]): ReceiptLine[] {
  // With an opening of 10 and receipts of 5 and 3, the totals are 15 and 18. Opening, issues,
  // closing and damage are 0 on further lines, so a sum over the rows counts them once.
  const { opening, closing, leakage } = stock;
  const inward = first?.quantity ?? 0;
  let total = opening + inward;
  const lines = [
    { receipt: first, opening, inward, total, outward: issued(stock), closing, damage: leakage },
  ];
  for (const receipt of others) {
    total += receipt.quantity;
    lines.push({ receipt, opening: 0, inward: receipt.quantity, total, outward: 0, closing: 0, damage: 0 });
  }
  return lines;
}

/** Each line opens with what the one before left; the last one has the issues and the damage. */
function runningLines(stock: ItemStock['stock'], received: readonly DailyReceipt[]): ReceiptLine[] {
  let balance = stock.opening;
  // Still 0 without receipts, so that such an item gets one line for its opening, issues and
  // damage.
  const last = Math.max(received.length, 1) - 1;
  return Array.from({ length: last + 1 }, (_, place) => {
    const receipt = received[place];
    const opening = balance;
    const inward = receipt?.quantity ?? 0;
    const [outward, damage] = place === last ? [issued(stock), stock.leakage] : [0, 0];
    // Opening 100, receipts of 20 and 30, issues of 40 and damage of 5: the first line closes at
    // 120, the second opens there, totals 150 and closes at 105.
    balance += inward - outward - damage;
    return { receipt, opening, inward, total: opening + inward, outward, closing: balance, damage };
  });
}

function issued({ sales, purchase_returns }: ItemStock['stock']): number {
  return sales + purchase_returns;
}

function dailyRow(
  item: ItemStock['item'],
  line: ReceiptLine,
  serial: number,
  detail: boolean,
): DailyStockRow {
  const { receipt } = line;
  return {
    serial,
    detail,
    item_id: item.id,
    item_name: item.name,
    company_name: item.company_name,
    reference: receipt?.invoice_number ?? '',
    party_name: receipt?.particulars ?? '',
    batch_number: receipt?.batch_number ?? '',
    manufactured: receipt?.manufactured ?? '',
    expiry: receipt?.expiry ?? '',
    invoice_id: receipt?.invoice_id ?? '',
    opening_stock: units(line.opening),
    inward: units(line.inward),
    total: units(line.total),
    outward: units(line.outward),
    closing_stock: units(line.closing),
    damage: units(line.damage),
    mrp: item.mrp,
  };
}
