/*
 * Adds up what an account would stand at on a given day if all that is under way were settled: its
 * ledger balance, goods not billed yet, cheques not yet paid and agreed price differences. Each of
 * these becomes a section with a signed balance in paise, debit above zero, and the closing is
 * their sum. Signs are set where the parts are read, so the summing needs no cases; rupees and
 * units appear only in the result.
 */
import type {
  AccountPosition,
  PendingCheque,
} from '@zarvo/native-contract/books/reports/ledgers/account-summary';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { counted } from '@zarvo/values/format';
import { titleCaseItemName } from '@zarvo/values/item-name';
import type { AccountStatement } from '../../figures/account-rows';
import { paise, rupees, thousandths, units, worth } from '../../figures/amounts';
import { goodsNumberInSql } from '../../figures/goods-number';
import type { Period } from '../../figures/year-bounds';
import { chequePayment } from '../../issued-cheques/cheque-payment';
import { issuedCheques } from '../../issued-cheques/list-cheques';
import { type RateDifference, rateDifferences } from './rate-differences';

/** A document's part of a section, in paise and above zero in debit; its quantity in thousandths. */
interface Detail {
  id: string;
  date: string;
  reference: string;
  item_name: string;
  quantity: number;
  amount: number;
  invoice_id: string;
}

interface Section {
  id: string;
  desc: string;
  /**
   * Signed like the details' amounts, and their sum where the section has details.
   */
  balance: number;
  details?: Detail[];
}

/** What an account's balance comes to with all that is under way on the period's last day. */
export function accountPosition(
  database: BooksDatabase,
  period: Period,
  { account, opening, closing }: Pick<AccountStatement, 'account' | 'opening' | 'closing'>,
): AccountPosition {
  // All three readings look at the period's last day alone; its first day plays no part, so older
  // goods and cheques still count.
  const goods = unbilledGoods(database, account, period.end);
  const cheques = pendingCheques(database, account, period.end);
  const { open, notice } = rateDifferences(database, account, period.end);
  const underWay: Section[] = [
    detailed('goods_received', `D.C. Value - Received${unpriced(goods.received)}`, goods.received),
    detailed('goods_delivered', `D.C. Value - Delivered${unpriced(goods.delivered)}`, goods.delivered),
    { id: 'pending_cheques', desc: 'Pending Cheques', balance: sumOf(cheques) },
    detailed('rate_difference', 'Rate Difference', open.map(differenceDetail)),
  ];
  // Opening and ledger are shown even at 0. Another section needs a balance or a detail: goods
  // without a price come to 0 but stay in sight through their details.
  const sections: Section[] = [
    { id: 'opening', desc: 'Opening Balance', balance: opening },
    { id: 'ledger', desc: 'Ledger Balance', balance: closing - opening },
    ...underWay.filter(({ balance, details = [] }) => balance !== 0 || details.length > 0),
  ];
  const total = sections.reduce((sum, { balance }) => sum + balance, 0);
  // A balance of -500 fills only the credit column. In such a section the details change their
  // sign, so that they add up to the amount shown: -1000 and 300 behind -700 appear as 1000 and
  // -300.
  return {
    rows: sections.map(({ id, desc, balance }) => ({
      id,
      desc,
      debit: rupees(Math.max(0, balance)),
      credit: rupees(Math.max(0, -balance)),
    })),
    details: sections.flatMap(({ id: section, balance, details = [] }) =>
      details.map(detail => ({
        ...detail,
        section,
        quantity: units(detail.quantity),
        amount: rupees(balance < 0 ? -detail.amount : detail.amount),
      })),
    ),
    pending_cheques: cheques.map(cheque => ({ ...cheque, amount: rupees(cheque.amount) })),
    closing_balance: rupees(Math.abs(total)),
    closing_balance_is_credit: total < 0,
    notice,
  };
}

function detailed(id: string, desc: string, details: Detail[]): Section {
  return { id, desc, balance: sumOf(details), details };
}

function unpriced(goods: readonly Detail[]): string {
  // An entry worth 0 is taken as one without a price; the heading says how many there are, because
  // the section's sum leaves them out.
  const { length } = goods.filter(({ amount }) => amount === 0);
  return length ? ` (${counted(length, 'entry', 'entries')} without a price)` : '';
}

function sumOf(parts: readonly { amount: number }[]): number {
  return parts.reduce((sum, { amount }) => sum + amount, 0);
}

/** Goods that came or went by that day and were on no bill yet, at the price that was quoted. */
function unbilledGoods(database: BooksDatabase, account: string, day: string) {
  // What is left of a movement is its quantity less what bills dated up to that day took from it.
  // Of 100 delivered with 60 billed by then, 40 remain; a bill of the next day takes nothing off
  // yet. Movements that are fully billed drop out in the outer query.
  const found = rows<
    Omit<Detail, 'amount' | 'item_name' | 'invoice_id'> & {
      product: string;
      packing: string;
      price: number;
      received: number;
    }
  >(
    database,
    `SELECT * FROM
       (SELECT goods.id, goods.movement_date AS date, goods.movement_type = 'receipt' AS received,
          ${goodsNumberInSql('goods')} AS reference,
          product.name AS product, coalesce(packing.label, '') AS packing, goods.quoted_unit_price AS price,
          abs(goods.quantity_change)
            - (SELECT coalesce(sum(taken.quantity), 0) FROM invoice_goods_allocations taken
               JOIN invoice_items line ON line.id = taken.invoice_item JOIN invoice_master bill ON bill.id = line.invoice
               WHERE taken.movement = goods.id AND bill.date <= @day) AS quantity
        FROM inventory_movements goods
        JOIN stock item ON item.id = goods.product
        JOIN stock_groups product ON product.id = item."group"
        LEFT JOIN packings packing ON packing.id = item.packing
        WHERE goods.party_account = @account AND goods.movement_date <= @day
        ORDER BY goods.movement_date, goods.entry)
     WHERE quantity > 0`,
    { account, day },
  );
  // SQLite gives the comparison as 0 or 1, hence the conversion. Goods received are owed for and
  // count below zero, goods delivered above.
  const details = (isReceived: boolean) =>
    found
      .filter(({ received }) => Boolean(received) === isReceived)
      .map(
        ({ product, packing, price, received, ...goods }): Detail => ({
          ...goods,
          item_name: titleCaseItemName(product, packing),
          amount: worth(price, goods.quantity) * (isReceived ? -1 : 1),
          invoice_id: '',
        }),
      );
  return { received: details(true), delivered: details(false) };
}

/** Issued to the account by that day, and then neither paid out by the bank, nor cancelled, nor in the ledger already. */
function pendingCheques(database: BooksDatabase, account: string, day: string): PendingCheque[] {
  // The list's own status isn't enough: a cheque with a payment found by that day is dropped as
  // well, or it would count twice, here and in the ledger.
  return issuedCheques(database, { payee: account, status: 'pending', as_of: day })
    .filter(cheque => !chequePayment(database, cheque, day))
    .map(({ issued_date: date, cheque_number, narration, amount }) => {
      // The list gives rupees; paise are needed to add the cheques to the other sections, and the
      // result turns them back. They stay above zero, in debit, as a payment to the account does.
      return { date, cheque_number, voucher_number: '', narration, amount: paise(amount) };
    });
}

/**
 * `paise` is the difference's amount here and hides the imported function of that name within this
 * body.
 */
function differenceDetail({ date, paise, line }: RateDifference): Detail {
  return {
    id: line.line_id,
    date,
    reference: line.invoice_number,
    item_name: line.product_name,
    quantity: thousandths(line.quantity),
    amount: paise,
    // Only bills of these books can be opened.
    invoice_id: line.year ? '' : line.invoice_id,
  };
}
