/*
 * Gives a row for each bill with what it counts for one company. The query does the adding, bill
 * by bill, with the company bound once for both uses of the shared condition; the code after it
 * puts the sum under sales or returns and prefers the account's name and area to those on the
 * bill.
 */
import type { CompanyTurnoverRow } from '@zarvo/native-contract/books/reports/analytics/company-turnover';
import type { BooksDatabase } from '@zarvo/service/database';
import { rupees } from '../../figures/amounts';
import { billLines } from '../../figures/bill-lines';
import type { Period } from '../../figures/year-bounds';
import { type SaleBillChoice, saleBills } from '../lines/json-lines';
import { partyDetails } from '../lines/party-details';
import { OF_COMPANY } from './company-analysis';

type SoldBill = Omit<CompanyTurnoverRow, 'id' | 'sales_amount' | 'return_amount'> & { amount: number };

/** SQL for what counts of a bill: the company's goods on it, and all its charges. */
const AMOUNT = `sum(CASE
  WHEN line_type = 'LESS' THEN -abs(net_amount)
  WHEN line_type <> 'ITEM' OR ${OF_COMPANY} THEN net_amount ELSE 0 END)`;

/** Every bill on credit, and every return, that has goods of the company. */
export function companyTurnover(
  database: BooksDatabase,
  period: Period,
  { manufacturer, registration }: Pick<SaleBillChoice, 'registration'> & { manufacturer: string },
): CompanyTurnoverRow[] {
  // The company is sought on the whole bill, not line by line, so that charges still reach the
  // sum. With 1,000 of its goods, 500 of others, a charge of 50 and a LESS line of 20, a bill
  // counts 1,000 + 0 + 50 - 20 = 1,030.
  const bills = billLines<SoldBill>(
    database,
    { types: ['SIN', 'SR'], period, ...saleBills({ payment_mode: 'credit', registration }) },
    `invoice AS invoice_id, invoice_type AS kind, coalesce(party_account, '') AS party_id, party_name,
     party_place AS place, invoice_number, series || series_number AS book_reference, date, ${AMOUNT} AS amount`,
    `AND invoice IN (SELECT invoice FROM invoice_items WHERE ${OF_COMPANY})
     GROUP BY invoice ORDER BY date, series_number, entry`,
    { company: manufacturer },
  );
  const parties = partyDetails(database);
  return bills.map(({ amount, ...bill }) => {
    const party = parties.get(bill.party_id);
    // The amount keeps its sign; the column alone tells a return from a sale.
    const isReturn = bill.kind === 'SR';
    return {
      ...bill,
      id: bill.invoice_id,
      party_name: party?.name ?? bill.party_name,
      place: party?.area ?? bill.place,
      sales_amount: isReturn ? 0 : rupees(amount),
      return_amount: isReturn ? rupees(amount) : 0,
    };
  });
}
