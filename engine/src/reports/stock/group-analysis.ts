import type { GroupAnalysisRow } from '@zarvo/native-contract/books/reports/stock/group-analysis';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { areaLabel } from '@zarvo/values/area-label';
import { units } from '../../figures/amounts';
import { billLines } from '../../figures/bill-lines';
import { convert } from '../../figures/convert';
import { itemsByName } from '../../figures/items-by-name';
import type { Period } from '../../figures/year-bounds';

interface GroupAnalysisChoice {
  type: 'SIN' | 'PIN';
  /** The id of a stock group. */
  group: string;
  payment_mode?: string | undefined;
  registration?: 'registered' | 'unregistered' | undefined;
}

/** What one party took of one item, in thousandths of a unit. */
interface PartyItem {
  party_id: string;
  party: string;
  place: string;
  phone: string;
  product_id: string;
  quantity: number;
  returned: number;
}

interface PartyMaster {
  id: string;
  display_name: string;
  area: string;
  city: string;
  phone: string;
}

/** One product's sales or purchases by party and packing; a counter bill goes by the name on it. */
export function groupAnalysis(
  database: BooksDatabase,
  period: Period,
  choice: GroupAnalysisChoice,
): GroupAnalysisRow[] {
  const { type, group, payment_mode, registration } = choice;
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
     GROUP BY party_account, iif(party_account IS NULL, upper(trim(party_name)), ''), product_id
     ORDER BY party_id, party, product_id`,
    { type, group },
  );
  const items = new Map(itemsByName(database).map(item => [item.id, item]));
  const parties = new Map(
    rows<PartyMaster>(database, 'SELECT id, display_name, area, city, phone FROM accounts_master').map(
      account => [account.id, account],
    ),
  );
  return moved.flatMap(({ quantity, returned, ...row }) => {
    const item = items.get(row.product_id);
    if (!item) return [];
    const master = parties.get(row.party_id);
    return {
      ...row,
      party_display_name: master?.display_name ?? row.party,
      place: master ? areaLabel(master) : row.place,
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
