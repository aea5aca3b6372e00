/*
 * Totals a period's credit bills by party, for sales or purchases as the direction asks, in gross
 * and net. The database sums the bill lines by account; names, cities and PANs come from a second
 * query, are joined in memory by account id, and the result is sorted.
 */
import type { TdsTcsRow } from '@zarvo/native-contract/books/reports/gst/tds-tcs';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { compareText } from '@zarvo/values/text-order';
import { rupees } from '../../figures/amounts';
import { billLines } from '../../figures/bill-lines';
import { CHARGED_GROSS, SOLD_GROSS } from '../../figures/gst-lines';
import type { Period } from '../../figures/year-bounds';

/** A GSTIN holds its owner's PAN, the same in every state. */
const PARTIES = `
  SELECT accounts_master.id AS account_id, display_name AS name, city,
    coalesce(nullif(accounts_master.pan, ''), nullif(address.pan, ''), (
      SELECT substr(gstin, 3, 10) FROM accounts_addresses
      WHERE account = accounts_master.id AND length(gstin) = 15 LIMIT 1), '') AS pan
  FROM accounts_master LEFT JOIN accounts_addresses address ON address.id = default_address_id`;

/** What each party bought or supplied on credit, by city and name. */
export function tdsTcs(database: BooksDatabase, period: Period, direction: 'S' | 'P'): TdsTcsRow[] {
  const isSale = direction === 'S';
  // Gross adds ITEM lines alone. In net, a LESS line counts against the bill whichever sign it is
  // stored with, hence the abs: a line of 1000 with a LESS of 50 or of −50 gives 950.
  const turnovers = billLines<{ account: string | null; gross: number; net: number }>(
    database,
    { types: [isSale ? 'SIN' : 'PIN'], period, paymentMode: 'credit' },
    `party_account AS account, sum(iif(line_type = 'ITEM', ${isSale ? SOLD_GROSS : CHARGED_GROSS}, 0)) AS gross,
     sum(iif(line_type = 'LESS', -abs(net_amount), net_amount)) AS net`,
    'GROUP BY party_account',
  );
  const parties = rows<Omit<TdsTcsRow, 'gross' | 'net'>>(database, PARTIES);
  const byAccount = new Map(parties.map(party => [party.account_id, party]));
  return turnovers
    .flatMap(({ account, gross, net }) => {
      // A turnover whose account is null or not in the master finds no party and is dropped.
      const party = byAccount.get(account ?? '');
      return party ? [{ ...party, gross: rupees(gross), net: rupees(net) }] : [];
    })
    .sort((a, b) => compareText(a.city, b.city) || compareText(a.name, b.name));
}
