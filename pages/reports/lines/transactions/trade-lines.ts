/*
 * Turns daily trade, which arrives as columns of values, into report lines. For each part the
 * bills are built once, every line points at its bill and its item, and the lines are then sorted
 * by section and item. Parts are joined in the order given and not sorted against each other, so
 * they must come in order of date for the list to run by day.
 */
import { placesOfBills } from '@zarvo/native-contract/books/reports/lines/bill-table';
import type { RegisterNames } from '@zarvo/native-contract/books/reports/lines/registers';
import type { DailyTrade } from '@zarvo/native-contract/books/reports/lines/stock-transactions';
import { partyKey } from '@zarvo/values/party-key';
import { compareCodeOrder } from '@zarvo/values/text-order';
import { wholeUnits } from '@zarvo/values/thousandths';
import type { Figures } from '~/kit/figures/sum-figures';
import { placesByNumbers } from '~/kit/report/line-order';
import { linesAt } from '~/kit/report/report-view';
import type { StockTransactionLine } from './model';

/**
 * One object per bill, shared by its lines, so that the trimming and joining of its texts happens
 * once.
 */
interface TradeBill {
  id: string;
  date: string;
  reference: string;
  party: string;
  accountId: string;
  partyKey: string;
  area: string;
  isCash: boolean;
}

interface TradedItem {
  name: string;
  company: string;
}

/**
 * A line of the list. It works out its texts and figures when they are asked for: few of 100,000 lines are ever in
 * view.
 */
class TradeLine implements StockTransactionLine {
  readonly kind = 'line';

  /**
   * `place` is the line's index in every column of `lines`; the columns are shared and not copied.
   */
  constructor(
    private readonly lines: DailyTrade['lines'],
    private readonly place: number,
    private readonly bill: TradeBill,
    private readonly traded: TradedItem,
  ) {}

  get id() {
    return `${this.bill.id}:${this.place}`;
  }
  get item() {
    return this.lines.item_id[this.place] ?? '';
  }
  get name() {
    return this.traded.name;
  }
  /**
   * Built anew at each read. The columns of dates may be absent altogether, and then the texts are
   * empty.
   */
  get text() {
    const { date, reference, party, area } = this.bill;
    const { batch_number, manufactured, expiry } = this.lines;
    return {
      date,
      reference,
      party,
      area,
      company: this.traded.company,
      batch: batch_number[this.place]?.trim() ?? '',
      manufactured: manufactured?.[this.place]?.trim() ?? '',
      expiry: expiry?.[this.place]?.trim() ?? '',
    };
  }
  /**
   * Money comes in hundredths, so 12345 becomes 123.45. The price is derived: an amount of 250 for
   * 10 units gives 25, and a quantity of 0 gives 0 instead of dividing. Tax figures go to either
   * the cash or the credit pair with 0 in the other, so summing a day's lines splits its sales by
   * payment.
   */
  get figures(): Readonly<Figures> {
    const { units, paise, taxable_paise, gst_paise } = this.lines;
    const quantity = wholeUnits(units[this.place]);
    const amount = (paise?.[this.place] ?? 0) / 100;
    const taxable = (taxable_paise?.[this.place] ?? 0) / 100;
    const gst = (gst_paise?.[this.place] ?? 0) / 100;
    const { isCash } = this.bill;
    return {
      quantity,
      amount,
      price: quantity && amount / quantity,
      cashTaxable: isCash ? taxable : 0,
      cashGst: isCash ? gst : 0,
      creditTaxable: isCash ? 0 : taxable,
      creditGst: isCash ? 0 : gst,
    };
  }
  get invoiceId() {
    return this.bill.id;
  }
  get accountId() {
    return this.bill.accountId;
  }
  get partyKey() {
    return this.bill.partyKey;
  }
}

/** The lines day by day. In each day they stand by bill book where bills stand by it, and by the names of the items. */
export function tradeLines(names: RegisterNames, parts: readonly DailyTrade[]): StockTransactionLine[] {
  const { id, name, company } = names.products;
  // Items keep the places they have in `names.products`, which `itemAt` finds by id.
  const items = id.map((_, place) => ({
    name: name[place]?.trim() ?? '',
    company: company[place]?.trim() ?? '',
  }));
  const itemAt = new Map(id.map((item, place) => [item, place]));
  const areas = new Map(names.parties.id.map((party, place) => [party, names.parties.area[place] ?? '']));
  return parts.flatMap(part => {
    const { lines } = part;
    const bills = tradeBills(part, areas);
    // For each line, the index of its bill in `bills`.
    const places = placesOfBills(part);
    // The number 0 stands for what isn't among the items, and so comes first.
    const itemOf = Uint32Array.from(lines.item_id, item => (itemAt.get(item) ?? -1) + 1);
    const found: TradeLine[] = [];
    // `itemOf` is one more than the item's place: 3 means `items[2]`, and 0 looks up `items[-1]`,
    // which is undefined and so becomes `NO_ITEM`.
    places.forEach((place, line) => {
      const bill = bills[place];
      if (bill) found.push(new TradeLine(lines, line, bill, items[(itemOf[line] ?? 0) - 1] ?? NO_ITEM));
    });
    const sections = sectionsOf(part);
    // Section comes before item. Items compare by their place among the products, so lines run by
    // name as long as the products do.
    return linesAt(
      found,
      placesByNumbers(
        places.map(bill => sections[bill] ?? 0),
        itemOf,
      ),
    );
  });
}

const NO_ITEM: TradedItem = { name: '', company: '' };

/**
 * Bills keep their places from the columns, since lines refer to them by index. Book "A" and
 * reference "12" give "A 12"; without a book `trim` leaves "12". Any payment mode but "cash"
 * counts as credit.
 */
function tradeBills({ bills }: DailyTrade, areas: ReadonlyMap<string, string>): TradeBill[] {
  const { invoice_id, date, reference, party_id, party_name, payment_mode, book } = bills;
  return invoice_id.map((id, place) => {
    const account = party_id[place] ?? '';
    const party = party_name[place]?.trim() ?? '';
    return {
      id,
      party,
      accountId: account,
      partyKey: partyKey(account, party),
      area: areas.get(account)?.trim() ?? '',
      date: date[place] ?? '',
      reference: `${book[place] ?? ''} ${reference[place] ?? ''}`.trim(),
      isCash: payment_mode[place] === 'cash',
    };
  });
}

/** For each bill the number of its section, which is its day, or its book within the day. */
function sectionsOf({ bills: { date, book } }: DailyTrade): number[] {
  // The day leads the key, so sorting by text puts days first and books within them. Keys "D1 B",
  // "D1 A", "D1 B" sort to A = 0 and B = 1, which gives 1, 0, 1. Bills with the same day and book
  // share a number.
  const keys = date.map((day, bill) => `${day} ${book[bill] ?? ''}`);
  const numbers = new Map([...new Set(keys)].sort(compareCodeOrder).map((key, number) => [key, number]));
  return keys.map(key => numbers.get(key) ?? 0);
}
