import type { GroupTurnover } from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import type { RegisterNames } from '@zarvo/native-contract/books/reports/lines/registers';
import { areaLabel } from '@zarvo/values/area-label';
import { counterName } from '@zarvo/values/counter-name';
import { partyKey } from '@zarvo/values/party-key';
import { countThousandths } from '@zarvo/values/thousandths';

export interface TurnoverParty {
  /** The account's id; empty for a party without one, which goes by the name on its bills. */
  id: string;
  name: string;
  trade_name: string;
  area: string;
  representative: string;
}

/** What parties took of product groups: each cell names both by their places in these lists. */
export interface JoinedTurnover {
  groups: { name: string; code: string }[];
  parties: TurnoverParty[];
  cells: {
    party: Uint32Array;
    group: Uint32Array;
    /** The units in thousandths. */
    units: Float64Array;
    /** The weight or volume in millionths of a kilogram or litre. */
    converted: Float64Array;
    paise: Float64Array;
  };
  /** How many cells there are: what stands behind them in the lists is empty. */
  count: number;
}

export const NO_TURNOVER: JoinedTurnover = { groups: [], parties: [], cells: emptyCells(0), count: 0 };

function emptyCells(count: number): JoinedTurnover['cells'] {
  const figures = () => new Float64Array(count);
  return {
    party: new Uint32Array(count),
    group: new Uint32Array(count),
    units: figures(),
    converted: figures(),
    paise: figures(),
  };
}

/** Joins the parts of a period; a party may have several cells of a group. */
export function joinTurnovers(names: RegisterNames, parts: readonly GroupTurnover[]): JoinedTurnover {
  const { products } = names;
  const items = new Map(products.id.map((id, place): [string, SoldItem] => [id, { place }]));
  const partyNamed = partiesByName(names);
  const groups = new Places<JoinedTurnover['groups'][number]>();
  const parties = new Places<TurnoverParty>();
  const partyOf = new Map<string, number>();
  const count = parts.reduce((sum, part) => sum + part.party.length, 0);
  const cells = emptyCells(count);
  const placeOf = (named: string) => {
    const known = partyOf.get(named);
    if (known !== undefined) return known;
    const taker = partyNamed(named);
    const place = parties.of(partyKey(taker.id, taker.name, taker.area), taker);
    partyOf.set(named, place);
    return place;
  };
  let cell = 0;
  let above: string | undefined;
  let party = 0;
  for (const { party: takers, product_id, units, paise } of parts) {
    for (let line = 0; line < takers.length; line += 1) {
      const item = items.get(product_id[line] ?? '');
      if (!item) continue;
      const { place } = item;
      const name = products.group[place] ?? '';
      item.group ??= groups.of(name, { name, code: products.group_code[place] ?? '' });
      const named = takers[line] ?? '';
      // The lines of a bill stand together, so that its party is looked up once.
      if (named !== above) party = placeOf(named);
      above = named;
      const quantity = countThousandths(units[line]);
      cells.party[cell] = party;
      cells.group[cell] = item.group;
      cells.units[cell] = quantity;
      cells.converted[cell] = Math.round(quantity * (products.packing_factor[place] ?? 0) * 1000);
      cells.paise[cell] = paise[line] ?? 0;
      cell += 1;
    }
  }
  return { groups: groups.list, parties: parties.list, cells, count: cell };
}

interface SoldItem {
  place: number;
  /** The place of the item's group, once a line has it. */
  group?: number;
}

function partiesByName({ parties }: RegisterNames): (named: string) => TurnoverParty {
  const accounts = new Map(parties.id.map((id, place) => [id, place]));
  return named => {
    const place = accounts.get(named);
    if (place === undefined) {
      const [name = '', town = ''] = named.split('\n');
      const area = areaLabel({ area: town, city: '' });
      return { id: '', name: counterName(name), trade_name: '', area, representative: '' };
    }
    const of = (list: readonly string[]) => list[place] ?? '';
    const { name, trade_name, area, representative } = parties;
    return {
      id: named,
      name: of(name),
      trade_name: of(trade_name),
      area: of(area),
      representative: of(representative),
    };
  };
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

export function capitals(text: string): string {
  return text.trim().toUpperCase();
}
