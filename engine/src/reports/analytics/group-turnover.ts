import type {
  GroupTurnover,
  TurnoverParty,
} from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { areaLabel } from '@zarvo/values/area-label';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { rupees, units } from '../../figures/amounts';
import { billLines } from '../../figures/bill-lines';
import { convert } from '../../figures/convert';
import { itemsByName } from '../../figures/items-by-name';
import type { Period } from '../../figures/year-bounds';
import { type SaleBillChoice, saleBills } from '../lines/json-lines';
import { partyDetails } from '../lines/party-details';
import { accountsOfTypes } from './accounts-of-types';
import { counterName, type Trade } from './party-products';

interface TurnoverChoice extends SaleBillChoice {
  kind: Trade;
  party_type: 'both' | 'customer' | 'farmer' | 'supplier';
  companies: readonly string[];
}

/** Whoever pays at once counts as a farmer, with an account or without. */
const IS_CUSTOMER = `(payment_mode <> 'cash' AND party_account IS NOT NULL
  AND party_account IN (${accountsOfTypes('Customer', 'Customer - Supplier')}))`;

/** What customers bought less what they sold to the shop, or what was bought of suppliers. */
const SIDES = {
  sales: {
    types: ['SIN', 'SR', 'PIN', 'PR'],
    added: "('SIN', 'PR')",
    condition: `AND (invoice_type IN ('SIN', 'SR')
      OR party_account IN (${accountsOfTypes('Customer', 'Customer - Supplier', 'Farmer')}))`,
  },
  purchases: { types: ['PIN', 'PR'], added: "('PIN')", condition: '' },
} as const;

const WHO = { both: '', supplier: '', customer: `AND ${IS_CUSTOMER}`, farmer: `AND NOT ${IS_CUSTOMER}` };

type Line = [party: string, name: string, place: string, product: string, units: number, paise: number];

/** What each party took of each product group. */
export function groupTurnover(
  database: BooksDatabase,
  period: Period,
  { kind, party_type, companies, ...choice }: TurnoverChoice,
): GroupTurnover {
  const { types, added, condition } = SIDES[kind];
  const sign = `iif(invoice_type IN ${added}, 1, -1)`;
  // One text: 100,000 rows would take several times as long.
  const [found] = billLines<{ text: string }>(
    database,
    { types, period, ...saleBills(choice) },
    `json_group_array(json_array(coalesce(party_account, ''), iif(party_account IS NULL, party_name, ''),
       iif(party_account IS NULL, party_place, ''), product_id, ${sign} * units, ${sign} * net_amount)) AS text`,
    `AND line_type = 'ITEM' AND product_id IS NOT NULL ${condition} ${WHO[party_type]}`,
  );
  const lines: Line[] = JSON.parse(found?.text ?? '[]');

  const groups = new Places<GroupTurnover['groups'][number]>();
  const codes = new Map(
    rows<{ name: string; code: string }>(database, 'SELECT name, sku AS code FROM stock_groups').map(
      ({ name, code }) => [name, code],
    ),
  );
  const items = new Map(
    itemsByName(database)
      .filter(item => !companies.length || companies.includes(item.company_name))
      .map(({ id, product_name: name, packing_factor }) => [id, { name, packing_factor }]),
  );
  const accounts = partyDetails(database);
  const parties = new Places<TurnoverParty>();
  const cells = new Map<number, Map<number, [quantity: number, converted: number, paise: number]>>();
  for (const [id, name, place, product, quantity, paise] of lines) {
    const item = items.get(product);
    if (!item) continue;
    const group = groups.of(item.name, () => ({ name: item.name, code: codes.get(item.name) ?? '' }));
    const party = parties.of(id || `${name}\n${place}`.toUpperCase(), () => {
      const account = accounts.get(id);
      return {
        id,
        name: account?.name ?? counterName(name),
        trade_name: account?.trade_name ?? '',
        area: account?.area ?? areaLabel({ area: place, city: '' }),
        representative: account?.representative ?? '',
      };
    });
    const ofParty = cells.get(party) ?? new Map();
    cells.set(party, ofParty);
    const cell = ofParty.get(group) ?? [0, 0, 0];
    ofParty.set(group, cell);
    cell[0] += quantity;
    cell[1] += convert(item.packing_factor, quantity);
    cell[2] += paise;
  }
  return {
    groups: groups.list,
    parties: parties.list,
    cells: [...cells].flatMap(([party, ofParty]) =>
      [...ofParty].map(([group, [quantity, converted, paise]]): GroupTurnover['cells'][number] => [
        ...([party, group, units(quantity), roundSixDecimals(converted), rupees(paise)] as const),
      ]),
    ),
  };
}

/** A list that knows where in it each of its entries stands. */
class Places<Entry> {
  readonly list: Entry[] = [];
  readonly #places = new Map<string, number>();

  of(key: string, make: () => Entry): number {
    const known = this.#places.get(key);
    if (known !== undefined) return known;
    this.#places.set(key, this.list.length);
    return this.list.push(make()) - 1;
  }
}
