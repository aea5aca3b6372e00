import type { PartyProductRow } from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import { groupBy } from '@zarvo/values/group-by';
import { partyKey } from '@zarvo/values/party-key';
import { roundSixDecimals, roundToPaise } from '@zarvo/values/rounding';
import type { Figures } from '~/kit/figures/sum-figures';
import type { ReportLine } from '~/kit/report/report-view';
import { averagePrice } from '../average-price';

export interface PartyProductLine extends ReportLine {
  /** The id of the line's bill; empty for goods without a bill, and where a line sums up several. */
  billId: string;
  /** The account's id; empty for a party that goes by its name. */
  partyId: string;
  partyKey: string;
  /** The ids of the items that the line sums up. */
  productIds: readonly string[];
  /** The number by which the shop's bills of a day stand in their order. */
  billNumber: number;
  isReturn: boolean;
  /** How many lines have no price: their amounts are left out. */
  unpriced: number;
}

/** The line of a bill; what a party returned stands against what it took. */
export function partyDetailLine(row: PartyProductRow): PartyProductLine {
  const isReturn = isReturned(row);
  const sign = isReturn ? -1 : 1;
  return {
    ...rowLine(row),
    name: row.product_name,
    text: { ...lineTexts(row), ...billTexts(row), type: isReturn ? 'Return' : '' },
    figures: {
      qty: row.quantity - row.return_quantity,
      ltkg: row.current_pack_quantity - row.return_current_pack_quantity,
      price: roundToPaise(row.price),
      amount: sign * (isReturn ? row.return_amount : row.amount),
    },
  };
}

export function productDetailLine(row: PartyProductRow): PartyProductLine {
  return {
    ...rowLine(row),
    name: partyName(row),
    text: { ...lineTexts(row), ...billTexts(row), type: isCash(row) ? 'Cash' : '' },
    figures: {
      qty: row.quantity,
      pricedQty: pricedQuantity(row),
      price: roundToPaise(row.price),
      amount: row.amount,
    },
  };
}

/** One line for each item, or each group of them, with what was returned beside what was taken. */
export function partySummaryLines(
  rows: readonly PartyProductRow[],
  { byGroup, isSale }: { byGroup: boolean; isSale: boolean },
): PartyProductLine[] {
  const groupKey = ({ group_name }: PartyProductRow) => `group:${group_name.trim().toUpperCase()}`;
  return summedLines(rows, byGroup ? groupKey : row => row.product_id, (row, key, productIds) => ({
    ...rowLine(row),
    id: key,
    item: byGroup ? '' : row.product_id,
    name: byGroup ? row.group_name.trim() || '(No group)' : row.product_name,
    text: { product: row.product_name, company: row.company, group: row.group_name },
    productIds,
  })).map(({ line, rows: summed }) => {
    const sum = (figure: (row: PartyProductRow) => number) =>
      summed.reduce((total, row) => roundSixDecimals(total + figure(row)), 0);
    const qty = sum(row => row.quantity);
    const returned = sum(row => row.return_quantity);
    const converted = (row: PartyProductRow) => row.current_pack_quantity - row.return_current_pack_quantity;
    const ltkg = sum(converted);
    const pricedLtkg = sum(row => (row.amount_known ? converted(row) : 0));
    // Of purchases only the suppliers' own bills count, without what the goods cost beside them.
    const amount = sum(row => (isSale ? row.amount : row.recorded_amount));
    const returnAmount = sum(row => (isSale ? row.return_amount : row.return_recorded_amount));
    const netAmount = roundToPaise(amount - returnAmount);
    const price = roundToPaise(averagePrice(netAmount, pricedLtkg));
    const net = roundSixDecimals(qty - returned);
    const figures = { qty, returned, net, ltkg, pricedLtkg, price, amount, netAmount };
    return { ...line, figures };
  });
}

/** One line for each party that bought or supplied the item. */
export function productSummaryLines(rows: readonly PartyProductRow[], isSale: boolean): PartyProductLine[] {
  return summedLines(rows, partyOf, (row, key) => ({
    ...rowLine(row),
    id: key,
    name: partyName(row),
    text: { party: partyName(row), area: row.area.trim(), phone: '' },
  })).map(({ line, rows: summed }) => {
    const figures: Figures = { qty: 0, pricedQty: 0, ltkg: 0, amount: 0 };
    for (const row of summed) {
      const amount = isSale ? row.recorded_amount : row.amount;
      figures.qty = roundSixDecimals((figures.qty ?? 0) + row.quantity);
      figures.pricedQty = roundSixDecimals((figures.pricedQty ?? 0) + pricedQuantity(row));
      figures.ltkg = roundSixDecimals((figures.ltkg ?? 0) + row.current_pack_quantity);
      figures.amount = roundToPaise((figures.amount ?? 0) + amount);
    }
    const phone = summed.find(row => row.phone.trim())?.phone.trim() ?? '';
    return { ...line, text: { ...line.text, phone }, figures };
  });
}

function pricedQuantity({ quantity, amount_known }: PartyProductRow): number {
  return amount_known ? quantity : 0;
}

type Begun = Omit<PartyProductLine, 'figures'>;

/** One line for each key, in the order in which the keys are met. */
function summedLines(
  rows: readonly PartyProductRow[],
  keyOf: (row: PartyProductRow) => string,
  begin: (first: PartyProductRow, key: string, productIds: string[]) => Begun,
): { line: Begun; rows: PartyProductRow[] }[] {
  return [...groupBy(rows, keyOf)].flatMap(([key, group]) => {
    const [first] = group;
    if (!first) return [];
    const productIds = [...new Set(group.map(row => row.product_id))];
    const unpriced = group.filter(row => !row.amount_known).length;
    return { line: { ...begin(first, key, productIds), billId: '', unpriced }, rows: group };
  });
}

function rowLine(row: PartyProductRow): Omit<PartyProductLine, 'name' | 'text' | 'figures'> {
  return {
    kind: 'line',
    id: row.id,
    item: row.product_id,
    billId: row.invoice_id,
    partyId: row.party_id,
    partyKey: partyOf(row),
    productIds: [row.product_id],
    billNumber: Number(/(\d+)\s*$/.exec(row.book_reference)?.[1] ?? 0),
    isReturn: isReturned(row),
    unpriced: Number(!row.amount_known),
  };
}

function lineTexts(row: PartyProductRow): Record<string, string> {
  return {
    product: row.product_name,
    party: partyName(row),
    area: row.area.trim(),
    phone: row.phone.trim(),
    company: row.company.trim(),
    group: row.group_name.trim(),
  };
}

function billTexts({ batch, invoice_number, book_reference, date }: PartyProductRow): Record<string, string> {
  return { batch: batch.trim(), invoice: invoice_number.trim() || book_reference.trim(), date };
}

export function isReturned({ kind }: PartyProductRow): boolean {
  return kind === 'SR' || kind === 'PR';
}

export function isCash({ payment }: PartyProductRow): boolean {
  return payment === 'cash';
}

/** The name of a party; whoever paid at once may have told none. */
function partyName({ party_id, party_name }: Pick<PartyProductRow, 'party_id' | 'party_name'>): string {
  const name = party_name.trim();
  return !party_id && (!name || name === 'Cash / Counter Party') ? 'Cash Sales' : name;
}

export function partyOf(row: Pick<PartyProductRow, 'party_id' | 'party_name' | 'area'>): string {
  return partyKey(row.party_id, partyName(row), row.area);
}
