import type {
  AnalysedBill,
  AnalysedLine,
  AnalysedProduct,
  PriceAnalysis,
} from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import { roundSixDecimals, roundToPaise } from '@zarvo/values/rounding';
import { placeComparison } from '@zarvo/values/text-order';
import type { ReportLine } from '~/kit/report/report-view';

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

export interface PriceAnalysisLine extends ReportLine {
  party: AnalysedParty;
  group: string;
  /** Empty for goods without a bill. */
  billId: string;
  isReturn: boolean;
  /** Without a price, it is left out of the amounts. */
  isPriced: boolean;
}

/**
 * The lines party by party, each party's by company, product group and product, bills before returns, by date. They
 * come sorted once: whatever is then chosen or found only leaves some out.
 */
export function priceAnalysisLines(report: PriceReport, answer: PriceAnalysis): PriceAnalysisLine[] {
  const products = new Map(productsInOrder(answer).map((product, place) => [product.id, { product, place }]));
  const bills = billsByNumber(report, answer);
  const goods = new Map(answer.goods.map(([line, ...paper]) => [line, paper]));
  const lines: PriceAnalysisLine[] = [];
  // Numbers lie together in memory: 100,000 of them are sorted several times as fast as the lines.
  const places = new Float64Array(answer.lines.length);
  const days = new Uint32Array(answer.lines.length);
  for (const line of answer.lines) {
    const known = products.get(line[2]);
    const bill = bills.get(line[0]);
    if (!known || !bill) continue;
    const { party, isReturn, day } = bill;
    places[lines.length] = (party.place * products.size + known.place) * 2 + Number(isReturn);
    days[lines.length] = day;
    lines.push(analysisLine(line, known.product, bill, goods.get(line[1])));
  }
  const order = Uint32Array.from(lines.keys()).sort(
    (a, b) => (places[a] ?? 0) - (places[b] ?? 0) || (days[a] ?? 0) - (days[b] ?? 0),
  );
  const sorted = [...lines];
  for (let place = 0; place < order.length; place += 1) {
    const line = lines[order[place] ?? 0];
    if (line) sorted[place] = line;
  }
  return sorted;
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

function billsByNumber(report: PriceReport, answer: PriceAnalysis): Map<number, PartyBill> {
  const parties = partiesInOrder(answer);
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

function analysisLine(
  line: AnalysedLine,
  product: AnalysedProduct,
  { id: billId, number, date, party, isReturn }: PartyBill,
  goods: string[] | undefined,
): PriceAnalysisLine {
  const sign = isReturn ? -1 : 1;
  const paise = line[5];
  const agreed = line[6];
  const quantity = line[4] / 1000;
  const amount = (paise ?? 0) / 100;
  return {
    kind: 'line',
    id: line[1],
    item: product.id,
    name: product.name,
    text: {
      company: product.company_name,
      party: party.name,
      bill: number,
      date,
      goods: goods?.[0] ?? line[7],
      goodsDay: goods?.[1] ?? (billId ? '' : date),
      batch: line[3],
      made: line[8] ?? '',
      expiry: line[9] ?? '',
    },
    figures: {
      qty: sign * quantity,
      ltkg: roundSixDecimals(sign * quantity * product.packing_factor),
      price: quantity ? amount / quantity : 0,
      amount: sign * amount,
      agreed,
      diff: agreed && paise !== null ? sign * roundToPaise(amount - agreed * quantity) : 0,
    },
    party,
    group: product.product_name,
    billId,
    isReturn,
    isPriced: paise !== null,
  };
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

function partiesInOrder({ bills, parties, cash_name }: PriceAnalysis): Map<string, AnalysedParty> {
  const names = new Map(parties);
  for (const bill of bills) if (!bill[3]) names.set(partyKeyOf(bill, cash_name), bill[7] || cash_name);
  const listed = [...names];
  const byName = placeComparison(listed.map(([, name]) => name));
  return new Map(
    Array.from(listed.keys())
      .sort(byName)
      .flatMap((from, place) => {
        const [key = '', name = ''] = listed[from] ?? [];
        return [[key, { key, name, isCash: key === `name:${cash_name}`, place }]];
      }),
  );
}
