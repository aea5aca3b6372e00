import type { ExtraDiscountRow } from '@zarvo/native-contract/books/reports/analytics/extra-discounts';
import type { BooksDatabase } from '@zarvo/service/database';
import { CUSTOMER_TYPES, SUPPLIER_TYPES } from '@zarvo/values/party-types';
import { accountsOfTypes } from '../../figures/accounts-of-types';
import { rupees } from '../../figures/amounts';
import { billLines } from '../../figures/bill-lines';
import { CHARGED_GROSS, SOLD_GROSS } from '../../figures/gst-lines';
import type { Period } from '../../figures/year-bounds';

interface DiscountChoice {
  party_type: 'customer' | 'supplier';
  registration?: 'registered' | 'unregistered' | undefined;
}

/** For each side its kinds of document and its types of account. Both are needed, since some parties buy and sell. */
const SIDES = {
  customer: { types: ['SIN', 'SR'], accounts: CUSTOMER_TYPES, gross: SOLD_GROSS },
  supplier: { types: ['PIN', 'PR'], accounts: SUPPLIER_TYPES, gross: CHARGED_GROSS },
} as const;

const SECOND_STAGE = `coalesce(json_extract(discounts, '$[1].applied_amount'), 0)`;

const columnsWith = (
  gross: string,
) => `invoice AS invoice_id, invoice_type AS kind, party_account AS party_id, party_name, date,
  invoice_number, party_place AS place, sum(${gross}) AS gross, sum(net_amount) AS net,
  sum(discount_amount) AS discount, sum(CAST(round(100 * ${SECOND_STAGE}) AS INTEGER)) AS extra`;

/** The bill's own discount leaves out the others before their lines are read. */
const DISCOUNTED =
  'AND bill_discount <> 0 GROUP BY invoice HAVING sum(discount_amount) <> 0 ORDER BY date, entry';

type SummedBill = Omit<
  ExtraDiscountRow,
  'gross_amount' | 'net_amount' | 'discount_amount' | 'extra_discount'
> &
  Record<'gross' | 'net' | 'discount' | 'extra', number>;

/** The bills and returns on credit that have any discount. */
export function extraDiscounts(
  database: BooksDatabase,
  period: Period,
  { party_type, registration }: DiscountChoice,
): ExtraDiscountRow[] {
  const { types, accounts, gross } = SIDES[party_type];
  const choice = {
    types,
    period,
    paymentMode: 'credit',
    ...(registration && { isRegistered: registration === 'registered' }),
  };
  // Most bills are wanted: by date they are read three times as fast as party after party.
  const ofParties = `AND line_type = 'ITEM' AND +party_account IN (${accountsOfTypes(...accounts)})`;
  const bills = billLines<SummedBill>(database, choice, columnsWith(gross), `${ofParties} ${DISCOUNTED}`);
  return bills.map(({ gross: whole, net, discount, extra, ...bill }) => {
    const sign = bill.kind === 'SR' || bill.kind === 'PR' ? -1 : 1;
    const signed = (paise: number) => rupees(sign * paise) || 0;
    return {
      ...bill,
      gross_amount: signed(whole),
      net_amount: signed(net),
      discount_amount: signed(discount - extra),
      extra_discount: signed(extra),
    };
  });
}
