/** SQL for what tells a bill and the rate of some of its goods. */
interface SettledGoods {
  account: string;
  number: string;
  date: string;
  rate: string;
}

/**
 * The present HSN code, in SQL, of the goods that a party was billed for at this rate, where they have one code alone.
 * Notes may name a bill by its number alone, and settle a price without GST.
 */
export function settledHsn({ account, number, date, rate }: SettledGoods): string {
  return `(SELECT iif(min(sold.hsn) = max(sold.hsn), min(sold.hsn), '')
    FROM invoice_master settled
    JOIN invoice_items goods ON goods.invoice = settled.id
    JOIN stock ON stock.id = goods.product_id
    JOIN stock_groups sold ON sold.id = stock."group"
    WHERE ${number} <> '' AND settled.party_account IS ${account} AND settled.invoice_type IN ('SIN', 'PIN')
      AND settled.invoice_number = ${number} COLLATE NOCASE AND ${date} IN ('', settled.invoice_date)
      AND ${rate} IN (0, goods.tax_rate))`;
}
