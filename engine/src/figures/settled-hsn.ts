import { isNamedBill, isOwnBill, type NamingLine, OWN_BILLS } from './bill-party';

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
  const codeOf = (
    bills: string,
    condition: string,
  ) => `(SELECT iif(min(sold.hsn) = max(sold.hsn), min(sold.hsn), '')
    FROM ${bills}
    JOIN invoice_items goods ON goods.invoice = named.id
    JOIN stock ON stock.id = goods.product_id
    JOIN stock_groups sold ON sold.id = stock."group"
    WHERE ${condition} AND ${isNamedBill(naming)} AND ${rate} IN (0, goods.tax_rate))`;
  return `CASE WHEN ${date} = '' AND ${account} IS NOT NULL THEN ${codeOf(OWN_BILLS, isOwnBill(account))}
    ELSE ${codeOf('invoice_master named', 'true')} END`;
}
