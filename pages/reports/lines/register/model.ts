/*
 * Turns the answers of the books into register lines and builds the view that the screen and the
 * paper show. `saleRegisterLines` and `purchaseRegisterLine` bring different answers into one
 * shape. `buildRegister` then filters, searches, groups and sorts them as a generator, so that its
 * caller can spread the work over many steps. The sums of bills and companies come last, since
 * they rely on the final order of the lines.
 */
import { placesOfBills } from '@zarvo/native-contract/books/reports/lines/bill-table';
import type {
  PurchaseRegisterRow,
  RegisterNames,
  SalesRegister,
} from '@zarvo/native-contract/books/reports/lines/registers';
import { partyKey } from '@zarvo/values/party-key';
import { roundToPaise } from '@zarvo/values/rounding';
import { keepEach, type Steps, visitEach } from '@zarvo/values/steps';
import { wholeUnits } from '@zarvo/values/thousandths';
import { bestMatchInSteps } from '~/kit/choose/best-match';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import type { Figures } from '~/kit/figures/sum-figures';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { FigureEnds } from '~/kit/report/longest-figures';
import {
  distinctNames,
  isGroupRow,
  type ReportGroup,
  type ReportLine,
  type ReportModelResult,
  type ReportRow,
} from '~/kit/report/report-view';
import { type VariantGrouping, variantViewInSteps } from '~/kit/report/variant-view';
import { type RegisterKind, type RegisterSearch, registerSortKeys } from './search';

export interface RegisterLine extends ReportLine {
  /**
   * Empty for a purchase line, which belongs to no single bill.
   */
  billId: string;
  /** The party's account; empty without one, and for whoever paid at once. */
  accountId: string;
  /** A text that all lines of a party share. Those of parties who paid at once begin with 1, all others with 0. */
  partyGroup: string;
  cash: boolean;
  /** The id of the product under which a summary has the line. */
  product: string;
  unpriced: number;
}

export interface RegisterView extends ReportModelResult<RegisterLine> {
  groups: number;
  unpriced: number;
  /** The sum of a bill, or of a company: told by the last of its lines, which stand together. */
  runTotal: (line: RegisterLine) => number | undefined;
  /** No such sum lies beyond these. */
  runEnds: FigureEnds;
}

interface RegisterBill {
  id: string;
  accountId: string;
  partyGroup: string;
  cash: boolean;
  /** The texts that all lines of the bill share. */
  text: { date: string; bill: string; area: string; party: string };
}

/** A line of the register. It works out its figures when they are asked for: few of 100,000 lines are ever in view. */
class SaleRegisterLine implements RegisterLine {
  /**
   * Keeps references to the columns of the answer and to the bill, plus the line's place in those
   * columns. The getters read at that place, so all lines of a bill share one bill object and its
   * texts.
   */
  constructor(
    private readonly lines: SalesRegister['lines'],
    private readonly place: number,
    private readonly bill: RegisterBill,
    readonly name: string,
  ) {}

  // A field would stand in each of the lines.
  get kind(): 'line' {
    return 'line';
  }
  get unpriced() {
    return 0;
  }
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
  /**
   * Works out a new object at each call. Amounts come as whole paise and leave as rupees: 12345
   * becomes 123.45.
   */
  get figures(): Readonly<Figures> {
    const { units, entered_price, paise } = this.lines;
    return {
      qty: wholeUnits(units[this.place]),
      price: entered_price[this.place] ?? 0,
      amount: (paise[this.place] ?? 0) / 100,
    };
  }
  get billId() {
    return this.bill.id;
  }
  get accountId() {
    return this.bill.accountId;
  }
  get partyGroup() {
    return this.bill.partyGroup;
  }
  get cash() {
    return this.bill.cash;
  }
}

export function saleRegisterLines(
  { products, parties }: RegisterNames,
  registers: readonly SalesRegister[],
): RegisterLine[] {
  const names = new Map(products.id.map((id, place) => [id, products.name[place] ?? '']));
  // A listed party without an area is kept as an empty text, so that `registerBills` can tell it
  // from a party that is not listed.
  const areas = new Map(parties.id.map((id, place) => [id, parties.area[place]?.trim().toUpperCase() ?? '']));
  const found: RegisterLine[] = [];
  for (const register of registers) {
    const { lines } = register;
    const bills = registerBills(register, areas);
    // The list has an entry for each line, holding the place of its bill. With [0, 0, 1] the first
    // two lines belong to bill 0 and the third to bill 1. A line whose place finds no bill is left
    // out.
    placesOfBills(register).forEach((place, line) => {
      const bill = bills[place];
      const name = names.get(lines.product_id[line] ?? '') ?? '';
      if (bill) found.push(new SaleRegisterLine(lines, line, bill, name));
    });
  }
  return found;
}

function registerBills({ bills }: SalesRegister, areas: ReadonlyMap<string, string>): RegisterBill[] {
  const { id, date, number, mode, account_name, party_id, place: places } = bills;
  return id.map((billId, place) => {
    const party = party_id[place] ?? '';
    const name = account_name[place] ?? '';
    const cash = mode[place] === 'cash';
    // A cash bill is tied to no account, even where it names a party; the party still serves to
    // find the area below.
    const accountId = cash ? '' : party;
    // The place written on the bill counts only where the party is not in the list. A listed party
    // with a blank area stays blank, because `??` lets an empty text pass.
    const area = areas.get(party) ?? (places?.[place] ?? '').trim().toUpperCase();
    // `Number(cash)` puts 1 or 0 in front of the key, which `BY_PARTY` reads to place the cash
    // groups last. It also keeps cash and credit bills of one name in separate groups.
    return {
      id: billId,
      accountId,
      partyGroup: `${Number(cash)}|${partyKey(accountId, name, area)}`,
      cash,
      text: {
        date: date[place] ?? '',
        bill: number[place] ?? '',
        area,
        party: name.trim(),
      },
    };
  });
}

export function purchaseRegisterLine(row: PurchaseRegisterRow): RegisterLine {
  const party = partyKey(row.party_id, row.account_name, row.area);
  // Party and product together make the id. Ids must differ within the list, as `sumRuns` stores
  // its sums by them.
  return {
    kind: 'line',
    id: `${party}:${row.product_id}`,
    item: row.product_id,
    name: row.product_name,
    text: {
      company: row.company.trim(),
      area: row.area.trim().toUpperCase(),
      party: row.account_name.trim(),
    },
    figures: { qty: row.quantity, amount: row.amount },
    billId: '',
    accountId: row.party_id,
    partyGroup: `0|${party}`,
    cash: false,
    product: row.product_id,
    unpriced: row.unpriced_lines,
  };
}

const matcher = rowMatcher(({ name, text }: RegisterLine) => [
  name,
  text.party ?? '',
  text.bill ?? '',
  text.date ?? '',
  text.area ?? '',
  text.company ?? '',
]);

type RegisterChoices = Pick<RegisterSearch, 'area' | 'rep' | 'view' | 'pay' | 'sort' | 'q'> & {
  kind: RegisterKind;
  table: ColumnTable<RegisterLine>;
};

export function* buildRegister(
  lines: readonly RegisterLine[],
  { kind, area, rep, view, pay, sort, q, table }: RegisterChoices,
): Steps<RegisterView> {
  // Line areas are trimmed and in capitals, so the chosen ones are brought to the same form:
  // "Tenali " finds "TENALI".
  const areas = new Set(area.map(name => name.trim().toUpperCase()));
  const representative = rep.trim().toUpperCase();
  // An empty choice lets all lines through. Once a representative is chosen, a line without a
  // `rep` text is dropped.
  const chosen = yield* keepEach(
    lines,
    line =>
      (!areas.size || areas.has(line.text.area ?? '')) &&
      (!representative || line.text.rep === representative),
  );
  const kept = yield* matcher(q).inSteps(chosen);
  const isSummary = view === 'products';
  const hasParties = kind !== 'sales' || pay !== 'cash';
  // A summary groups by product whatever the kind. Otherwise lines go under their parties, except
  // in a sales register of cash bills alone, which stays one flat list.
  const group = isSummary ? BY_PRODUCT : hasParties ? BY_PARTY : undefined;
  const found = yield* variantViewInSteps(kept, {
    sort,
    sortKeys: registerSortKeys[kind],
    table,
    group,
    summary: isSummary,
  });
  // Counted over the lines that Find leaves, so the number agrees with what is listed.
  let unpriced = 0;
  yield* visitEach(kept, line => {
    unpriced += line.unpriced;
  });
  const groups = found.rows.filter(isGroupRow);
  // `listed` is set after the spread and holds the lines as they came in, before any choice or
  // search.
  return {
    ...found,
    listed: lines,
    groups: groups.length,
    unpriced,
    ...runTotals(found, groups, group?.of, RUN_KEYS[kind]),
    meant: yield* bestMatchInSteps(found.rows, q, row => namesOfRow(kind, row)),
  };
}

const BY_PRODUCT: VariantGrouping<RegisterLine> = {
  of: line => line.product,
  label: (_, first) => first.name,
};

/** The groups of parties: those on credit first, by their areas, then whoever paid at once. */
const BY_PARTY: VariantGrouping<RegisterLine> = {
  of: line => line.partyGroup,
  label: (_, first) => first.text.party || '(No name)',
  note: (_, first) => first.text.area ?? '',
  sort: [],
  // Puts cash groups after credit groups: "1|…" against "0|…" gives 1 - 0 = 1. Two groups of the
  // same sort give 0 and are left to the area and then the name.
  compare: (a, b) => Number(a.value.startsWith('1')) - Number(b.value.startsWith('1')),
  thenByNote: true,
  thenByLabel: true,
};

const RUN_KEYS: Readonly<Record<RegisterKind, ((line: RegisterLine) => string) | undefined>> = {
  sales: line => line.billId,
  // The company is compared in capitals, so "Acme" and "ACME" of one supplier make one run, while
  // the same company from another supplier makes another.
  purchases: line => `${line.partyGroup}|${(line.text.company ?? '').toUpperCase()}`,
  representative: undefined,
};

/** The runs of a group are summed when one of its lines is asked for: few of some thousand groups are ever in sight. */
function runTotals(
  { lines, totals }: ReportModelResult<RegisterLine>,
  groups: readonly ReportGroup[],
  groupOf: (line: RegisterLine) => string = () => '',
  keyOf: ((line: RegisterLine) => string) | undefined,
): Pick<RegisterView, 'runTotal' | 'runEnds'> {
  if (!keyOf) return { runTotal: () => undefined, runEnds: { least: 0, most: 0 } };
  // Without groups all lines form one section under the empty value, which is also what the
  // default `groupOf` returns.
  const sections = groups.length ? groups : [{ value: '', count: lines.length, figures: totals }];
  const runEnds = { least: 0, most: 0 };
  const placesOf = new Map<string, readonly [start: number, end: number]>();
  let end = 0;
  for (const { value, count, figures } of sections) {
    // The groups must come in the same order as their lines. Counts of 3 and 2 give the stretches
    // [0, 3] and [3, 5], with the end left out, as `slice` expects.
    placesOf.set(value, [end, end + count]);
    end += count;
    runEnds.least = Math.min(runEnds.least, figures.amount ?? 0);
    runEnds.most = Math.max(runEnds.most, figures.amount ?? 0);
  }
  const known = new Map<string, ReadonlyMap<string, number>>();
  const runTotal = (line: RegisterLine) => {
    const group = groupOf(line);
    // Sums a group at the first question about it and keeps the result for its other lines. A
    // group that is not known gives an empty stretch, and so no sum.
    const sums = known.get(group) ?? sumRuns(lines.slice(...(placesOf.get(group) ?? [0, 0])), keyOf);
    known.set(group, sums);
    return sums.get(line.id);
  };
  return { runTotal, runEnds };
}

/** The sum of each run by the id of its last line. */
function sumRuns(
  lines: readonly RegisterLine[],
  keyOf: (line: RegisterLine) => string,
): ReadonlyMap<string, number> {
  const totals = new Map<string, number>();
  let sum = 0;
  for (const [place, line] of lines.entries()) {
    // Rounds after each addition, so that binary fractions such as 0.1 + 0.2 do not drift over a
    // long run.
    sum = roundToPaise(sum + (line.figures.amount ?? 0));
    const next = lines[place + 1];
    // A run goes on while the next line has the same key. Bills A, A, B with 10, 20 and 5 store 30
    // at the second line and 5 at the third. Lines of one bill that stood apart would each close a
    // run of their own.
    if (next !== undefined && keyOf(next) === keyOf(line)) continue;
    totals.set(line.id, sum);
    sum = 0;
  }
  return totals;
}

/** The names by which Find means a line. */
export function registerNames({ name, text: { party = '', bill = '' } }: RegisterLine): string[] {
  return [name, party, bill];
}

/** Whether the groups are headings that fold, and not what a line stands for. */
export function foldsGroups(kind: RegisterKind): boolean {
  return kind !== 'representative';
}

function namesOfRow(kind: RegisterKind, row: ReportRow<RegisterLine>): string[] | null {
  if (!isGroupRow(row)) return registerNames(row);
  // Null gives Find no names for a heading that folds, so it can mean only the lines beneath; a
  // representative's product group offers its label.
  return foldsGroups(kind) ? null : [row.label];
}

export function registerAreas(lines: readonly RegisterLine[]): string[] {
  // The set comes first, so `distinctNames` gets a short list instead of one entry for each line.
  return distinctNames([...new Set(lines.map(line => line.text.area ?? ''))]);
}

export function registerRepresentatives(lines: readonly RegisterLine[]): string[] {
  return distinctNames([...new Set(lines.map(line => line.text.rep ?? ''))]);
}
