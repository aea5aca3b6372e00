import type { BillWiseBill } from '@zarvo/native-contract/books/reports/analytics/bill-wise';
import type { DayPurchases, DaySales } from '@zarvo/native-contract/books/reports/analytics/day-to-day';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { rupees } from '../../figures/amounts';
import { type BillLineChoice, BY_BILL, billLines, writtenBillLines } from '../../figures/bill-lines';
import { IS_CHARGED } from '../../figures/gst-lines';
import type { JsonPart } from '../../figures/written-json';
import type { Period } from '../../figures/year-bounds';
import { type SaleBillChoice, saleBills } from '../lines/json-lines';

// Both reports here count a bill by the same amounts, because a day of the one opens on its bills in the other, and
// their sum has to be the day's.

type Trade = 'sales' | 'purchases';

export interface TradeChoice extends SaleBillChoice {
  trade: Trade;
  returns: boolean;
  /** The id of a category, which keeps only the bills with a line of it; empty for all bills. */
  category: string;
}

const TYPES = {
  sales: { bills: 'SIN', returns: 'SR' },
  purchases: { bills: 'PIN', returns: 'PR' },
} as const;

const ofItems = (amount: string) => `coalesce(sum(${amount}) FILTER (WHERE line_type = 'ITEM'), 0)`;

const TAX = 'cgst_amount + sgst_amount + igst_amount';

/**
 * SQL for the amounts of a bill. A sale counts with the item lines that were asked for, a purchase with its charges, as
 * its supplier wrote it.
 */
const AMOUNTS: Record<Trade, { amount: string; tax: string }> = {
  sales: { amount: ofItems('net_amount'), tax: ofItems(TAX) },
  purchases: { amount: 'bill_amount', tax: `iif(${IS_CHARGED}, bill_tax, 0)` },
};

function chosenBills(
  period: Period,
  { trade, returns, category, ...filters }: TradeChoice,
): [BillLineChoice, { condition?: string; values?: Record<string, string> }] {
  return [
    { types: [TYPES[trade][returns ? 'returns' : 'bills']], period, ...saleBills(filters) },
    category
      ? { condition: "AND line_type = 'ITEM' AND item_category = @category", values: { category } }
      : {},
  ];
}

const BILL: Record<keyof BillWiseBill, string> = {
  invoice_id: 'invoice',
  invoice_number: 'invoice_number',
  date: 'date',
  party_name: "iif(trim(party_name) = '', 'Cash', party_name)",
  city: 'party_place',
  series: 'series',
  series_id: 'document_series',
  payment_mode: 'payment_mode',
  // Every sale that isn't marked as retail counts as wholesale, which is where the report begins: so each bill is in
  // one of the two.
  trade_channel: "iif(trade_channel = 'retail', 'retail', 'wholesale')",
  analysis_amount: `${AMOUNTS.sales.amount} / 100.0`,
  net_amount: 'bill_amount / 100.0',
};

/** The data of a `BillWiseAnswer` as JSON. */
export function billWise(database: BooksDatabase, period: Period, choice: TradeChoice): JsonPart[] {
  const [chosen, { condition = '', values }] = chosenBills(period, choice);
  const bills = writtenBillLines(database, chosen, BILL, `${condition} ${BY_BILL}`, values);
  const series = rows(database, 'SELECT id, series AS name FROM document_series ORDER BY series, id');
  return ['{"bills":', ...bills, `,"series":${JSON.stringify(series)}}`];
}

const PAYMENTS = { credit: 'credit', cash: 'cash', card: 'card', wallet: 'card' } as const;

interface CountedBill {
  date: string;
  payment_mode: keyof typeof PAYMENTS;
  amount: number;
}

type Day = Record<'credit' | 'cash' | 'card' | 'total', number>;

/** The trade of each day, in paise. */
function dayToDay(
  database: BooksDatabase,
  period: Period,
  { with_tax, ...choice }: TradeChoice & { with_tax: 'Y' | 'N' },
): Map<string, Day> {
  const { amount, tax } = AMOUNTS[choice.trade];
  const [chosen, { condition = '', values }] = chosenBills(period, choice);
  const bills = billLines<CountedBill>(
    database,
    chosen,
    `date, payment_mode, ${with_tax === 'Y' ? amount : `${amount} - (${tax})`} AS amount`,
    `${condition} GROUP BY date, entry`,
    values,
  );
  const days = new Map<string, Day>();
  for (const bill of bills) {
    const day = days.get(bill.date) ?? { credit: 0, cash: 0, card: 0, total: 0 };
    day[PAYMENTS[bill.payment_mode]] += bill.amount;
    day.total += bill.amount;
    days.set(bill.date, day);
  }
  return days;
}

type DayChoice = Omit<TradeChoice, 'trade'> & { with_tax: 'Y' | 'N' };

export function dayToDaySales(database: BooksDatabase, period: Period, choice: DayChoice): DaySales[] {
  const days = dayToDay(database, period, { ...choice, trade: 'sales' });
  return Array.from(days, ([date, day]) => ({
    date,
    credit_sales: rupees(day.credit),
    cash_sales: rupees(day.cash),
    card_sales: rupees(day.card),
    total_sales: rupees(day.total),
  }));
}

export function dayToDayPurchases(
  database: BooksDatabase,
  period: Period,
  choice: DayChoice,
): DayPurchases[] {
  const days = dayToDay(database, period, { ...choice, trade: 'purchases' });
  return Array.from(days, ([date, day]) => ({
    date,
    credit_purchases: rupees(day.credit),
    cash_purchases: rupees(day.cash),
    card_purchases: rupees(day.card),
    total_purchases: rupees(day.total),
  }));
}
