import { placesOfBills } from '@zarvo/native-contract/books/reports/lines/bill-table';
import type {
  PurchaseRegisterRow,
  RepresentativeSalesRow,
  SalesRegister,
} from '@zarvo/native-contract/books/reports/lines/registers';
import { roundToPaise } from '@zarvo/values/rounding';
import { compareText } from '@zarvo/values/text-order';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import type { Figures } from '~/kit/figures/sum-figures';
import {
  buildVariantView,
  distinctNames,
  isGroupRow,
  type ReportLine,
  type ReportModelResult,
  type VariantGrouping,
} from '~/kit/report/report-view';
import { type RegisterKind, type RegisterSearch, registerSortKeys } from './search';

export interface RegisterLine extends ReportLine {
  billId: string;
  /** The account's id; a name stands for a party without one, and for whoever paid at once. */
  partyKey: string;
  cash: boolean;
  /** The product that a summary puts it with. */
  product: string;
  unpriced: number;
}

export interface RegisterView extends ReportModelResult<RegisterLine> {
  groups: number;
  unpriced: number;
  /** What a bill, or a company, comes to: by the last of the lines that stand together. */
  runTotals: ReadonlyMap<string, number>;
}

export const registerSumKeys = {
  sales: ['qty', 'amount'],
  purchases: ['qty', 'amount'],
  representative: ['qty', 'returns', 'net', 'value', 'returnValue', 'netValue'],
} as const satisfies Record<RegisterKind, readonly string[]>;

const nameKey = (name: string) => `name:${name.trim().toUpperCase()}`;

interface RegisterBill {
  id: string;
  partyKey: string;
  cash: boolean;
  /** What all its lines say. */
  text: { date: string; bill: string; area: string; party: string };
}

/** It works out its figures when they are asked for: few of 100,000 lines are ever in view. */
class SaleRegisterLine implements RegisterLine {
  readonly kind = 'line';
  readonly unpriced = 0;

  constructor(
    private readonly lines: SalesRegister['lines'],
    private readonly place: number,
    private readonly bill: RegisterBill,
    readonly name: string,
  ) {}

  get id() {
    return this.lines.id[this.place] ?? '';
  }
  get item() {
    return this.lines.product_id[this.place] ?? '';
  }
  get product() {
    return this.item;
  }
  get text() {
    return this.bill.text;
  }
  get figures(): Readonly<Figures> {
    const { units, entered_price, paise } = this.lines;
    return {
      qty: (units[this.place] ?? 0) / 1000,
      price: entered_price[this.place] ?? 0,
      amount: (paise[this.place] ?? 0) / 100,
    };
  }
  get billId() {
    return this.bill.id;
  }
  get partyKey() {
    return this.bill.partyKey;
  }
  get cash() {
    return this.bill.cash;
  }
}

export function saleRegisterLines(register: SalesRegister): RegisterLine[] {
  const names = new Map(register.products);
  const areas = new Map(register.areas);
  const { id, date, number, mode, account_name, party_id } = register.bills;
  const bills = id.map((billId, place): RegisterBill => {
    const party = party_id[place] ?? '';
    const name = account_name[place] ?? '';
    const cash = mode[place] === 'cash';
    return {
      id: billId,
      partyKey: (!cash && party) || nameKey(name),
      cash,
      text: {
        date: date[place] ?? '',
        bill: number[place] ?? '',
        area: areas.get(party)?.trim().toUpperCase() ?? '',
        party: name.trim(),
      },
    };
  });
  const { lines } = register;
  return Array.from(placesOfBills(register)).flatMap((place, line) => {
    const bill = bills[place];
    return bill ? new SaleRegisterLine(lines, line, bill, names.get(lines.product_id[line] ?? '') ?? '') : [];
  });
}

export function purchaseRegisterLine(row: PurchaseRegisterRow): RegisterLine {
  const partyKey = row.party_id || nameKey(row.account_name);
  return {
    kind: 'line',
    id: `${partyKey}:${row.product_id}`,
    item: row.product_id,
    name: row.product_name,
    text: {
      company: row.company.trim(),
      area: row.area.trim().toUpperCase(),
      party: row.account_name.trim(),
    },
    figures: { qty: row.quantity, amount: row.amount },
    billId: '',
    partyKey,
    cash: false,
    product: row.product_id,
    unpriced: row.unpriced_lines,
  };
}

export function representativeSalesLine(row: RepresentativeSalesRow): RegisterLine {
  const partyKey = row.account_id || nameKey(row.account_name);
  const product = row.product_id || row.product_name.trim().toUpperCase();
  return {
    kind: 'line',
    id: `${partyKey}:${product}`,
    item: row.product_id,
    name: row.product_name,
    text: {
      company: row.company.trim(),
      party: row.account_name.trim(),
      rep: row.representative.trim().toUpperCase(),
    },
    figures: {
      qty: row.sales_quantity,
      returns: row.return_quantity,
      net: row.net_quantity,
      value: row.sales,
      returnValue: row.returns,
      netValue: row.net,
    },
    billId: '',
    partyKey,
    cash: false,
    product,
    unpriced: row.unpriced_lines,
  };
}

const matcher = rowMatcher(({ name, text }: RegisterLine) => [
  name,
  text.party ?? '',
  text.bill ?? '',
  text.area ?? '',
  text.company ?? '',
]);

type RegisterChoices = Pick<RegisterSearch, 'area' | 'rep' | 'view' | 'pay' | 'sort' | 'q'>;

export function buildRegister(
  kind: RegisterKind,
  lines: readonly RegisterLine[],
  { area, rep, view, pay, sort, q }: RegisterChoices,
): RegisterView {
  const areas = new Set(area.map(name => name.trim().toUpperCase()));
  const representative = rep.trim().toUpperCase();
  const isFound = q ? matcher(q) : () => true;
  const kept = lines.filter(
    line =>
      (!areas.size || line.cash || areas.has(line.text.area ?? '')) &&
      (!representative || line.text.rep === representative) &&
      isFound(line),
  );
  const isSummary = view === 'products';
  const found = buildVariantView(kept, {
    sort,
    sortKeys: registerSortKeys[kind],
    figureKeys: [...registerSumKeys[kind], 'price'],
    sumKeys: registerSumKeys[kind],
    group: isSummary ? BY_PRODUCT : kind === 'sales' && pay === 'cash' ? undefined : BY_PARTY,
    summary: isSummary,
  });
  return {
    ...found,
    groups: found.rows.filter(isGroupRow).length,
    unpriced: kept.reduce((sum, line) => sum + line.unpriced, 0),
    runTotals: runningGroupTotals(found.lines, RUN_KEYS[kind]),
  };
}

const BY_PRODUCT: VariantGrouping<RegisterLine> = {
  of: line => line.product,
  label: (_, first) => first.name,
};

/** Those on credit first, by their areas, then whoever paid at once. */
const BY_PARTY: VariantGrouping<RegisterLine> = {
  of: line => `${Number(line.cash)}|${line.partyKey}`,
  label: (_, first) => first.text.party || '(No name)',
  note: (_, first) => first.text.area ?? '',
  sort: [],
  compare: (a, b) =>
    Number(a.value.startsWith('1')) - Number(b.value.startsWith('1')) ||
    compareText(a.note, b.note) ||
    compareText(a.label, b.label),
};

const RUN_KEYS: Readonly<Record<RegisterKind, ((line: RegisterLine) => string) | undefined>> = {
  sales: line => line.billId,
  purchases: line => `${line.partyKey}|${(line.text.company ?? '').toUpperCase()}`,
  representative: undefined,
};

function runningGroupTotals(
  lines: readonly RegisterLine[],
  keyOf: ((line: RegisterLine) => string) | undefined,
): Map<string, number> {
  const totals = new Map<string, number>();
  if (!keyOf) return totals;
  let sum = 0;
  for (const [place, line] of lines.entries()) {
    sum = roundToPaise(sum + (line.figures.amount ?? 0));
    const next = lines[place + 1];
    if (next && keyOf(next) === keyOf(line)) continue;
    totals.set(line.id, sum);
    sum = 0;
  }
  return totals;
}

/** Whoever paid at once has no area. */
export function registerAreas(lines: readonly RegisterLine[]): string[] {
  return distinctNames([...new Set(lines.map(line => (line.cash ? '' : (line.text.area ?? ''))))]);
}

export function registerRepresentatives(lines: readonly RegisterLine[]): string[] {
  return distinctNames([...new Set(lines.map(line => line.text.rep ?? ''))]);
}
