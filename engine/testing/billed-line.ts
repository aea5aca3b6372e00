import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import type { BooksDatabase } from '@zarvo/service/database';
import { returnLines } from '../src/bills/return-lines';
import type { Party } from '../src/sample/masters';

interface BilledGoods {
  party: Pick<Party, 'account' | 'gstin'>;
  item: string;
  number: string;
  batch: string;
  /** Some bills have a batch twice, at two rates, before GST. */
  rate: number;
}

/** It comes back at what is left of its bill, which may be paise off; without a GSTIN on it, with the tax inside. */
const HIGHEST_WITH_TAX = 1.3;

/** What a return to the supplier chooses of one of his bills. */
export function billedLine(database: BooksDatabase, billed: BilledGoods): ReturnBillLine {
  const { party, item, number, batch, rate } = billed;
  const { account, gstin } = party;
  const query = { type: 'PR', account, gstin, name: '', products: [item], exclude: '' } as const;
  const found = returnLines(database, query).lines.find(
    ({ invoice_no, unit_price, ...line }) =>
      invoice_no === number &&
      line.batch === batch &&
      unit_price > rate - 1 &&
      unit_price < rate * HIGHEST_WITH_TAX + 1,
  );
  if (!found) throw new Error(`Bill ${number} has no such goods.`);
  return found;
}
