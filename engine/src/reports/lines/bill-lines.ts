import type {
  BillLine,
  BillLineKind,
  ListedBillLines,
} from '@zarvo/native-contract/books/reports/lines/bill-lines';
import type { BooksDatabase } from '@zarvo/service/database';
import { accountsOfTypes } from '../../figures/accounts-of-types';
import { rupees, units } from '../../figures/amounts';
import { billTable, linesFor } from '../../figures/bill-lines';
import { isNamedBill } from '../../figures/bill-party';
import { type UnbilledGoods, unbilledGoods } from '../../figures/unbilled-goods';
import type { JsonPart } from '../../figures/written-json';
import type { Period } from '../../figures/year-bounds';
import { type SaleBillChoice, saleBills } from './json-lines';

const TYPES = { sales: 'SIN', purchases: 'PIN', 'sales-returns': 'SR', 'purchase-returns': 'PR' } as const;

const MOVES = {
  sales: 'sales',
  purchases: 'purchases',
  'sales-returns': 'sales_returns',
  'purchase-returns': 'purchase_returns',
} as const;

const RATE = 'net_amount * 10.0 / nullif(units, 0)';

const PRICES: Record<BillLineKind, string> = {
  sales: 'iif(units = 0, NULL, included_unit_price)',
  purchases: 'iif(units = 0, NULL, nullif(agreed_unit_price, 0))',
  'sales-returns': RATE,
  'purchase-returns': RATE,
};

/** Every return tells the date of its bill, and then it doesn't matter who has the bill by now. */
const SALE_OF_RETURN = isNamedBill({
  ...{ type: "'SR'", account: 'NULL', gstin: "''", name: "''" },
  ...{ number: 'original_invoice_number', date: 'original_invoice_date' },
});

/** What was sold of the item on the bill that the return names, under names that no returned line has. */
const NAMED_SALE = `
  (SELECT json_object('bill', sold_on_bill, 'date', sold_date, 'qty', sum(sold_units) / 1000.0,
     'price', sum(sold_price * sold_units) / nullif(sum(sold_units), 0), 'amount', sum(sold_amount) / 100.0)
   FROM (SELECT invoice AS sold_by, invoice_number AS sold_on_bill, date AS sold_date, product_id AS sold_item,
       units AS sold_units, included_unit_price AS sold_price, net_amount AS sold_amount
     FROM (${linesFor('')}) WHERE line_type = 'ITEM')
   WHERE sold_by IN (SELECT named.id FROM invoice_master named WHERE ${SALE_OF_RETURN}) AND +sold_item = product_id
   GROUP BY sold_by LIMIT 1)`;

/** Nothing for a return that names none. */
const RETURNED_SALE = `
  coalesce(${NAMED_SALE}, iif(original_invoice_number = '', NULL, json_object(
    'bill', original_invoice_number, 'date', original_invoice_date, 'qty', NULL, 'price', NULL, 'amount', NULL)))`;

/** Bills with the party's own number bear the shop's, too. */
const BILL: Record<keyof ListedBillLines['bills'], string> = {
  entry: 'entry',
  bill_id: 'id',
  date: 'date',
  bill: 'invoice_number',
  ref: "iif(invoice_type IN ('PIN', 'SR'), series || series_number, '')",
  party_id: "coalesce(party_account, '')",
  party: 'party_name',
  place: 'party_place',
};

function lineColumns(kind: BillLineKind, isMatched: boolean): Record<string, string> {
  const columns: Record<Exclude<keyof ListedBillLines['lines'], 'sale'>, string> = {
    entry: 'entry',
    id: 'id',
    item_id: "coalesce(product_id, '')",
    batch: 'batch_number',
    units: 'units',
    paise: 'net_amount',
    price: PRICES[kind],
    value: `round(${PRICES[kind]} * units / 1000.0, 2)`,
  };
  return { ...columns, ...(isMatched && { sale: `json(${RETURNED_SALE})` }) };
}

interface LineChoice extends SaleBillChoice {
  kind: BillLineKind;
  party?: string | undefined;
  match?: 'Dealer' | 'Farmer' | undefined;
}

/** The item lines of one kind of bill, with the goods that are still to be billed: `ListedBillLines` as JSON. */
export function billLineStatement(database: BooksDatabase, period: Period, choice: LineChoice): JsonPart[] {
  const { kind, party, match } = choice;
  // Goods have no mode of payment and no GSTIN before they are billed, and name no sale.
  const isOfBills = choice.payment_mode || choice.registration || match;
  const goods = isOfBills ? [] : unbilledGoods(database, MOVES[kind], period);
  const ofParty = goods.filter(({ party_account }) => !party || party_account === party).map(goodsLine);
  return billTable(
    database,
    { types: [TYPES[kind]], period, ...saleBills(choice) },
    {
      bills: BILL,
      lines: lineColumns(kind, match !== undefined),
      condition: `${party ? 'AND party_account = @party' : ''} ${match ? OF_MATCH[match] : ''}`,
      ...(party && { values: { party } }),
      more: { goods: JSON.stringify(ofParty) },
    },
  );
}

const FARMERS = `(${accountsOfTypes('Farmer')})`;

/** Whoever has an account and is no farmer deals. */
const OF_MATCH = {
  Farmer: `AND party_account IN ${FARMERS}`,
  Dealer: `AND party_account IS NOT NULL AND party_account NOT IN ${FARMERS}`,
};

function goodsLine(goods: UnbilledGoods): BillLine {
  const amount = goods.amount === null ? null : rupees(goods.amount);
  const qty = units(goods.units);
  const rate = amount === null ? null : amount / qty;
  return {
    id: goods.id,
    bill_id: '',
    date: goods.date,
    bill: goods.reference,
    ref: '',
    party_id: goods.party_account,
    party: goods.party_name,
    place: goods.place,
    item_id: goods.item,
    batch: goods.batch,
    receipt: true,
    qty,
    rate,
    price: rate,
    amount,
    value: amount,
    sale: null,
  };
}
