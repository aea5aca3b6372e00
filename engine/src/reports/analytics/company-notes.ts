import { type BooksDatabase, rows } from '@zarvo/service/database';
import { groupBy } from '@zarvo/values/group-by';
import { isNamedBill, NAMING_LINES } from '../../figures/bill-party';
import { splitByValue, type TaxMode } from '../../figures/line-cost';
import type { Period } from '../../figures/year-bounds';

export type NoteType = 'CNR' | 'DNR' | 'DNI' | 'CNI';

interface NoteLine {
  type: NoteType;
  party: string;
  /** Of a party without an account. */
  name: string;
  amount: number;
}

interface StoredNoteLine extends NoteLine {
  /** The bills that it can mean, as a list in JSON. */
  bills: string;
}

interface CompanyGoods {
  bill: string;
  /** Empty for goods of no company. */
  company: string;
  amount: number;
}

/** Notes tell their price without goods: these lines have no item. */
const notesFor = (taxMode: TaxMode) => `
  SELECT back.invoice_type AS type, coalesce(back.party_account, '') AS party,
    iif(back.party_account IS NULL, trim(party.name), '') AS name,
    line.${taxMode === 'inclusive' ? 'net_amount' : 'taxable_amount'} AS amount,
    (SELECT json_group_array(named.id) FROM invoice_master named WHERE ${isNamedBill()}) AS bills
  FROM ${NAMING_LINES}
  WHERE back.invoice_type IN ('CNR', 'DNR', 'DNI', 'CNI') AND back.date BETWEEN @start AND @end
    AND line.line_type = 'ITEM' AND line.product_id IS NULL
  ORDER BY back.date, back.entry, line.position`;

const GOODS = `
  SELECT line.invoice AS bill, coalesce(company.name, '') AS company, sum(line.net_amount) AS amount
  FROM invoice_items line JOIN stock item ON item.id = line.product_id
  JOIN stock_groups product ON product.id = item."group"
  LEFT JOIN item_companies company ON company.id = product.company
  WHERE line.invoice IN (SELECT value FROM json_each(?)) AND line.line_type = 'ITEM'
  GROUP BY bill, company.id ORDER BY company.id`;

/**
 * Amounts of notes that name no goods, in paise, for the companies of the goods on the bill that they name, by the value
 * of these. A line without such a bill has no company.
 */
export function companyNotes(
  database: BooksDatabase,
  period: Period,
  taxMode: TaxMode,
): (NoteLine & { company: string })[] {
  const notes = rows<StoredNoteLine>(database, notesFor(taxMode), period).map(({ bills, ...note }) => {
    const named: string[] = JSON.parse(bills);
    return { note, named };
  });
  const bills = JSON.stringify(notes.flatMap(({ named }) => named));
  const goodsOf = groupBy(rows<CompanyGoods>(database, GOODS, bills), ({ bill }) => bill);
  return notes.flatMap(({ note, named }) => {
    const goods = named.flatMap(bill => goodsOf.get(bill) ?? []);
    const values = goods.map(({ amount }) => amount);
    const total = values.reduce((sum, value) => sum + value, 0);
    if (total === 0) return { ...note, company: '' };
    const parts = splitByValue(note.amount, values, total);
    return goods.map(({ company }, place) => ({ ...note, company, amount: parts[place] ?? 0 }));
  });
}
