import type { InvoiceType } from '../schema/invoice-type';
import type { DraftLine } from './line-figures';
import { lineFigures } from './line-figures';
import type { Masters, SampleItem } from './masters';
import type { Random } from './random';
import type { InvoiceDraft } from './save-invoice';

const WITH_GOODS: ReadonlySet<InvoiceType> = new Set(['SIN', 'PIN', 'SR', 'PR']);
const OF_SUPPLIERS: ReadonlySet<InvoiceType> = new Set(['PIN', 'PR', 'CNR', 'DNR', 'OPN']);

/** A believable document of this kind: most sales are on credit to a few good customers. */
export function draftInvoice(
  random: Random,
  masters: Masters,
  type: InvoiceType,
  date: string,
  category = random.pickFavourite(masters.items).category,
): InvoiceDraft {
  const withGoods = WITH_GOODS.has(type);
  const party = random.pickFavourite(OF_SUPPLIERS.has(type) ? masters.suppliers : masters.customers);
  const goods = masters.itemsByCategory.get(category) ?? [];
  const lines: DraftLine[] = withGoods
    ? Array.from({ length: random.between(1, 5) }, () => goodsLine(random, random.pickFavourite(goods), type))
    : [amountLine(random)];
  const bought = type === 'PIN' || type === 'PR';
  lines.push(...charges(random, masters, withGoods, bought));
  const isIgst = party.town.state_code !== masters.stateCode;
  if (withGoods && random.chance(0.9)) lines.push(...roundOff(masters, lines, isIgst));
  const payment =
    type === 'SIN' && random.chance(0.35) ? random.pick(['cash', 'cash', 'cash', 'card'] as const) : 'credit';
  return { type, category, date, payment, party, lines };
}

function goodsLine(random: Random, item: SampleItem, type: InvoiceType): DraftLine {
  const bought = type === 'PIN' || type === 'PR';
  const returned = type === 'SR' || type === 'PR';
  return {
    line_type: 'ITEM',
    name: item.name,
    item,
    ...(random.chance(0.95) && { batch: random.pick(item.batches) }),
    quantity: (type === 'PIN' ? random.between(20, 200) : random.between(1, returned ? 3 : 12)) * 1000,
    price: bought ? item.purchasePrice : item.salePrice,
    discountPercent: random.chance(0.2) ? random.pick([2, 2.5, 4, 5]) : 0,
    tax_rate: item.gst_rate,
  };
}

function amountLine(random: Random): DraftLine {
  return {
    ...plainLine('Rate difference', random.between(100, 9000)),
    tax_rate: random.pick([0, 5, 18]),
  };
}

function charges(random: Random, masters: Masters, withGoods: boolean, bought: boolean): DraftLine[] {
  if (!withGoods) return [];
  const { hamali } = masters.chargeAccounts;
  const lines: DraftLine[] = [];
  if (random.chance(0.15)) {
    lines.push({ ...plainLine('Hamali', random.between(10, 90)), line_type: 'ADD', account: hamali });
  }
  if (bought && random.chance(0.15)) {
    lines.push({
      ...plainLine('Freight', random.between(50, 900)),
      line_type: 'ADDG',
      account: hamali,
      tax_rate: 18,
    });
  }
  return lines;
}

/** Shops ask for whole rupees. */
function roundOff(masters: Masters, lines: DraftLine[], isIgst: boolean): DraftLine[] {
  const net = lines.reduce((sum, line) => sum + lineFigures(line, isIgst).net_amount, 0);
  const paise = Math.round(net / 100) * 100 - net;
  if (paise === 0) return [];
  const line_type = paise < 0 ? 'LESS' : 'ADD';
  const account = masters.chargeAccounts.roundOff;
  return [{ ...plainLine('Round Off', Math.abs(paise) / 100), line_type, account }];
}

function plainLine(name: string, price: number): DraftLine {
  return { line_type: 'ITEM', name, quantity: 1000, price, discountPercent: 0, tax_rate: 0 };
}
