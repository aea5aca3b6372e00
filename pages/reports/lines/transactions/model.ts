import type { StockTransactionRow } from '@zarvo/native-contract/books/reports/lines/stock-transactions';
import { batchLabel } from '@zarvo/values/batch-dates';
import { partyKey } from '@zarvo/values/party-key';
import { keepEach, type Steps, visitEach } from '@zarvo/values/steps';
import { compareText } from '@zarvo/values/text-order';
import { bestMatchInSteps } from '~/kit/choose/best-match';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import type { Figures } from '~/kit/figures/sum-figures';
import { sumColumns, sumColumnsInSteps, summedView } from '~/kit/report/column-sums';
import { comparisonAt, placesInOrder } from '~/kit/report/line-order';
import type { ColumnTable } from '~/kit/report/list-columns';
import {
  linesAt,
  type ReportGroup,
  type ReportLine,
  type ReportModelResult,
  type ReportRow,
} from '~/kit/report/report-view';

export interface StockTransactionLine extends ReportLine {
  invoiceId: string;
  /** Empty for a party without an account. */
  accountId: string;
  partyKey: string;
}

export interface StockTransactionLevel {
  key: (line: StockTransactionLine) => string;
  label: (line: StockTransactionLine) => string;
  /** A note on the group, from the first of its lines that has one. */
  note?: (line: StockTransactionLine) => string;
}

export type StockTransactionLevels = readonly [StockTransactionLevel, ...StockTransactionLevel[]];

export interface StockTransactionOptions {
  /** The levels of groups, the outermost first. */
  levels: StockTransactionLevels;
  table: ColumnTable<StockTransactionLine>;
  q: string;
  /** The outermost groups stand as lines of their own, which can be marked. */
  summary?: boolean;
  /** The order of the lines; without it they stay in the engine's order. */
  order?: ((a: StockTransactionLine, b: StockTransactionLine) => number) | undefined;
  /** The batch as the address has it: a space for stock without one. */
  batch?: string;
}

export interface StockTransactionView extends ReportModelResult<StockTransactionLine> {
  /** How many of the outermost groups there are. */
  groups: number;
}

export function stockTransactionLines(rows: readonly StockTransactionRow[]): StockTransactionLine[] {
  return rows.map((row, place) => {
    const text = (value = '') => value.trim();
    return {
      kind: 'line',
      id: `${row.invoice_id || 'row'}:${place}`,
      item: row.item_id ?? '',
      name: text(row.item_name),
      text: {
        date: row.date,
        invoiceDate: row.invoice_date ?? '',
        reference: text(row.reference),
        party: text(row.party_name),
        area: text(row.area),
        gstin: text(row.gstin),
        company: text(row.company_name),
        batch: text(row.batch_number),
      },
      figures: {
        quantity: row.quantity ?? 0,
        price: row.price ?? 0,
        amount: row.amount ?? 0,
        stockPrice: row.stock_price ?? 0,
        difference: row.difference_percent ?? 0,
      },
      invoiceId: row.invoice_id,
      accountId: row.party_id ?? '',
      partyKey: partyKey(row.party_id ?? '', text(row.party_name)),
    };
  });
}

const matcher = rowMatcher(({ name, text }: StockTransactionLine) => {
  const { party = '', area = '', reference = '', date = '', batch = '', company = '' } = text;
  return [name, party, area, reference, date, batch, company];
});
/**
 * Finds lines by their batch, too. Where batches are the point, stock without one is found by what the list calls it.
 */
const batchMatcher = rowMatcher(({ name, text }: StockTransactionLine) => {
  const { party = '', area = '', reference = '', date = '', batch, company = '' } = text;
  return [name, party, area, reference, date, batchLabel(batch), company];
});

export function* buildStockTransactionView(
  lines: readonly StockTransactionLine[],
  { levels, table, q, summary = false, order, batch }: StockTransactionOptions,
): Steps<StockTransactionView> {
  const ofBatch = yield* keepEach(lines, line => !batch || line.text.batch === batch.trim());
  const found = yield* (batch === undefined ? matcher : batchMatcher)(q).inSteps(ofBatch);
  const kept = order
    ? linesAt(found, yield* placesInOrder(found.length, [comparisonAt(found, order)]))
    : found;
  const [outermost, ...deeper] = levels;
  const groups = yield* groupsOf(kept, outermost, table, { level: 0, path: 'group:' });
  if (summary) {
    const parties = groups.map(partyLine);
    return { ...summedView(parties, table), found: kept, groups: 0 };
  }
  const rows: ReportRow<StockTransactionLine>[] = [];
  yield* addRows(rows, groups, deeper, table);
  const totals = yield* sumColumnsInSteps(table, kept);
  const shown = rows.filter((row): row is StockTransactionLine => row.kind === 'line');
  const meant = yield* bestMatchInSteps(rows, q, row =>
    row.kind === 'line' ? transactionNames(row) : [row.label],
  );
  return { rows, lines: shown, listed: lines, meant, totals, count: shown.length, groups: groups.length };
}

interface GroupPlace {
  /** How many groups the group stands in, and what tells these from others. */
  level: number;
  path: string;
}

/**
 * A group of lines. It works out its texts and sums when they are asked for: a year has 100,000 groups, and few are
 * ever in view.
 */
class TransactionGroup implements ReportGroup {
  readonly kind = 'group';
  private sums: Figures | undefined;

  constructor(
    private readonly place: GroupPlace,
    private readonly grouping: StockTransactionLevel,
    private readonly table: ColumnTable<StockTransactionLine>,
    readonly value: string,
    readonly lines: StockTransactionLine[],
  ) {}

  get id() {
    return `${this.place.path}\0${this.value}`;
  }
  get level() {
    return this.place.level;
  }
  get label() {
    const [first] = this.lines;
    return first ? this.grouping.label(first) : '';
  }
  get note() {
    const { note } = this.grouping;
    const noted = note && this.lines.find(note);
    return noted ? note(noted) : '';
  }
  get count() {
    return this.lines.length;
  }
  get figures() {
    this.sums ??= sumColumns(this.table, this.lines);
    return this.sums;
  }
}

/** The names by which Find means a line. */
export function transactionNames({ name, text: { party = '', reference = '' } }: StockTransactionLine) {
  return [name, party, reference];
}

/** The groups of these lines, in the order of their first ones. */
function* groupsOf(
  lines: readonly StockTransactionLine[],
  grouping: StockTransactionLevel,
  table: ColumnTable<StockTransactionLine>,
  place: GroupPlace,
): Steps<TransactionGroup[]> {
  const groups = new Map<string, TransactionGroup>();
  yield* visitEach(lines, line => {
    const value = grouping.key(line);
    const group = groups.get(value);
    if (group) group.lines.push(line);
    else groups.set(value, new TransactionGroup(place, grouping, table, value, [line]));
  });
  return [...groups.values()];
}

function* addRows(
  rows: ReportRow<StockTransactionLine>[],
  groups: readonly TransactionGroup[],
  [next, ...deeper]: readonly StockTransactionLevel[],
  table: ColumnTable<StockTransactionLine>,
): Steps<void> {
  for (const group of groups) {
    yield;
    rows.push(group);
    if (next) {
      const inner = yield* groupsOf(group.lines, next, table, { level: group.level + 1, path: group.id });
      yield* addRows(rows, inner, deeper, table);
    } else for (const line of group.lines) rows.push(line);
  }
}

/** The line that stands for a party, with the number of its bills. */
function partyLine({ id, label, note, count, figures }: ReportGroup): StockTransactionLine {
  const text = { party: label, gstin: note };
  return {
    kind: 'line',
    id,
    item: '',
    name: label,
    text,
    figures: { ...figures, count },
    invoiceId: '',
    accountId: '',
    partyKey: '',
  };
}

/** Compares lines by a text; those without it stand last. */
export function compareBlankLast(keyOf: (line: StockTransactionLine) => string) {
  return (a: StockTransactionLine, b: StockTransactionLine): number => {
    const [left, right] = [keyOf(a), keyOf(b)];
    return Number(!left) - Number(!right) || compareText(left, right);
  };
}
