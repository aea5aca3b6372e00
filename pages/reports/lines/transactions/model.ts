import type { StockTransactionRow } from '@zarvo/native-contract/books/reports/lines/stock-transactions';
import { batchLabel } from '@zarvo/values/batch-dates';
import { compareText } from '@zarvo/values/text-order';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import { sumFigures } from '~/kit/figures/sum-figures';
import type { ReportGroup, ReportLine, ReportModelResult, ReportRow } from '~/kit/report/report-view';

export interface StockTransactionLine extends ReportLine {
  invoiceId: string;
  /** The account's id, or the name of a party without one. */
  partyKey: string;
}

export interface StockTransactionLevel {
  key: (line: StockTransactionLine) => string;
  label: (line: StockTransactionLine) => string;
}

export interface StockTransactionOptions {
  /** The outermost first; none for a plain list. */
  levels: readonly StockTransactionLevel[];
  q: string;
  /** The outermost groups stand as lines of their own, which can be marked. */
  summary?: boolean;
  /** Without it the lines stay in the engine's order. */
  order?: ((a: StockTransactionLine, b: StockTransactionLine) => number) | undefined;
  /** As the address has it: a space for stock without a batch. */
  batch?: string;
}

export interface StockTransactionView extends ReportModelResult<StockTransactionLine> {
  /** The outermost ones. */
  groups: number;
}

/** Sales by whether they were paid at once, as the day's note on a register tells them. */
const SUM_KEYS = ['quantity', 'amount', 'cashTaxable', 'cashGst', 'creditTaxable', 'creditGst'];

export function stockTransactionLines(rows: readonly StockTransactionRow[]): StockTransactionLine[] {
  return rows.map((row, place) => {
    const text = (value = '') => value.trim();
    const cash = ['cash', 'ca'].includes(text(row.payment_mode).toLowerCase());
    const [taxable, gst] = [row.taxable_amount ?? 0, row.gst_amount ?? 0];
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
        manufactured: text(row.manufactured),
        expiry: text(row.expiry),
      },
      figures: {
        quantity: row.quantity ?? 0,
        price: row.price ?? 0,
        amount: row.amount ?? 0,
        stockPrice: row.stock_price ?? 0,
        difference: row.difference_percent ?? 0,
        cashTaxable: cash ? taxable : 0,
        cashGst: cash ? gst : 0,
        creditTaxable: cash ? 0 : taxable,
        creditGst: cash ? 0 : gst,
      },
      invoiceId: row.invoice_id,
      partyKey: row.party_id || text(row.party_name),
    };
  });
}

const matcher = rowMatcher(({ name, text }: StockTransactionLine) => {
  const { party = '', area = '', reference = '', batch = '', company = '' } = text;
  return [name, party, area, reference, batch, company];
});
/** Where batches are the point, stock without one is found by what the list calls it. */
const batchMatcher = rowMatcher(({ name, text }: StockTransactionLine) => {
  const { party = '', area = '', reference = '', batch, company = '' } = text;
  return [name, party, area, reference, batchLabel(batch), company];
});

export function buildStockTransactionView(
  lines: readonly StockTransactionLine[],
  { levels, q, summary = false, order, batch }: StockTransactionOptions,
): StockTransactionView {
  const isFound = q ? (batch === undefined ? matcher : batchMatcher)(q) : () => true;
  const kept = lines.filter(line => isFound(line) && (!batch || line.text.batch === batch.trim()));
  if (order) kept.sort(order);
  const totals = sumFigures(kept, SUM_KEYS);
  if (!levels.length) return { rows: kept, lines: kept, totals, count: kept.length, groups: 0 };
  const rows = groupedRows(kept, levels, 0, 'group:');
  const groups = rows.filter((row): row is ReportGroup => row.kind === 'group' && !row.level);
  if (!summary) {
    const listed = rows.filter((row): row is StockTransactionLine => row.kind === 'line');
    return { rows, lines: listed, totals, count: listed.length, groups: groups.length };
  }
  const parties = groups.map(partyLine);
  return { rows: parties, lines: parties, totals, count: parties.length, groups: 0 };
}

/** Groups stand in the order of their first lines. */
function groupedRows(
  lines: readonly StockTransactionLine[],
  levels: readonly StockTransactionLevel[],
  depth: number,
  path: string,
): ReportRow<StockTransactionLine>[] {
  const [level, ...deeper] = levels;
  if (!level) return [...lines];
  const members = new Map<string, StockTransactionLine[]>();
  for (const line of lines) {
    const key = level.key(line);
    const group = members.get(key);
    if (group) group.push(line);
    else members.set(key, [line]);
  }
  const rows: ReportRow<StockTransactionLine>[] = [];
  for (const [value, group] of members) {
    const [first] = group;
    if (!first) continue;
    const id = `${path}\0${value}`;
    const note = group.find(line => line.text.gstin)?.text.gstin ?? '';
    const figures = sumFigures(group, SUM_KEYS);
    rows.push({
      ...{ kind: 'group', id, value, label: level.label(first), note, count: group.length, figures },
      level: depth,
    });
    for (const row of groupedRows(group, deeper, depth + 1, id)) rows.push(row);
  }
  return rows;
}

/** A party with its bills, counted. */
function partyLine({ id, label, note, count, figures }: ReportGroup): StockTransactionLine {
  const text = { party: label, gstin: note };
  return {
    ...{ kind: 'line', id, item: '', name: label, text, figures: { ...figures, count } },
    ...{ invoiceId: '', partyKey: '' },
  };
}

/** Lines without the text stand last. */
export function compareBlankLast(keyOf: (line: StockTransactionLine) => string) {
  return (a: StockTransactionLine, b: StockTransactionLine): number => {
    const [left, right] = [keyOf(a), keyOf(b)];
    return Number(!left) - Number(!right) || compareText(left, right);
  };
}
