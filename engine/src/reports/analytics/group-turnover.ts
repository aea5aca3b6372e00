import type { GroupTurnover } from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import type { BooksDatabase } from '@zarvo/service/database';
import { CUSTOMER_TYPES, DEALER_TYPES } from '@zarvo/values/party-types';
import { accountsOfTypes } from '../../figures/accounts-of-types';
import { writtenBillLines } from '../../figures/bill-lines';
import { itemsByName } from '../../figures/items-by-name';
import type { JsonPart } from '../../figures/written-json';
import type { Period } from '../../figures/year-bounds';
import { type SaleBillChoice, saleBills } from '../lines/json-lines';
import type { Trade } from './party-products';

interface TurnoverChoice extends SaleBillChoice {
  kind: Trade;
  party_type: 'both' | 'customer' | 'farmer' | 'supplier';
  companies: readonly string[];
}

/** SQL that tells customers from farmers: whoever pays at once counts as a farmer, with an account or without. */
const IS_CUSTOMER = `(payment_mode <> 'cash' AND party_account IS NOT NULL
  AND party_account IN (${accountsOfTypes(...DEALER_TYPES)}))`;

/**
 * The amounts of each side: what customers bought less what they sold to the shop, or what was bought from suppliers.
 */
const SIDES = {
  sales: {
    types: ['SIN', 'SR', 'PIN', 'PR'],
    added: "('SIN', 'PR')",
    condition: `AND (invoice_type IN ('SIN', 'SR')
      OR party_account IN (${accountsOfTypes(...CUSTOMER_TYPES)}))`,
  },
  purchases: { types: ['PIN', 'PR'], added: "('PIN')", condition: '' },
} as const;

const WHO = { both: '', supplier: '', customer: `AND ${IS_CUSTOMER}`, farmer: `AND NOT ${IS_CUSTOMER}` };

/**
 * A `GroupTurnover` as JSON, with a row for each line. Most parties bought of a group only once, so adding up the rows
 * here would leave nearly as many to send.
 */
export function groupTurnover(
  database: BooksDatabase,
  period: Period,
  { kind, party_type, companies, ...choice }: TurnoverChoice,
): JsonPart[] {
  const { types, added, condition } = SIDES[kind];
  const sign = `iif(invoice_type IN ${added}, 1, -1)`;
  const columns: Record<keyof GroupTurnover, string> = {
    party: 'coalesce(party_account, party_name || char(10) || party_place)',
    product_id: 'product_id',
    units: `${sign} * units`,
    paise: `${sign} * net_amount`,
  };
  const ofCompanies = companies.length ? 'AND product_id IN (SELECT value FROM json_each(@chosen))' : '';
  const chosen = companies.length
    ? itemsByName(database).filter(({ company_name }) => companies.includes(company_name))
    : [];
  return writtenBillLines(
    database,
    { types, period, ...saleBills(choice) },
    columns,
    `AND line_type = 'ITEM' AND product_id IS NOT NULL ${condition} ${WHO[party_type]} ${ofCompanies}`,
    { chosen: JSON.stringify(chosen.map(({ id }) => id)) },
  );
}
