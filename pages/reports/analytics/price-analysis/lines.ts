import type {
  AnalysedBill,
  PriceAnalysis,
} from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import type { RegisterNames } from '@zarvo/native-contract/books/reports/lines/registers';
import { partyKey } from '@zarvo/values/party-key';
import { roundSixDecimals, roundToPaise } from '@zarvo/values/rounding';
import { compareText, placeComparison } from '@zarvo/values/text-order';
import { wholeUnits } from '@zarvo/values/thousandths';
import type { Figures } from '~/kit/figures/sum-figures';
import { placesByNumbers } from '~/kit/report/line-order';
import { linesAt, type ReportLine } from '~/kit/report/report-view';

/** The two reports: prices against what was agreed, and what suppliers supplied and took back. */
export type PriceReport = 'price' | 'supplier';

export interface AnalysedParty {
  key: string;
  name: string;
  /** The party stands for all who paid at once and have no account. */
  isCash: boolean;
  place: number;
}

interface AnalysedProduct {
  id: string;
  name: string;
  company: string;
  group: string;
  /** How many litres or kilograms are in one unit; 0 for what is counted. */
  packing_factor: number;
}

/**
 * A line as the analysis shows it. It works out its texts and figures when they are asked for: few of 100,000 lines
 * are ever in view, and all of them at once would fill the memory.
 */
export class PriceAnalysisLine implements ReportLine {
  readonly kind = 'line';

  constructor(
    private readonly lines: PriceAnalysis['lines'],
    /** The place of this line among them. */
    private readonly place: number,
    private readonly product: AnalysedProduct,
    private readonly bill: PartyBill,
    /** The delivery note and the day of the goods that the line was billed from. */
    private readonly delivery: readonly string[] | undefined,
  ) {}

  get id() {
    return this.lines.id[this.place] ?? '';
  }
  get item() {
    return this.product.id;
  }
  get name() {
    return this.product.name;
  }
  get company() {
    return this.product.company;
  }
  get group() {
    return this.product.group;
  }
  get party() {
    return this.bill.party;
  }
  /** The id of the line's bill; empty for goods without one. */
  get billId() {
    return this.bill.id;
  }
  get billNumber() {
    return this.bill.number;
  }
  get isReturn() {
    return this.bill.isReturn;
  }
  get isSale() {
    return this.bill.isSale;
  }
  /** Whether the line has a price: without one it is left out of the amounts. */
  get isPriced() {
    return this.lines.paise[this.place] !== null;
  }
  get goods() {
    return this.delivery?.[0] ?? this.lines.reference[this.place] ?? '';
  }
  get batch() {
    return this.lines.batch[this.place] ?? '';
  }
  /** The quantity in units, which lowers the sums where the goods came back; so do amount and difference. */
  get quantity() {
    return this.sign * this.units;
  }
  /** The quantity in litres or kilograms. */
  get converted() {
    return roundSixDecimals(this.quantity * this.product.packing_factor);
  }
  get amount() {
    return this.sign * this.rupees;
  }
  /** By how much the amount is above what was agreed. */
  get difference() {
    const { agreed, isPriced } = this;
    return agreed && isPriced ? this.sign * roundToPaise(this.rupees - agreed * this.units) : 0;
  }
  /** The agreed price of a unit; 0 where none was agreed. */
  get agreed() {
    return this.lines.agreed[this.place] ?? 0;
  }
  get hasDates() {
    return Boolean(this.lines.made[this.place] || this.lines.expiry[this.place]);
  }
  get text() {
    const { lines, place, bill, delivery } = this;
    return {
      company: this.company,
      party: bill.party.name,
      bill: bill.number,
      date: bill.date,
      goods: this.goods,
      goodsDay: delivery?.[1] ?? (bill.id ? '' : bill.date),
      batch: this.batch,
      made: lines.made[place] ?? '',
      expiry: lines.expiry[place] ?? '',
    };
  }
  get figures(): Readonly<Figures> {
    const { units, rupees } = this;
    return {
      qty: this.quantity,
      ltkg: this.converted,
      price: units ? rupees / units : 0,
      amount: this.amount,
      agreed: this.agreed,
      diff: this.difference,
    };
  }

  private get sign() {
    return this.isReturn ? -1 : 1;
  }
  private get units() {
    return wholeUnits(this.lines.units[this.place]);
  }
  private get rupees() {
    return (this.lines.paise[this.place] ?? 0) / 100;
  }
}

/**
 * The lines party by party, each party's by company, product group and product, bills before returns, by date and
 * number. They are sorted once: whatever is then chosen or found only leaves some out. `answers` are the parts of the
 * period in their order.
 */
export function priceAnalysisLines(
  report: PriceReport,
  names: RegisterNames,
  answers: readonly PriceAnalysis[],
): PriceAnalysisLine[] {
  const products = new Map(productsInOrder(names).map((product, place) => [product.id, { product, place }]));
  const parties = partiesInOrder(names, answers);
  const lines: PriceAnalysisLine[] = [];
  const count = answers.reduce((sum, answer) => sum + answer.lines.bill.length, 0);
  const order = {
    party: new Uint32Array(count),
    product: new Uint32Array(count),
    day: new Uint32Array(count),
  };
  for (const answer of answers) {
    const bills = billsByNumber(report, answer, parties);
    const deliveries = new Map(answer.goods.map(([line, ...paper]) => [line, paper]));
    const { bill: billOf, id: idOf, product: productOf } = answer.lines;
    for (let line = 0; line < billOf.length; line += 1) {
      const known = products.get(productOf[line] ?? '');
      const bill = bills.get(billOf[line] ?? 0);
      if (!known || !bill) continue;
      const { party, isReturn, day } = bill;
      order.party[lines.length] = party.place;
      order.product[lines.length] = known.place * 2 + Number(isReturn);
      order.day[lines.length] = day;
      const delivery = deliveries.size ? deliveries.get(idOf[line] ?? '') : undefined;
      lines.push(new PriceAnalysisLine(answer.lines, line, known.product, bill, delivery));
    }
  }
  const numbers = [order.party, order.product, order.day].map(list => list.subarray(0, lines.length));
  const places = placesByNumbers(...numbers);
  sortEqual(
    places,
    (a, b) => numbers.every(list => list[a] === list[b]),
    (a, b) => compareText(lines[a]?.billNumber ?? '', lines[b]?.billNumber ?? ''),
  );
  return linesAt(lines, places);
}

/** Sorts the lines that are equal so far. Few of a year's bills share their day, party and product with another. */
function sortEqual(
  places: Uint32Array,
  isEqual: (a: number, b: number) => boolean,
  compare: (a: number, b: number) => number,
): void {
  let start = 0;
  for (let end = 1; end <= places.length; end += 1) {
    if (end < places.length && isEqual(places[start] ?? 0, places[end] ?? 0)) continue;
    if (end - start > 1) places.subarray(start, end).sort(compare);
    start = end;
  }
}

interface PartyBill {
  id: string;
  number: string;
  /** The bill's own date, and as a number the day on which the books took it. */
  date: string;
  day: number;
  party: AnalysedParty;
  isReturn: boolean;
  isSale: boolean;
}

function billsByNumber(
  report: PriceReport,
  answer: PriceAnalysis,
  parties: ReadonlyMap<string, AnalysedParty>,
): Map<number, PartyBill> {
  const bills = new Map<number, PartyBill>();
  for (const bill of answer.bills) {
    const [place, id, kind, , number, posted, date] = bill;
    const party = parties.get(partyKeyOf(bill, answer.cash_name));
    if (!party) continue;
    // What is sold to a supplier goes back to him, and so counts as a return.
    const isReturn = report === 'supplier' ? kind !== 'PIN' : kind === 'SR' || kind === 'PR';
    const day = Number(posted.replaceAll('-', ''));
    bills.set(place, { id, number, date: date || posted, day, party, isReturn, isSale: kind === 'SIN' });
  }
  return bills;
}

/** The products by company and group, where those of one group stay in the order of their names. */
function productsInOrder({ products }: RegisterNames): AnalysedProduct[] {
  const { id: ids, name, company, group, packing_factor } = products;
  const byCompany = placeComparison(company);
  const byGroup = placeComparison(group);
  return Array.from(ids.keys())
    .sort((a, b) => byCompany(a, b) || byGroup(a, b))
    .map(place => ({
      id: ids[place] ?? '',
      name: name[place] ?? '',
      company: company[place] ?? '',
      group: group[place] ?? '',
      packing_factor: packing_factor[place] ?? 0,
    }));
}

function partyKeyOf([, , , party, , , , name]: AnalysedBill, cashName: string): string {
  return partyKey(party, name || cashName);
}

function partiesInOrder(
  { parties }: RegisterNames,
  answers: readonly PriceAnalysis[],
): Map<string, AnalysedParty> {
  const names = new Map(parties.id.map((id, place) => [id, parties.name[place] ?? '']));
  for (const { bills, cash_name } of answers) {
    for (const bill of bills) {
      const key = bill[3] ? '' : partyKeyOf(bill, cash_name);
      if (key && !names.has(key)) names.set(key, bill[7] || cash_name);
    }
  }
  const listed = [...names];
  const cashKey = partyKey('', answers[0]?.cash_name ?? '');
  const byName = placeComparison(listed.map(([, name]) => name));
  return new Map(
    Array.from(listed.keys())
      .sort(byName)
      .flatMap((from, place) => {
        const [key = '', name = ''] = listed[from] ?? [];
        return [[key, { key, name, isCash: key === cashKey, place }]];
      }),
  );
}
