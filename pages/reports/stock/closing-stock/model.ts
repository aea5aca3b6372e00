/*
 * Turns the rows of two endpoints into one shape of report line, so that the statement and the
 * valuation share the filtering, the view and the notes below it. A row passes first through one
 * of the two line makers, and its figures keep fixed keys from there on. The lines then go through
 * the choices, the test for stock or value, and buildVariantView. A figure that one source doesn't
 * give is left undefined, and the later steps count it as nothing.
 */
import type { ClosingStockRow } from '@zarvo/native-contract/books/reports/stock/closing-stock';
import type { ValuedItem } from '@zarvo/native-contract/books/reports/stock/closing-stock-valuation';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import { filledBy } from '~/kit/report/filled';
import type { ColumnTable } from '~/kit/report/list-columns';
import {
  isGroupRow,
  type ReportLine,
  type ReportModelResult,
  type ReportRow,
} from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { unitsNote, unvaluedNotes } from '../unvalued-notes';
import { type ClosingStockChoices, closingStockSortKeys } from './search';

/**
 * The id of the line is the item's id, so a list may hold an item once only. belowZero is a number
 * and not a flag: a closing stock of -3 gives 1, and 0 gives 0.
 */
export function closingStockLineFromRow(row: ClosingStockRow): ReportLine {
  return {
    kind: 'line',
    id: row.item_id,
    item: row.item_id,
    name: row.item_name,
    text: {
      manufacturer: row.company_name.trim(),
      category: row.category_name,
      layers: row.cost_layers,
    },
    figures: {
      gst: row.gst_rate,
      quantity: row.closing_stock,
      rate: row.rate,
      value: row.value,
      unknown: row.unknown_quantity,
      unbilled: row.unbilled,
      sold_unbilled: row.sold_unbilled,
      gone_unbilled: row.gone_unbilled,
      belowZero: Number(row.closing_stock < 0),
    },
  };
}

/** The line of an item out of a valuation, which names neither manufacturers nor rates and values every unit. */
export function closingStockLineFromValuation(row: ValuedItem): ReportLine {
  // One bracket at either end of the layers is taken off, so "[5 @ 20]" becomes "5 @ 20". Here
  // unpriced takes the place of unknown.
  return {
    kind: 'line',
    id: row.item_id,
    item: row.item_id,
    name: row.item_name,
    text: { category: row.category, layers: row.cost_layers.replace(/^\[|\]$/g, '') },
    figures: {
      quantity: row.quantity_on_hand,
      rate: row.cost_rate,
      value: row.valuation,
      unpriced: row.unpriced,
      unbilled: row.unbilled,
      sold_unbilled: row.sold_unbilled,
      gone_unbilled: row.gone_unbilled,
      belowZero: Number(row.quantity_on_hand < 0),
    },
  };
}

/**
 * The empty texts stand in for names that a line lacks, as those of a valuation lack the
 * manufacturer.
 */
const matcher = rowMatcher(({ name, text }: ReportLine) => [
  name,
  text.manufacturer ?? '',
  text.category ?? '',
]);

export function buildClosingStockView(
  lines: readonly ReportLine[],
  search: Pick<ClosingStockChoices, 'categories' | 'mfr' | 'zero' | 'q' | 'sort'>,
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  const { zero, sort } = search;
  // Whether the item has any stock or value: goods that went without a bill still have theirs.
  const counts = ({ figures: { quantity = 0, value = 0 } }: ReportLine) => quantity > 0 || value > 0;
  // Without zero, a line needs a quantity or a value above 0: one with quantity 0 and value 50
  // stays, one with -2 and 0 goes.
  const found = chosenLines(lines, search).filter(line => zero || counts(line));
  // What is filled is judged on the lines found, so it changes with the choices. A GST rate of 0
  // counts as filled, being compared with undefined, while 0 unknown units count as blank.
  const filled = (fills: (line: ReportLine) => boolean) => filledBy(found, found, fills);
  return {
    ...buildVariantView(found, { sort, sortKeys: closingStockSortKeys, table }),
    filled: {
      manufacturer: filled(({ text }) => Boolean(text.manufacturer)),
      gst: filled(({ figures }) => figures.gst !== undefined),
      unknown: filled(({ figures }) => Boolean(figures.unknown)),
      layers: filled(({ text }) => Boolean(text.layers)),
    },
  };
}

/**
 * The lines that the choices leave, with items that have no stock left: what was sold before its bill came may be all
 * that there was.
 */
export function chosenLines(
  lines: readonly ReportLine[],
  { categories, mfr, q }: Pick<ClosingStockChoices, 'categories' | 'mfr' | 'q'>,
): ReportLine[] {
  // An empty list of choices lets everything through. A line without a manufacturer is compared as
  // an empty text, so it drops out once a manufacturer is chosen by name.
  const chosen = lines.filter(
    ({ text }) =>
      (!categories.length || categories.includes(text.category ?? '')) &&
      (!mfr.length || mfr.includes(text.manufacturer ?? '')),
  );
  return chosen.filter(matcher(q));
}

/** Sentences on why the value isn't that of all the units, or is that of more. */
export function closingStockNotes(rows: readonly ReportRow[]): string[] {
  // Group rows count as 0, since they repeat the figures of the lines under them. Rounding after
  // every addition keeps binary fractions from piling up: 0.1 and 0.2 give 0.3.
  const sum = (figure: string) =>
    rows.reduce(
      (total, row) => roundSixDecimals(total + (isGroupRow(row) ? 0 : (row.figures[figure] ?? 0))),
      0,
    );
  const unknown = unitsNote(
    sum('unknown'),
    'has no recorded cost and adds nothing',
    'have no recorded cost and add nothing',
  );
  return [
    ...(unknown ? [unknown] : []),
    ...unvaluedNotes({
      unpriced: sum('unpriced'),
      unbilled: sum('unbilled'),
      sold_unbilled: sum('sold_unbilled'),
      gone_unbilled: sum('gone_unbilled'),
    }),
  ];
}
