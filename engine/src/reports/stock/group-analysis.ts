/*
 * Lists what parties bought or sold of the items in one stock group, with returns in figures of
 * their own. Billed lines are summed by party and item in the database; goods without a bill are
 * brought into the same PartyItem shape and put after them. Both then get names, packing and
 * converted quantities in one pass. The two sources aren't merged, so a party can have a row from
 * each for the same item.
 */
import type { GroupAnalysisRow } from '@zarvo/native-contract/books/reports/stock/group-analysis';
import { type BooksDatabase, values } from '@zarvo/service/database';
import { partyKeyInSql } from '@zarvo/values/party-key';
import { units } from '../../figures/amounts';
import { billLines } from '../../figures/bill-lines';
import { convert } from '../../figures/convert';
import { itemsById } from '../../figures/items-by-name';
import { unbilledGoods } from '../../figures/unbilled-goods';
import type { Period } from '../../figures/year-bounds';
import { partyDetails } from '../lines/party-details';

interface GroupAnalysisChoice {
  type: 'SIN' | 'PIN';
  /** The id of a stock group. */
  group: string;
  payment_mode?: string | undefined;
  registration?: 'registered' | 'unregistered' | undefined;
}

/** What one party took of one item, in thousandths of a unit. */
interface PartyItem {
  /**
   * Empty where the bill has no party account.
   */
  party_id: string;
  party: string;
  place: string;
  phone: string;
  product_id: string;
  quantity: number;
  returned: number;
}

/**
 * One product's sales or purchases by party and packing, with the goods that are still to be billed; a counter bill goes
 * by the name and the place on it.
 */
export function groupAnalysis(
  database: BooksDatabase,
  period: Period,
  choice: GroupAnalysisChoice,
): GroupAnalysisRow[] {
  const { type, group, payment_mode, registration } = choice;
  // Bills of the chosen type add to quantity and the matching returns to returned: 5 sold and 2
  // brought back give 5 and 2, not 3. A sum whose filter finds no line is NULL, hence the coalesce
  // to 0.
  const moved = billLines<PartyItem>(
    database,
    {
      types: type === 'SIN' ? ['SIN', 'SR'] : ['PIN', 'PR'],
      period,
      ...(payment_mode && { paymentMode: payment_mode }),
      ...(registration && { isRegistered: registration === 'registered' }),
    },
    `coalesce(party_account, '') AS party_id, party_name AS party, party_place AS place, product_id,
     (SELECT phone FROM invoice_party_details WHERE id = party_details) AS phone,
     coalesce(sum(units) FILTER (WHERE invoice_type = @type), 0) AS quantity,
     coalesce(sum(units) FILTER (WHERE invoice_type <> @type), 0) AS returned`,
    `AND item_group = @group AND units <> 0
     GROUP BY ${partyKeyInSql('party_account', 'party_name', 'party_place')}, product_id
     ORDER BY party_id, party, place, product_id`,
    { type, group },
  );
  const items = itemsById(database);
  // Goods have no mode of payment and no GSTIN before they are billed.
  const goods = payment_mode || registration ? [] : goodsToBill(database, period, choice);
  const parties = partyDetails(database);
  return [...moved, ...goods].flatMap(({ quantity, returned, ...row }) => {
    const item = items.get(row.product_id);
    if (!item) return [];
    // An empty phone in the party's details gives way to the one on the row, but an empty area
    // there stands; only a missing one falls back to the row's place.
    const master = parties.get(row.party_id);
    return {
      ...row,
      party_display_name: master?.name ?? row.party,
      place: master?.area ?? row.place,
      phone: master?.phone || row.phone,
      product: item.product_name,
      packing: item.packing_label,
      quantity: units(quantity),
      return_quantity: units(returned),
      current_pack_quantity: convert(item.packing_factor, quantity),
      return_current_pack_quantity: convert(item.packing_factor, returned),
    };
  });
}

/**
 * The kinds of unbilled goods that stand for each bill type and its returns.
 */
const MOVES = {
  SIN: ['sales', 'sales_returns'],
  PIN: ['purchases', 'purchase_returns'],
} as const;

function goodsToBill(
  database: BooksDatabase,
  period: Period,
  { type, group }: Pick<GroupAnalysisChoice, 'type' | 'group'>,
): PartyItem[] {
  // Unbilled goods are chosen by item, so the group is first turned into the ids of its items.
  const ofGroup = new Set(values<string>(database, 'SELECT id FROM stock WHERE "group" = ?', group));
  return MOVES[type].flatMap(kind =>
    unbilledGoods(database, kind, period)
      .filter(({ item }) => ofGroup.has(item))
      .map(({ party_account, party_name, place, item, units }): PartyItem => {
        const party = { party_id: party_account, party: party_name, place, phone: '', product_id: item };
        // Rests on the ending of the kind's name: a kind of return added to MOVES needs it too, or
        // it would count as quantity.
        const isReturn = kind.endsWith('returns');
        return { ...party, quantity: isReturn ? 0 : units, returned: isReturn ? units : 0 };
      }),
  );
}
