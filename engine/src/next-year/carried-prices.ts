import { type BooksDatabase, values } from '@zarvo/service/database';
import { AGREED_PRICES, type AgreedPrices } from '../reports/ledgers/rate-differences';
import { carriedKind } from './carried-kind';

/**
 * With whom the year agreed prices that are still open: where its books don't lie beside the new ones, something is
 * missing of these parties alone. Always one record, so that the new year knows of none, too.
 */
export const carriedPrices = carriedKind<AgreedPrices>({
  name: AGREED_PRICES,
  closed: ({ database }) => new Map([['parties', { accounts: openPrices(database) }]]),
  // Earlier versions brought nothing of this over.
  opened: () => new Map(),
  carry() {},
});

function openPrices(old: BooksDatabase): string[] {
  return values<string>(
    old,
    `SELECT DISTINCT bill.party_account FROM invoice_items line JOIN invoice_master bill ON bill.id = line.invoice
     WHERE line.agreed_unit_price > 0 AND bill.party_account IS NOT NULL
       AND round(line.agreed_unit_price * line.quantity / 10) <> line.net_amount
       AND line.id NOT IN (SELECT rate_difference_source FROM invoice_items WHERE rate_difference_source IS NOT NULL)
     ORDER BY bill.party_account`,
  );
}
