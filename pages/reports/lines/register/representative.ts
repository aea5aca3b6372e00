/*
 * Adds up what customers bought and returned into a line for each pair of customer and product.
 * All bills and goods are first written to Moves as plain numbers, with the customer's place from
 * Customers and the product's place from soldProducts. Then addUp walks the moves ordered by those
 * two numbers, so that the moves of a pair follow one another and one line at a time is filled.
 * The moves know customers and products by index alone, so neither list may be reordered before
 * the adding is done.
 */
import { placesOfBills } from '@zarvo/native-contract/books/reports/lines/bill-table';
import type {
  RegisterNames,
  RepresentativeSales,
} from '@zarvo/native-contract/books/reports/lines/registers';
import { partyKey } from '@zarvo/values/party-key';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { countThousandths, type Thousandths } from '@zarvo/values/thousandths';
import type { Figures } from '~/kit/figures/sum-figures';
import { placesByNumbers } from '~/kit/report/line-order';
import type { RegisterLine } from './model';

interface Customer {
  accountId: string;
  /**
   * Tells customers apart: bills with the same key go to the same customer.
   */
  key: string;
  group: string;
  name: string;
  representative: string;
}

/** A product, or the group of its packings. */
interface SoldProduct {
  /** The place of the first of its items. */
  place: number;
  /**
   * The id of the item, or the name of the group in capitals when quantities are converted.
   */
  key: string;
  /**
   * Empty for a group of packings, which is no single item, so its line opens no stock ledger.
   */
  id: string;
  name: string;
  company: string;
}

/**
 * The line of a product that a customer bought. Its texts and figures are made when they are asked for: few are in
 * view.
 */
class CustomerProduct implements RegisterLine {
  readonly kind = 'line';
  readonly billId = '';
  readonly cash = false;
  /** How much was sold, in thousandths; the amounts are in paise. */
  sold = 0;
  /**
   * Returns are kept as positive numbers beside the sales and are subtracted only in the figures.
   */
  returned = 0;
  amount = 0;
  returnedAmount = 0;
  /**
   * How many moves had no price. Their quantities are counted, their amounts add nothing.
   */
  unpriced = 0;

  constructor(
    readonly customer: Customer,
    readonly of: SoldProduct,
  ) {}

  /**
   * Joins the keys of both sides, as in Anil:a, or name:WALK-IN:ZINC for a group bought without an
   * account.
   */
  get id() {
    return `${this.customer.key}:${this.of.key}`;
  }
  get item() {
    return this.of.id;
  }
  get name() {
    return this.of.name;
  }
  get product() {
    return this.of.key;
  }
  get accountId() {
    return this.customer.accountId;
  }
  get partyGroup() {
    return this.customer.group;
  }
  get text() {
    return { company: this.of.company, party: this.customer.name, rep: this.customer.representative };
  }
  /**
   * Division and rounding come after the adding, so rounding errors don't gather from move to
   * move: 3000 thousandths at a factor of 0.5 are held as 1500 and given as 1.5. The net is taken
   * from the raw quantities, not from the two rounded ones.
   */
  get figures(): Readonly<Figures> {
    const { sold, returned, amount, returnedAmount } = this;
    return {
      qty: roundSixDecimals(sold / 1000),
      returns: roundSixDecimals(returned / 1000),
      net: roundSixDecimals((sold - returned) / 1000),
      value: amount / 100,
      returnValue: returnedAmount / 100,
      netValue: (amount - returnedAmount) / 100,
    };
  }
}

/**
 * All that was sold and came back, in lists side by side: a record for each of 100,000 moves takes several times as
 * long.
 */
class Moves {
  /**
   * How many places are filled. Those beyond hold zeros, which would pass for moves of the first
   * customer and product, so readers must stop here.
   */
  count = 0;
  readonly customers: Uint32Array;
  readonly products: Uint32Array;
  readonly returned: Uint8Array;
  /** The quantities in thousandths of a unit, a litre or a kilogram. */
  readonly quantities: Float64Array;
  /** The amounts in paise; NaN without a price. */
  readonly paise: Float64Array;

  /**
   * Typed arrays don't grow, and a write past their end is lost without an error. So most must be
   * at least the number of calls to add.
   */
  constructor(most: number) {
    this.customers = new Uint32Array(most);
    this.products = new Uint32Array(most);
    this.returned = new Uint8Array(most);
    this.quantities = new Float64Array(most);
    this.paise = new Float64Array(most);
  }

  add(customer: number, product: number, isReturn: boolean, quantity: number, paise: number): void {
    const at = this.count;
    this.customers[at] = customer;
    this.products[at] = product;
    this.returned[at] = Number(isReturn);
    this.quantities[at] = quantity;
    this.paise[at] = paise;
    this.count += 1;
  }
}

/**
 * The lines by customer, each with the products in the order of their names. Litres and kilograms are told by group.
 */
export function representativeLines(
  names: RegisterNames,
  parts: readonly RepresentativeSales[],
  isConverted: boolean,
): RegisterLine[] {
  const customers = new Customers(names);
  const { products, itemAt, factors } = soldProducts(names, isConverted);
  // Room for all lines and goods, which is an upper bound: moves of items that the names don't
  // have are dropped and leave the tail unused.
  const moves = new Moves(
    parts.reduce(
      (sum, { sales, returns, goods }) =>
        sum + sales.lines.entry.length + returns.lines.entry.length + goods.length,
      0,
    ),
  );
  // A price that is missing becomes NaN and not 0, so that it is counted as unpriced and can be
  // told from goods given for nothing.
  const add = (
    customer: number,
    item = '',
    isReturn: boolean,
    units: Thousandths | undefined,
    paise = Number.NaN,
  ) => {
    const at = itemAt.get(item);
    // An item that the names don't have is left out altogether, its amount as well as its
    // quantity.
    if (at === undefined) return;
    const quantity = countThousandths(units) * (factors[at] ?? 0);
    // The place written is that of the group's first item. If two packings at places 0 and 1 share
    // a group, both are written as 0, and so they fall on one line.
    moves.add(customer, products[at]?.place ?? 0, isReturn, quantity, paise);
  };
  const addBills = ({ bills, lines }: RepresentativeSales['sales'], isReturn: boolean) => {
    // The customer is looked up once for a bill, and its lines then share the place found.
    const places = bills.account_id.map((id, bill) => customers.placeOf(id, bills.account_name[bill] ?? ''));
    const { product_id, units, paise } = lines;
    placesOfBills({ bills, lines }).forEach((bill, line) => {
      add(places[bill] ?? 0, product_id[line], isReturn, units[line], paise[line]);
    });
  };
  // One Customers and one Moves serve all parts, so a customer who bought in two parts of the
  // period still gets one line for a product.
  for (const { sales, returns, goods } of parts) {
    addBills(sales, false);
    addBills(returns, true);
    for (const { account_id, account_name, product_id, isReturn, units, paise } of goods) {
      // Goods name their own customer instead of a bill, and their price may be null.
      add(customers.placeOf(account_id, account_name), product_id, isReturn, units, paise ?? Number.NaN);
    }
  }
  return addUp(moves, customers.found, products);
}

/**
 * Gives customers their places in found, in the order in which they are first met. A place never
 * changes once given, since moves already written refer to it.
 */
class Customers {
  readonly found: Customer[] = [];
  readonly #parties: RegisterNames['parties'];
  readonly #partyAt: ReadonlyMap<string, number>;
  readonly #places = new Map<string, number>();

  constructor({ parties }: RegisterNames) {
    this.#parties = parties;
    this.#partyAt = new Map(parties.id.map((id, place) => [id, place]));
  }

  placeOf(id: string, billed: string): number {
    const { name: names, representative: representatives } = this.#parties;
    // An unknown id gives -1, at which the lists have nothing, so the name falls back to the
    // billed one and the representative to an empty text.
    const party = this.#partyAt.get(id) ?? -1;
    // An empty name falls through as well as a missing one: with no party and 'walk-in ' on the
    // bill the name is 'walk-in', with nothing on the bill it is 'Cash'.
    const name = (names[party] || billed.trim() || 'Cash').trim();
    const key = partyKey(id, name);
    const known = this.#places.get(key);
    // The first spelling stays: once 'walk-in' is known, a later 'Walk-in ' with the same key adds
    // no customer and doesn't change the name.
    if (known !== undefined) return known;
    const representative = (representatives[party] ?? '').trim().toUpperCase();
    // The length before the push is the place that the new customer takes, the same number as the
    // push returns less one.
    this.#places.set(key, this.found.length);
    return this.found.push({ accountId: id, key, group: `0|${key}`, name, representative }) - 1;
  }
}

/** The products by the places of their items, whose factors turn units into what is asked for. */
function soldProducts({ products: items }: RegisterNames, isConverted: boolean) {
  const { id, name, group, company, packing_factor } = items;
  const groups = new Map<string, SoldProduct>();
  const products = id.map((item, place): SoldProduct => {
    const common = { place, company: company[place]?.trim() ?? '' };
    if (!isConverted) return { ...common, key: item, id: item, name: name[place] ?? '' };
    const called = group[place] ?? '';
    const key = called.trim().toUpperCase();
    // Later packings take the object of the first, with its place, name and company. 'Urea' and
    // 'urea ' have the same key, and items without a group all share the empty one.
    const known = groups.get(key) ?? { ...common, key, id: '', name: called };
    groups.set(key, known);
    return known;
  });
  const itemAt = new Map(id.map((item, place) => [item, place]));
  // Without conversion a factor of 1 leaves the quantities in units. Both lists go by the item's
  // place, so a packing keeps its own factor even when its product is shared.
  return { products, itemAt, factors: isConverted ? packing_factor : id.map(() => 1) };
}

function addUp(
  { count, customers, products, returned, quantities, paise }: Moves,
  customerAt: readonly Customer[],
  productAt: readonly SoldProduct[],
): CustomerProduct[] {
  const lines: CustomerProduct[] = [];
  let line: CustomerProduct | undefined;
  // The views end at count to keep the unused tail out. Ordering by customer and then by product
  // is what allows the loop to compare a move with the last line alone.
  for (const move of placesByNumbers(customers.subarray(0, count), products.subarray(0, count))) {
    const [customer, product] = [customerAt[customers[move] ?? 0], productAt[products[move] ?? 0]];
    if (!customer || !product) continue;
    // Another customer or product begins a new line. Were the moves not in order, a pair could
    // come up again later and get a second line.
    if (line?.customer !== customer || line.of !== product) {
      line = new CustomerProduct(customer, product);
      lines.push(line);
    }
    const quantity = quantities[move] ?? 0;
    // NaN passes through ?? unchanged and is tested next. Added as it is, it would turn the whole
    // amount of the line into NaN.
    const amount = paise[move] ?? 0;
    const isPriced = !Number.isNaN(amount);
    line.unpriced += Number(!isPriced);
    if (returned[move]) {
      line.returned += quantity;
      line.returnedAmount += isPriced ? amount : 0;
    } else {
      line.sold += quantity;
      line.amount += isPriced ? amount : 0;
    }
  }
  return lines;
}
