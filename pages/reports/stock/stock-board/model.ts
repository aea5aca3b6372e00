/*
 * Turns the answer's rows into the view that the screen shows. Rows pass the choices of category,
 * manufacturer and technical name, become report lines, and are then held against the zero and
 * text choices. The choice about negatives comes last, so that the lines below zero can be counted
 * before it drops them.
 */
import type { StockBoardRow } from '@zarvo/native-contract/books/reports/stock/stock-board';
import { filledBy } from '~/kit/report/filled';
import type { ColumnTable } from '~/kit/report/list-columns';
import { type ReportLine, type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import { buildVariantView, type VariantGrouping } from '~/kit/report/variant-view';
import { type StockBoardOrder, type StockBoardSearch, stockBoardSortKeys } from './route';

export interface StockBoardView extends ReportModelResult {
  /** How many items below zero the other choices let through, also when they are left out of the list. */
  negatives: number;
}

type BoardChoices = Pick<
  StockBoardSearch,
  'order' | 'categories' | 'mfr' | 'tech' | 'summary' | 'zero' | 'negative' | 'q' | 'sort'
>;

/** The groups of each order, which they keep whatever the lines are sorted by. */
const GROUPINGS: Readonly<Record<StockBoardOrder, VariantGrouping | undefined>> = {
  alphabetical: undefined,
  company: groupingBy('manufacturer', '(No manufacturer)'),
  technical: groupingBy('technical', '* (Undefined Group)'),
};

/**
 * A line without a name falls under the key '', and only its label is replaced: an empty
 * company_name is headed (No manufacturer).
 */
function groupingBy(key: string, unnamed: string): VariantGrouping {
  return { of: line => line.text[key] ?? '', label: value => value || unnamed, sort: [] };
}

export function buildStockBoard(
  rows: readonly StockBoardRow[],
  search: BoardChoices,
  table: ColumnTable<ReportLine>,
): StockBoardView {
  const { order, summary, zero, negative, q, sort } = search;
  // Filtering and mapping keep the order of the answer, which matters when the view gets no sort.
  // Without zero, only a quantity of exactly 0 is dropped; -2 stays.
  const found = rows
    .filter(row => isChosen(row, search))
    .map(boardLine)
    .filter(line => zero || line.figures.opening !== 0)
    .filter(reportLineMatcher(q));
  const isBelowZero = (line: ReportLine) => line.figures.belowZero === 1;
  // For hide the comparison is with false and keeps what isn't below zero; for only it is with
  // true and keeps the rest.
  const lines = found.filter(line => negative === 'show' || isBelowZero(line) === (negative === 'only'));
  const view = buildVariantView(lines, {
    // Sorted by item, the rows stay as the answer has them: in the order that was asked for.
    sort: sort === 'item' ? '' : sort,
    sortKeys: stockBoardSortKeys,
    table,
    group: GROUPINGS[order],
    summary,
  });
  const filledText = (key: string) => filledBy(found, lines, ({ text }) => Boolean(text[key]));
  return {
    ...view,
    negatives: found.filter(isBelowZero).length,
    filled: {
      manufacturer: filledText('manufacturer'),
      technical: filledText('technical'),
      mrp: filledBy(found, lines, ({ figures }) => Boolean(figures.mrp)),
    },
  };
}

function isChosen(row: StockBoardRow, { categories, mfr, tech }: BoardChoices): boolean {
  // An empty list lets every row through. Names are trimmed as in boardLine, so a choice has to
  // equal the trimmed name.
  return (
    (!categories.length || categories.includes(row.category_id)) &&
    (!mfr.length || mfr.includes(row.company_name.trim())) &&
    (!tech.length || tech.includes(row.technical_name.trim()))
  );
}

function boardLine(row: StockBoardRow): ReportLine {
  // The opening figure is board_quantity, not the row's opening_stock. As a number, belowZero can
  // be summed: -2 gives 1, and 0 gives 0.
  return {
    kind: 'line',
    id: row.item_id,
    item: row.item_id,
    name: row.item_name,
    text: {
      manufacturer: row.company_name.trim(),
      technical: row.technical_name.trim(),
      packing: row.packing_label.trim(),
    },
    figures: {
      opening: row.board_quantity,
      bulk: row.bulk_quantity,
      mrp: row.mrp,
      belowZero: Number(row.board_quantity < 0),
    },
  };
}
