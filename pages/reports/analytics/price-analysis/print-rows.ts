import type { Figures } from '~/kit/figures/sum-figures';
import { sumColumns } from '~/kit/report/column-sums';
import type { ColumnTable } from '~/kit/report/list-columns';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { averagePrice } from '../average-price';
import type { PriceAnalysisLine, PriceReport } from './lines';

// The rows as paper has them: lines under their party and company, with the totals of product, group, company and
// party.

interface Section {
  key: string;
  lines: PriceAnalysisLine[];
}

interface Level {
  key: (line: PriceAnalysisLine) => string;
  /** The heading over the lines. */
  heading?: (first: PriceAnalysisLine) => string;
  /** The total below the lines; without keys it has the sums of all columns. */
  total: (
    lines: readonly PriceAnalysisLine[],
    report: PriceReport,
  ) => { label: string; keys?: readonly string[] } | undefined;
}

const companyName = ({ text }: PriceAnalysisLine) => text.company || '(No manufacturer)';

/** The levels of headings and totals, the outermost first. */
const LEVELS: readonly Level[] = [
  {
    key: line => line.party.key,
    heading: first => first.party.name,
    total: ([first]) => ({ label: `${first?.party.name} Total Value`, keys: ['amount', 'diff'] }),
  },
  {
    key: companyName,
    heading: companyName,
    total: ([first]) => ({ label: `${first && companyName(first)} Total Value`, keys: ['amount'] }),
  },
  {
    key: line => line.group,
    total: ([first], report) =>
      report === 'price' ? { label: `[${first?.group}] LTKG`, keys: ['ltkg', 'diff'] } : undefined,
  },
  {
    key: line => `${line.item} ${line.name}`,
    total: (lines, report) => {
      const isNet = report === 'price' && lines.some(line => line.isReturn);
      return { label: isNet ? 'Net Total :' : 'Product Total :' };
    },
  },
];

export interface PriceAnalysisPrintRows {
  rows: ReportRow<PriceAnalysisLine>[];
  /** The texts of the first column by the ids of their lines; a line that goes on with the one above has none. */
  labels: ReadonlyMap<string, string>;
}

export function priceAnalysisPrintRows(
  report: PriceReport,
  listed: readonly ReportRow<PriceAnalysisLine>[],
  table: ColumnTable<PriceAnalysisLine>,
  isFolded: (line: PriceAnalysisLine) => boolean = () => false,
): PriceAnalysisPrintRows {
  const rows: ReportRow<PriceAnalysisLine>[] = [];
  const labels = new Map<string, string>();
  const open: Section[] = [];
  const tell = (id: string, label: string, figures: Figures = {}) => {
    const heading = { label, value: '', note: '', level: open.length, count: 0, figures };
    rows.push({ kind: 'group', id: `${id}:${rows.length}`, ...heading });
  };
  /** Behind the heading of the party. */
  let partyStart = 0;
  const closeTo = (depth: number) => {
    while (open.length > depth) {
      const lines = open.pop()?.lines ?? [];
      if (!open.length && lines[0] && isFolded(lines[0])) rows.length = partyStart;
      const total = LEVELS[open.length]?.total(lines, report);
      if (total) tell('total', total.label, sumsOf(table, lines, total.keys));
    }
  };
  /** The product whose returns have begun. */
  let returned: Section | undefined;
  for (const line of listed) {
    if (isGroupRow(line)) continue;
    const same = LEVELS.findIndex((level, depth) => open[depth]?.key !== level.key(line));
    closeTo(same < 0 ? LEVELS.length : same);
    const isNewProduct = open.length < LEVELS.length;
    for (const { key, heading } of LEVELS.slice(open.length)) {
      if (heading) tell(HEADING, heading(line));
      if (!open.length) partyStart = rows.length;
      open.push({ key: key(line), lines: [] });
    }
    const product = open.at(-1);
    if (isNewProduct) labels.set(line.id, line.name);
    else if (line.isReturn && returned !== product) labels.set(line.id, 'Returns :');
    if (line.isReturn) returned = product;
    for (const section of open) section.lines.push(line);
    rows.push(line);
  }
  closeTo(0);
  return { rows, labels };
}

const HEADING = 'heading';

export function isHeading({ id }: ReportRow<PriceAnalysisLine>): boolean {
  return id.startsWith(HEADING);
}

function sumsOf(
  table: ColumnTable<PriceAnalysisLine>,
  lines: readonly PriceAnalysisLine[],
  keys: readonly string[] | undefined,
): Figures {
  const sums = sumColumns(table, lines);
  if (keys) return Object.fromEntries(keys.map(key => [key, sums[key] ?? 0]));
  const priced = lines.reduce((sum, line) => sum + (line.isPriced ? line.quantity : 0), 0);
  return { ...sums, price: averagePrice(sums.amount, priced) };
}
