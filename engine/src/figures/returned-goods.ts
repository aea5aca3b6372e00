import { type BooksDatabase, rows } from '@zarvo/service/database';

export interface ReturnedGoods {
  /** How many of these units of a purchase went back; each returned unit is taken off once. */
  take(invoice: string, item: string, quantity: number): number;
}

interface StoredReturn {
  item: string;
  quantity: number;
  /** The purchases that it can mean: suppliers' numbers aren't always unique. */
  bills: string | null;
}

const RETURNS = `
  SELECT line.product_id AS item, sum(line.quantity) AS quantity,
    (SELECT group_concat(bill.id) FROM invoice_master bill
     WHERE bill.invoice_type = 'PIN' AND bill.invoice_date = line.original_invoice_date
       AND upper(trim(bill.invoice_number)) = upper(trim(line.original_invoice_number))
       AND (bill.party_account = back.party_account OR (back.party_account IS NULL AND bill.party_account IS NULL
         AND (SELECT name FROM invoice_party_details WHERE id = bill.party) = party.name COLLATE NOCASE))) AS bills
  FROM invoice_master back JOIN invoice_items line ON line.invoice = back.id
  JOIN invoice_party_details party ON party.id = back.party
  WHERE back.invoice_type = 'PR' AND back.date <= ? AND line.line_type = 'ITEM' AND line.calculation_mode <> 'amount'
    AND line.original_invoice_number <> ''
  GROUP BY line.product_id, line.original_invoice_date, upper(trim(line.original_invoice_number)),
    coalesce(back.party_account, party.name)`;

/** What went back to suppliers up to a day, by the purchases that it came with. */
export function returnedGoods(database: BooksDatabase, day: string): ReturnedGoods {
  const left = new Map<string, { quantity: number }>();
  for (const { item, quantity, bills } of rows<StoredReturn>(database, RETURNS, day)) {
    const shared = { quantity };
    for (const bill of bills?.split(',') ?? []) left.set(`${bill} ${item}`, shared);
  }
  return {
    take(invoice, item, quantity) {
      const returned = left.get(`${invoice} ${item}`);
      const taken = Math.min(returned?.quantity ?? 0, quantity);
      if (returned) returned.quantity -= taken;
      return taken;
    },
  };
}
