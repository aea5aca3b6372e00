import { countThousandths, type Thousandths } from '@zarvo/values/thousandths';
import * as z from 'zod/mini';
import { endpoint } from '../../../endpoint';
import { periodQuery } from '../report-query';
import { type BillTable, placesOfBills } from './bill-table';

/** The filters of sales: by the bill's own mode of payment, and by whether the customer has a GSTIN. */
export const saleBillQuery = {
  payment_mode: z.optional(z.enum(['cash', 'credit'])),
  registration: z.optional(z.enum(['registered', 'unregistered'])),
};

export const billLineKinds = ['sales', 'purchases', 'sales-returns', 'purchase-returns'] as const;

export type BillLineKind = (typeof billLineKinds)[number];

/** The sale that a returned line names; of one that isn't in this year's books, only its number and date are known. */
export interface ReturnedSale {
  bill: string;
  date: string;
  qty: number | null;
  price: number | null;
  amount: number | null;
}

/**
 * An item's line on a bill, or goods that came or went and aren't billed yet. Amounts are with GST; null is what
 * nobody knows, such as the cost of such goods.
 */
export interface BillLine {
  id: string;
  /** Empty for goods without a bill. */
  bill_id: string;
  date: string;
  bill: string;
  /** The shop's own number, on bills that bear the party's. */
  ref: string;
  party_id: string;
  party: string;
  place: string;
  item_id: string;
  batch: string;
  receipt: boolean;
  /** 0 on a line that was billed as an amount. */
  qty: number;
  /** The amount for one unit. */
  rate: number | null;
  /** Before discounts on sales, as agreed on purchases. */
  price: number | null;
  amount: number | null;
  /** The quantity at `price`. */
  value: number | null;
  sale: ReturnedSale | null;
}

export const getBillLines = endpoint('GET', '/api/zarvo/stock-reports/bill-lines', {
  query: z.object({
    ...periodQuery,
    ...saleBillQuery,
    kind: z.enum(billLineKinds),
    /** The account that the bills are with. */
    party: z.optional(z.string()),
    /** Sales returns by accounts of this kind alone, each beside its sale. */
    match: z.optional(z.enum(['Dealer', 'Farmer'])),
  }),
}).answers<{ data: ListedBillLines }>();

type OfBill = 'bill_id' | 'date' | 'bill' | 'ref' | 'party_id' | 'party' | 'place';

/** How the lines travel. */
export interface ListedBillLines
  extends BillTable<
    Pick<BillLine, OfBill>,
    Pick<BillLine, 'id' | 'item_id' | 'batch' | 'price' | 'value'> & {
      units: Thousandths;
      paise: number;
      /** Only where sales were asked for beside their returns. */
      sale?: ReturnedSale | null;
    }
  > {
  /** What isn't billed yet. */
  goods: readonly BillLine[];
}

/** By date. Each line reads its fields from the lists when they are asked for: a copy of 100,000 takes much longer. */
export function readBillLines(listed: ListedBillLines): BillLine[] {
  const { goods } = listed;
  const lines = Array.from<BillLine>({ length: listed.lines.entry.length });
  placesOfBills(listed).forEach((bill, line) => {
    lines[line] = new ListedLine(listed, bill, line);
  });
  if (!goods.length) return lines;
  return [...lines, ...goods].sort((a, b) => Number(a.date > b.date) - Number(a.date < b.date));
}

class ListedLine implements BillLine {
  // Fields that are private to the engine of the language take several times as long to make.
  private readonly bills: ListedBillLines['bills'];
  private readonly lines: ListedBillLines['lines'];
  private readonly billAt: number;
  private readonly lineAt: number;

  constructor({ bills, lines }: ListedBillLines, billAt: number, lineAt: number) {
    this.bills = bills;
    this.lines = lines;
    this.billAt = billAt;
    this.lineAt = lineAt;
  }

  get id() {
    return this.lines.id[this.lineAt] ?? '';
  }
  get bill_id() {
    return this.bills.bill_id[this.billAt] ?? '';
  }
  get date() {
    return this.bills.date[this.billAt] ?? '';
  }
  get bill() {
    return this.bills.bill[this.billAt] ?? '';
  }
  get ref() {
    return this.bills.ref[this.billAt] ?? '';
  }
  get party_id() {
    return this.bills.party_id[this.billAt] ?? '';
  }
  get party() {
    return this.bills.party[this.billAt] ?? '';
  }
  get place() {
    return this.bills.place[this.billAt] ?? '';
  }
  get item_id() {
    return this.lines.item_id[this.lineAt] ?? '';
  }
  get batch() {
    return this.lines.batch[this.lineAt] ?? '';
  }
  get receipt() {
    return false;
  }
  get qty() {
    return this.units / 1000;
  }
  get rate() {
    return this.units ? (this.paise * 10) / this.units : null;
  }
  get price() {
    return this.lines.price[this.lineAt] ?? null;
  }
  get amount() {
    return this.paise / 100;
  }
  get value() {
    return this.lines.value[this.lineAt] ?? null;
  }
  get sale() {
    return this.lines.sale?.[this.lineAt] ?? null;
  }

  private get units() {
    return countThousandths(this.lines.units[this.lineAt]);
  }
  private get paise() {
    return this.lines.paise[this.lineAt] ?? 0;
  }
}
