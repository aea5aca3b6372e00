/*
 * Makes up one document in the form in which it is typed, without saving it. draftInvoice picks a
 * party and branches on the type: sales and purchases get fresh goods lines, returns get lines
 * from returnedGoods, and what remains becomes a note with one amount. Bills and returns then pass
 * through withCharges, which adds charges and, last, the rounding. The choices are drawn from the
 * Random passed in, so adding or moving a draw changes what the same seed yields afterwards.
 */
import { billTaxFor } from '@zarvo/bill-model/bill-tax';
import { billTotals } from '@zarvo/bill-model/bill-totals';
import type { DiscountStage } from '@zarvo/native-contract/books/document-fields';
import type { BooksDatabase } from '@zarvo/service/database';
import { addDays } from '@zarvo/values/calendar-date';
import type { InvoiceType } from '../schema/invoice-type';
import type { Masters, SampleItem } from './masters';
import type { Random } from './random';
import { returnedGoods } from './returned-goods';
import type { BillToType, InvoiceDraft, NoteToType } from './save-invoice';
import { type ChargeLine, type GoodsLine, typedLine } from './typed-lines';

const OF_SUPPLIERS: ReadonlySet<InvoiceType> = new Set(['PIN', 'PR', 'CNR', 'DNR', 'OPN']);

/** A believable document of this kind: most sales are on credit to a few good customers. */
export function draftInvoice(
  database: BooksDatabase,
  random: Random,
  masters: Masters,
  type: InvoiceType,
  date: string,
): InvoiceDraft {
  const parties = OF_SUPPLIERS.has(type) ? masters.suppliers : masters.customers;
  const party = random.pickFavourite(parties);
  const header = { date, party, number: `INV/${random.between(1, 99_999)}` };
  if (type === 'SIN') {
    // Cash stands three times among four, so of 100 sales about 26 are cash (0.35 × 3/4), 9 are by
    // card and 65 on credit.
    const payment = random.chance(0.35) ? random.pick(['cash', 'cash', 'cash', 'card'] as const) : 'credit';
    return withCharges(random, masters, {
      ...header,
      type,
      payment,
      lines: goodsLines(random, masters, type),
    });
  }
  if (type === 'PIN') {
    const dated = addDays(date, -random.between(0, 4));
    const lines = goodsLines(random, masters, type);
    return withCharges(random, masters, { ...header, type, payment: 'credit', dated, lines });
  }
  if (type === 'SR' || type === 'PR') {
    const { account, lines } = returnedGoods(database, random, masters, type, date);
    // The goods decide whose return it is: the party drawn above gives way to the owner of the
    // account that the lines came from, and stays only if no party has that account.
    const owner = parties.find(other => other.account === account) ?? party;
    return withCharges(random, masters, { ...header, type, payment: 'credit', party: owner, lines });
  }
  return { ...header, type, amounts: [noteAmount(random)] };
}

/** Of one category, as the books of bills are. */
function goodsLines(random: Random, masters: Masters, type: 'SIN' | 'PIN'): GoodsLine[] {
  const { category } = random.pickFavourite(masters.items);
  const goods = masters.itemsByCategory.get(category) ?? [];
  return Array.from({ length: random.between(1, 5) }, () =>
    goodsLine(random, random.pickFavourite(goods), type),
  );
}

function goodsLine(random: Random, item: SampleItem, type: 'SIN' | 'PIN'): GoodsLine {
  const units = type === 'PIN' ? random.between(20, 200) : random.between(1, 12);
  const price = type === 'PIN' ? item.purchasePrice : item.salePrice;
  const batch = random.pick(item.batches);
  const cases = type === 'PIN' && random.chance(0.3) ? random.between(1, 20) : 0;
  // Spreading false adds nothing, so an optional key is absent, not false or undefined, when its
  // chance fails.
  return {
    item,
    units,
    batch,
    ...(cases > 0 && { cases }),
    ...(random.chance(0.2) && { rate: Math.round(price * percentOfPrice(random, type)) / 100 }),
    ...(random.chance(0.2) && { discounts: discounts(random, item, price * (cases || units)) }),
    ...(random.chance(0.05) && { total: Math.round(price * units) }),
  };
}

/** Near the master's price, but that now and then a supplier has raised his by more than a tenth. */
function percentOfPrice(random: Random, type: 'SIN' | 'PIN'): number {
  const percent = random.between(95, 102);
  // Both types draw from 95 to 102, and a purchase that draws 102 gets 111 instead: a price of 200
  // then becomes a rate of 222.
  return type === 'PIN' && percent === 102 ? 111 : percent;
}

/** A few percent, at most a hundredth of the worth, or so much off each litre or kilogram. */
function discounts(random: Random, item: SampleItem, worth: number): DiscountStage[] {
  const percent: DiscountStage = { basis: 'percent', value: random.pick([2, 2.5, 4, 5]) };
  // A worth of 5000 rupees gives 50 off.
  const amount: DiscountStage = { basis: 'amount', value: Math.round(worth) / 100 };
  const perMeasure: DiscountStage = { basis: 'per_converted_unit', value: 0.5 };
  // The list has five entries with or without a factor, so a plain percentage has two chances in
  // five, or three for an item that has no factor.
  return random.pick([
    [percent],
    [percent],
    [amount],
    [percent, amount],
    item.factor ? [perMeasure] : [percent],
  ]);
}

function noteAmount(random: Random): NoteToType['amounts'][number] {
  return {
    name: 'Rate difference',
    // Without one the month's GSTR-1 can't be filed.
    hsn: '3102',
    amount: random.between(10_000, 900_000) / 100,
    tax_rate: random.pick([0, 5, 18]),
  };
}

/** Some carry freight, and shops ask for whole rupees. */
function withCharges(random: Random, masters: Masters, bill: BillToType): BillToType {
  const { hamali, freight, roundUp, roundDown } = masters.charges;
  const charges: ChargeLine[] = [];
  if (random.chance(0.15)) charges.push({ charge: hamali, amount: random.between(10, 90) });
  if (bill.type === 'PIN' && random.chance(0.15)) {
    charges.push({ charge: freight, amount: random.between(50, 900) });
  }
  const lines = [...bill.lines, ...charges];
  if (random.chance(0.1)) return { ...bill, lines };

  const tax = billTaxFor(
    { gstin: bill.party.gstin, state_code: bill.party.town.state_code },
    masters.stateCode,
  );
  // The net has to include the charges and their tax before it can be rounded, so the rounding
  // line is worked out last.
  const { net } = billTotals(
    lines.map((line, index) => typedLine(line, index, bill.type, tax)),
    tax,
  );
  // Paise missing to the nearest rupee: a net of 1234.56 gives 123500 - 123456 = 44 and a round-up
  // line of 0.44, while 1234.40 gives -40 and a round-down line of 0.40. The amount is positive in
  // both cases, as the charge itself carries the direction.
  const paise = Math.round(net) * 100 - Math.round(net * 100);
  if (paise === 0) return { ...bill, lines };
  const rounding = { charge: paise > 0 ? roundUp : roundDown, amount: Math.abs(paise) / 100 };
  return { ...bill, lines: [...lines, rounding] };
}
