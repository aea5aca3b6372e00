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
import { type PartyDetails, partyDetails } from '../lines/party-details';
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

/** A list for each column. */
interface Lines {
  /** The id of the account, or a name and a place on two lines. */
  parties: string[];
  products: string[];
  quantities: number[];
  amounts: number[];
}

interface SoldItem {
  name: string;
  packing_factor: number;
  /** The place of its group, once a line has it. */
  group?: number;
}

/** Of one party and group. */
interface Cell {
  party: number;
  group: number;
  units: number;
  converted: number;
  paise: number;
}

/** What each party took of each product group. */
export function groupTurnover(
  database: BooksDatabase,
  period: Period,
  { kind, party_type, companies, ...choice }: TurnoverChoice,
): GroupTurnover {
  const { types, added, condition } = SIDES[kind];
  const sign = `iif(invoice_type IN ${added}, 1, -1)`;
  // A text for each column: 100,000 rows, or lists in one text, would take several times as long.
  const [found] = billLines<Record<keyof Lines, string>>(
    database,
    { types, period, ...saleBills(choice) },
    `json_group_array(coalesce(party_account, party_name || char(10) || party_place)) AS parties,
     json_group_array(product_id) AS products,
     json_group_array(${sign} * units) AS quantities, json_group_array(${sign} * net_amount) AS amounts`,
    `AND line_type = 'ITEM' AND product_id IS NOT NULL ${condition} ${WHO[party_type]}`,
  );
  const list = (text = '[]') => JSON.parse(text);
  const lines: Lines = {
    parties: list(found?.parties),
    products: list(found?.products),
    quantities: list(found?.quantities),
    amounts: list(found?.amounts),
  };

  const groups = new Places<GroupTurnover['groups'][number]>();
  const codes = new Map(
    rows<{ name: string; code: string }>(database, 'SELECT name, sku AS code FROM stock_groups').map(
      ({ name, code }) => [name, code],
    ),
  );
  const items = new Map(
    itemsByName(database)
      .filter(item => !companies.length || companies.includes(item.company_name))
      .map(({ id, product_name: name, packing_factor }): [string, SoldItem] => [
        id,
        { name, packing_factor },
      ]),
  );
  const parties = new Places<TurnoverParty>();
  const accounts = partyDetails(database);
  const partyOf = new Map<string, number>();
  const linesOf: number[][] = [];
  const itemOf = lines.products.map(product => items.get(product));
  for (const [line, item] of itemOf.entries()) {
    if (!item) continue;
    item.group ??= groups.of(item.name, { name: item.name, code: codes.get(item.name) ?? '' });
    const named = lines.parties[line] ?? '';
    const party = partyOf.get(named) ?? parties.of(...turnoverParty(named, accounts.get(named)));
    partyOf.set(named, party);
    const ofParty = linesOf[party] ?? [];
    linesOf[party] = ofParty;
    ofParty.push(line);
  }
  const cells = sumCells(linesOf, groups.list.length, lines, itemOf);
  return {
    groups: groups.list,
    parties: parties.list,
    cells: [
      cells.map(cell => cell.party),
      cells.map(cell => cell.group),
      cells.map(cell => units(cell.units)),
      cells.map(cell => roundSixDecimals(cell.converted)),
      cells.map(cell => rupees(cell.paise)),
    ],
  };
}

/** Party by party, one list of places serves all of them: a map of all cells would take longer than the database. */
function sumCells(
  linesOf: readonly (readonly number[])[],
  groupCount: number,
  lines: Lines,
  itemOf: readonly (SoldItem | undefined)[],
): Cell[] {
  const cells: Cell[] = [];
  const cellOfGroup = Array<number>(groupCount).fill(-1);
  for (const [party, ofParty] of linesOf.entries()) {
    const first = cells.length;
    for (const line of ofParty) {
      const { group = 0, packing_factor = 0 } = itemOf[line] ?? {};
      const place = cellOfGroup[group] ?? -1;
      // What stands before the party's first cell is another party's.
      const known = place < first ? undefined : cells[place];
      const cell = known ?? { party, group, units: 0, converted: 0, paise: 0 };
      if (!known) cellOfGroup[group] = cells.push(cell) - 1;
      const quantity = lines.quantities[line] ?? 0;
      cell.units += quantity;
      cell.converted += convert(packing_factor, quantity);
      cell.paise += lines.amounts[line] ?? 0;
    }
  }
  return cells;
}

function turnoverParty(
  named: string,
  account: PartyDetails | undefined,
): [key: string, party: TurnoverParty] {
  if (account) {
    const { name, trade_name, area, representative } = account;
    return [named, { id: named, name, trade_name, area, representative }];
  }
  const [name = '', place = ''] = named.split('\n');
  const area = areaLabel({ area: place, city: '' });
  return [named.toUpperCase(), { id: '', name: counterName(name), trade_name: '', area, representative: '' }];
}

/** A list that knows where in it each of its entries stands. */
class Places<Entry> {
  readonly list: Entry[] = [];
  readonly #places = new Map<string, number>();

  of(key: string, entry: Entry): number {
    const place = this.#places.get(key) ?? this.list.push(entry) - 1;
    this.#places.set(key, place);
    return place;
  }
}
