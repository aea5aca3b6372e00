import { isNamedBill, type NamingLine } from './bill-party';

/** SQL for a line of a note: the bill that it names, and the rate of the goods that it is about. */
interface SettledGoods extends NamingLine {
  rate: string;
}

/**
 * The present HSN code, in SQL, of the goods of the named bill at this rate, where they have one code alone. Notes may
 * settle a price without GST.
 */
export function settledHsn({ rate, ...naming }: SettledGoods): string {
  const { account, date } = naming;
  const codeAmong = (bills: string) => `(SELECT iif(min(sold.hsn) = max(sold.hsn), min(sold.hsn), '')
    FROM ${bills} named
    JOIN invoice_items goods ON goods.invoice = named.id
    JOIN stock ON stock.id = goods.product_id
    JOIN stock_groups sold ON sold.id = stock."group"
    WHERE ${isNamedBill(naming)} AND ${rate} IN (0, goods.tax_rate))`;
  // Without a date, a number would be looked for in all bills. With the limit, the database begins with those of the party.
  const ofParty = `(SELECT id, invoice_type, invoice_number, invoice_date, party_account, party
    FROM invoice_master WHERE party_account = ${account} LIMIT -1)`;
  return `CASE WHEN ${date} = '' AND ${account} IS NOT NULL THEN ${codeAmong(ofParty)}
    ELSE ${codeAmong('invoice_master')} END`;
}
