import { type Figures, sumFigures } from '~/kit/figures/sum-figures';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import type { PriceAnalysisLine, PriceReport } from './lines';
import { priceAnalysisAveragePrice, priceAnalysisSumKeys } from './model';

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
  total: (lines: readonly PriceAnalysisLine[], report: PriceReport) => Total | undefined;
}

interface Total {
  label: string;
  figures: Figures;
}

const companyName = ({ text }: PriceAnalysisLine) => text.company || '(No manufacturer)';

/** The levels of headings and totals, the outermost first. */
const LEVELS: readonly Level[] = [
  {
    key: line => line.party.key,
    heading: first => first.party.name,
    total: lines => total(lines, first => `${first.party.name} Total Value`, ['amount', 'diff']),
  },
  {
    key: companyName,
    heading: companyName,
    total: lines => total(lines, first => `${companyName(first)} Total Value`, ['amount']),
  },
  {
    key: line => line.group,
    total: (lines, report) =>
      report === 'price' ? total(lines, first => `[${first.group}] LTKG`, ['ltkg', 'diff']) : undefined,
  },
  {
    key: line => `${line.item} ${line.name}`,
    total: (lines, report) => {
      const isNet = report === 'price' && lines.some(line => line.isReturn);
      const sums = total(lines, () => (isNet ? 'Net Total :' : 'Product Total :'), priceAnalysisSumKeys);
      const { amount, qty } = sums?.figures ?? {};
      return sums && { ...sums, figures: { ...sums.figures, price: priceAnalysisAveragePrice(amount, qty) } };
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
  isFolded: (line: PriceAnalysisLine) => boolean = () => false,
): PriceAnalysisPrintRows {
  const rows: ReportRow<PriceAnalysisLine>[] = [];
  const labels = new Map<string, string>();
  const open: Section[] = [];
  const tell = (id: string, { label, figures }: Total) => {
    const heading = { label, value: '', note: '', level: open.length, count: 0, figures };
    rows.push({ kind: 'group', id: `${id}:${rows.length}`, ...heading });
  };
  /** Behind the heading of the party. */
  let partyStart = 0;
  const closeTo = (depth: number) => {
    while (open.length > depth) {
      const lines = open.pop()?.lines ?? [];
      if (!open.length && lines[0] && isFolded(lines[0])) rows.length = partyStart;
      const sums = LEVELS[open.length]?.total(lines, report);
      if (sums) tell('total', sums);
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
      if (heading) tell(HEADING, { label: heading(line), figures: {} });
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

function total(
  lines: readonly PriceAnalysisLine[],
  label: (first: PriceAnalysisLine) => string,
  keys: readonly string[],
): Total | undefined {
  const [first] = lines;
  return first && { label: label(first), figures: sumFigures(lines, keys) };
}
