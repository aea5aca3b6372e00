import { counted, countedOf } from '@zarvo/values/format';
import type { ReportSearchCommon } from '~/runtime/search/report-choices';
import { parseSortSpec } from '~/runtime/search/sort-keys';
import { areOnlySimilar } from '../choose/fuzzy-search';
import type { Figures } from '../figures/sum-figures';
import { visibleRows } from '../grid/folding';
import { sumColumns } from './column-sums';
import type { FilledColumns } from './filled';
import { type ColumnTable, labelWithCount, paperColumns, paperTitles, totalsRow } from './list-columns';
import { nodeText } from './print/node-text';
import { orderChoice, type PrintTotal, type ReportPrintModel } from './print/print-model';
import {
  groupLevel,
  isGroupRow,
  type ListLine,
  markedView,
  type ReportModelResult,
  type ReportRow,
  rowDepth,
} from './report-view';

/** What is to be printed of a list: the marked lines, or all. */
export interface PrintedList<Line extends ListLine> {
  /** The rows with those in folded groups, for papers that are made of the lines. */
  rows: readonly ReportRow<Line>[];
  /** The rows without those in folded groups: paper prints the list as it stands on the screen. */
  shown: readonly ReportRow<Line>[];
  /** The lines alone, also where a summary shows none of them. */
  lines: readonly Line[];
  /** The columns that are there only where some line fills them, for a paper with columns of its own. */
  filled: FilledColumns | undefined;
  /** The sums of the printed lines. */
  totals: Readonly<Figures>;
  count: number;
  total: PrintTotal;
  /** Says which lines were marked, such as "Marked accounts only"; empty when all are printed. */
  marked: string;
  /**
   * What was sought and how the list is sorted: "Find : urea", with a word where nothing holds it, and "Order : Debit
   * (largest / Z first)"; empty without.
   */
  find: string;
  order: string;
}

/**
 * What a report says of its paper, as far as it doesn't follow from the list. A paper with `rows` of its own has
 * `columns` of its own.
 */
export interface ReportPaper extends Partial<ReportPrintModel> {
  /** The paper is whole by itself, whatever of the list was marked, such as the letter to one of many parties. */
  isWhole?: boolean;
}

/** Lines that add nothing to the values, since nobody knows theirs: screen and paper tell how many there are. */
export interface UnvaluedLines<Line extends ListLine> {
  /** How many the view has. */
  count: number;
  /** How many of them one of its lines stands for. */
  countOf: (line: Line) => number;
  /** What one is called, such as "received line". */
  line: string;
  /** Such as "recorded price". */
  lacks: string;
  /** What they are left out of, such as "the amounts". */
  sums: string;
}

/** Such as "2 lines without a recorded price are left out of the value"; empty for none. */
export function unvaluedText(
  { line, lacks, sums }: Pick<UnvaluedLines<never>, 'line' | 'lacks' | 'sums'>,
  count: number,
): string {
  return count
    ? `${counted(count, line)} without a ${lacks} ${count === 1 ? 'is' : 'are'} left out of ${sums}`
    : '';
}

export interface PrintableList<Line extends ListLine> {
  title: string;
  /** What the lines are: "accounts". */
  things: string;
  table: ColumnTable<Line>;
  view: ReportModelResult<Line>;
  search: Pick<ReportSearchCommon, 'q' | 'sort' | 'hide' | 'sel'> & {
    show?: readonly string[];
    fold?: readonly string[];
  };
  sortKeys: readonly string[];
  /** The sort that the report opens with: paper doesn't mention it. */
  firstSort?: string;
  /** Group rows are headings; otherwise they stand as lines. */
  hasHeadings: boolean;
  /** The list's groups fold: marked lines are printed also out of folded ones. */
  foldable?: boolean;
  unvalued?: UnvaluedLines<Line> | undefined;
  emptyText: string;
}

/** The papers of a report; a promise of them where they first have to be asked for. */
export type ReportPapers<Line extends ListLine> = (
  printed: PrintedList<Line>,
) => readonly ReportPaper[] | Promise<readonly ReportPaper[]>;

export function printedReports<Line extends ListLine>(
  list: PrintableList<Line>,
  papers: (printed: PrintedList<Line>) => readonly ReportPaper[],
): ReportPrintModel[];
export function printedReports<Line extends ListLine>(
  list: PrintableList<Line>,
  papers: ReportPapers<Line>,
): ReportPrintModel[] | Promise<ReportPrintModel[]>;
export function printedReports<Line extends ListLine>(
  list: PrintableList<Line>,
  papers: ReportPapers<Line>,
): ReportPrintModel[] | Promise<ReportPrintModel[]> {
  const { title, things, table, view, search, hasHeadings } = list;
  const kept = markedView(view, new Set(search.sel), lines => sumColumns(table, lines));
  const folded = new Set(list.foldable && !kept.marked ? search.fold : []);
  const shown = folded.size
    ? visibleRows(kept.rows, isGroupRow, ({ id }) => folded.has(id), groupLevel)
    : kept.rows;
  const isSimilar = areOnlySimilar(view.found ?? view.lines, search.q);
  const count = kept.marked ? kept.count : view.lines.length;
  const totalLabel = `Total · ${countedOf(count, things)}`;
  const printed: PrintedList<Line> = {
    rows: kept.rows,
    shown,
    lines: kept.lines,
    filled: view.filled,
    totals: kept.totals,
    count,
    total: totalsRow(table, { totals: kept.totals, totalLabel }),
    marked: kept.marked ? `Marked ${things} only` : '',
    find: search.q && `Find : ${search.q}${isSimilar ? ' (not found: these are similar)' : ''}`,
    order:
      search.sort === (list.firstSort ?? '')
        ? ''
        : orderChoice(parseSortSpec(search.sort, list.sortKeys), paperTitles(table)),
  };
  const usual: ReportPrintModel<ReportRow<Line>> = {
    title: title.toUpperCase(),
    footer: title,
    columns: paperColumns(table, { ...search, filled: view.filled }, shown),
    rows: shown,
    groupLabel: row => (hasHeadings && isGroupRow(row) ? labelWithCount(row) : undefined),
    depth: rowDepth,
    totals: [printed.total],
    emptyText: list.emptyText,
  };
  const leftOut = [printed.marked, printed.find, unvaluedAmong(list.unvalued, kept)];
  const finish = (made: readonly ReportPaper[]) =>
    made.map(({ isWhole, ...paper }) => {
      const model = { ...usual, ...paper };
      return isWhole ? model : withChoices(model, leftOut);
    });
  const made = papers(printed);
  return made instanceof Promise ? made.then(finish) : finish(made);
}

function unvaluedAmong<Line extends ListLine>(
  unvalued: UnvaluedLines<Line> | undefined,
  { marked, lines }: { marked: boolean; lines: readonly Line[] },
): string {
  if (!unvalued) return '';
  const count = marked ? lines.reduce((sum, line) => sum + unvalued.countOf(line), 0) : unvalued.count;
  return unvaluedText(unvalued, count);
}

/**
 * Tells on the paper what was left out, also where a report's own words don't: nobody may take a part for the whole.
 */
function withChoices(paper: ReportPrintModel, leftOut: readonly string[]): ReportPrintModel {
  const { lines = [], choices = [] } = paper;
  const isTold = (text: string) =>
    choices.some(choice => choice.includes(text)) ||
    lines.some(line => nodeText([line.label, line.value]).includes(text));
  return { ...paper, choices: [...choices, ...leftOut.filter(text => text && !isTold(text))] };
}
