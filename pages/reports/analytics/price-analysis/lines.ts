import type {
  AnalysedBill,
  AnalysedProduct,
  PriceAnalysis,
} from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import { roundSixDecimals, roundToPaise } from '@zarvo/values/rounding';
import { placeComparison } from '@zarvo/values/text-order';
import type { Figures } from '~/kit/figures/sum-figures';
import { placesByNumbers } from '~/kit/report/line-order';
import { linesAt, type ReportLine } from '~/kit/report/report-view';

/** The two reports: prices against what was agreed, and what suppliers supplied and took back. */
export type PriceReport = 'price' | 'supplier';

export interface AnalysedParty {
  /** The account's id, or the name of a party without one. */
  key: string;
  name: string;
  /** Whoever paid at once and has no account. */
  isCash: boolean;
  place: number;
}

/**
 * A line as the analysis shows it. It works out its texts and figures when they are asked for: few of 100,000 lines
 * are ever in view, and all of them at once would fill the memory.
 */
export class PriceAnalysisLine implements ReportLine {
  readonly kind = 'line';

  constructor(
    private readonly lines: PriceAnalysis['lines'],
    /** Where in them it stands. */
    private readonly place: number,
    private readonly product: AnalysedProduct,
    private readonly bill: PartyBill,
    /** The paper and the day of the goods that the line was billed from. */
    private readonly delivery: readonly string[] | undefined,
  ) {}

  get id() {
    return this.lines[1][this.place] ?? '';
  }
  get item() {
    return this.product.id;
  }
  get name() {
    return this.product.name;
  }
  get company() {
    return this.product.company_name;
  }
  get group() {
    return this.product.product_name;
  }
  get party() {
    return this.bill.party;
  }
  /** Empty for goods without a bill. */
  get billId() {
    return this.bill.id;
  }
  get isReturn() {
    return this.bill.isReturn;
  }
  /** Without a price, it is left out of the amounts. */
  get isPriced() {
    return this.lines[5][this.place] !== null;
  }
  get text() {
    const { lines, place, bill, delivery } = this;
    return {
      company: this.company,
      party: bill.party.name,
      bill: bill.number,
      date: bill.date,
      goods: delivery?.[0] ?? lines[7][place] ?? '',
      goodsDay: delivery?.[1] ?? (bill.id ? '' : bill.date),
      batch: lines[3][place] ?? '',
      made: lines[8][place] ?? '',
      expiry: lines[9][place] ?? '',
    };
  }
  get figures(): Readonly<Figures> {
    const { lines, place } = this;
    const paise = lines[5][place] ?? null;
    const agreed = lines[6][place] ?? 0;
    const sign = this.isReturn ? -1 : 1;
    const quantity = (lines[4][place] ?? 0) / 1000;
    const amount = (paise ?? 0) / 100;
    return {
      qty: sign * quantity,
      ltkg: roundSixDecimals(sign * quantity * this.product.packing_factor),
      price: quantity ? amount / quantity : 0,
      amount: sign * amount,
      agreed,
      diff: agreed && paise !== null ? sign * roundToPaise(amount - agreed * quantity) : 0,
    };
  }
}

/**
 * The lines party by party, each party's by company, product group and product, bills before returns, by date. They
 * come sorted once: whatever is then chosen or found only leaves some out. `answers` are the parts of the period in
 * their order.
 */
export function priceAnalysisLines(
  report: PriceReport,
  answers: readonly PriceAnalysis[],
): PriceAnalysisLine[] {
  const [first] = answers;
  if (!first) return [];
  const products = new Map(productsInOrder(first).map((product, place) => [product.id, { product, place }]));
  const parties = partiesInOrder(answers);
  const lines: PriceAnalysisLine[] = [];
  const count = answers.reduce((sum, answer) => sum + answer.lines[0].length, 0);
  const order = {
    party: new Uint32Array(count),
    product: new Uint32Array(count),
    day: new Uint32Array(count),
  };
  for (const answer of answers) {
    const bills = billsByNumber(report, answer, parties);
    const deliveries = new Map(answer.goods.map(([line, ...paper]) => [line, paper]));
    const [billOf, idOf, productOf] = answer.lines;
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
  const ofLines = (numbers: Uint32Array) => numbers.subarray(0, lines.length);
  return linesAt(lines, placesByNumbers(ofLines(order.party), ofLines(order.product), ofLines(order.day)));
}

interface PartyBill {
  id: string;
  number: string;
  /** Its own date, and the day on which the books took it as a number. */
  date: string;
  day: number;
  party: AnalysedParty;
  isReturn: boolean;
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
    // What is sold to a supplier goes back to him.
    const isReturn = report === 'supplier' ? kind !== 'PIN' : kind === 'SR' || kind === 'PR';
    const day = Number(posted.replaceAll('-', ''));
    bills.set(place, { id, number, date: date || posted, day, party, isReturn });
  }
  return bills;
}

/** They come by their names. */
function productsInOrder({ products }: PriceAnalysis): PriceAnalysis['products'] {
  const byCompany = placeComparison(products.map(product => product.company_name));
  const byGroup = placeComparison(products.map(product => product.product_name));
  return Array.from(products.keys())
    .sort((a, b) => byCompany(a, b) || byGroup(a, b))
    .flatMap(place => products[place] ?? []);
}

function partyKeyOf([, , , party, , , , name]: AnalysedBill, cashName: string): string {
  return party || `name:${name || cashName}`;
}

function partiesInOrder(answers: readonly PriceAnalysis[]): Map<string, AnalysedParty> {
  const names = new Map(answers.flatMap(({ parties }) => parties));
  for (const { bills, cash_name } of answers) {
    for (const bill of bills) if (!bill[3]) names.set(partyKeyOf(bill, cash_name), bill[7] || cash_name);
  }
  const listed = [...names];
  const byName = placeComparison(listed.map(([, name]) => name));
  return new Map(
    Array.from(listed.keys())
      .sort(byName)
      .flatMap((from, place) => {
        const [key = '', name = ''] = listed[from] ?? [];
        return [[key, { key, name, isCash: key === `name:${answers[0]?.cash_name}`, place }]];
      }),
  );
}
