import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import type { BooksDatabase } from '@zarvo/service/database';
import { returnLines } from '../src/bills/return-lines';

interface BilledGoods {
  account: string;
  item: string;
  number: string;
  batch: string;
  /** Some bills have a batch twice, at two rates. It comes back at about one of them: with GST that nobody may claim. */
  rate: number;
}

/** What a return to the supplier chooses of one of his bills. */
export function billedLine(database: BooksDatabase, billed: BilledGoods): ReturnBillLine {
  const { account, item, number, batch, rate } = billed;
  const query = { type: 'PR', account, gstin: '', name: '', products: [item], exclude: '' } as const;
  const [found] = returnLines(database, query)
    .lines.filter(line => line.invoice_no === number && line.batch === batch)
    .sort((a, b) => Math.abs(a.unit_price - rate) - Math.abs(b.unit_price - rate));
  if (!found) throw new Error(`Bill ${number} has no such goods.`);
  return found;
}
