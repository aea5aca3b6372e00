/*
 * Builds what the paper of the group turnover report says: heading lines, the choices in force and
 * the totals. `groupTurnoverPaper` runs on the rows about to be printed. While the groups fit side
 * by side it sets neither columns nor rows; once they outnumber the limit, `underParties` adds
 * both and puts its own totals in place of the single one. There each party is followed by a line
 * for every group it took.
 */
import { countedOf } from '@zarvo/values/format';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { formatReportAmount } from '~/kit/figures/formats';
import type { Figures } from '~/kit/figures/sum-figures';
import { saleBillFilterNotes } from '~/kit/filters/sale-bill-filters';
import { printFigureColumn, printTextColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { isGroupRow, type ReportLine } from '~/kit/report/report-view';
import { groupQuantityFormat, groupTurnoverKinds } from './columns';
import { type GroupColumn, groupLabel } from './model';
import { type GroupTurnoverSearch, groupTurnoverWhoOptions } from './route';

/** The most groups that fit beside each other on paper: more of them stand under their parties. */
export const maxPrintedGroupColumns = 8;

interface TurnoverPaper {
  /**
   * All groups of the turnover, also those without a column on the screen. Their number decides
   * between the two layouts.
   */
  groups: readonly GroupColumn[];
  search: GroupTurnoverSearch;
  /**
   * What the rows are, in the plural, for the count in the label of the totals.
   */
  things: string;
  /** Finds the label of a chosen area. */
  areaName: (value: string) => string;
}

export function groupTurnoverPaper(
  printed: PrintedList<ReportLine>,
  { groups, search, things, areaName }: TurnoverPaper,
): ReportPaper {
  const { start_date, end_date, kind, view, unit, mfr, who, rep, area } = search;
  const { printTitle, party } = groupTurnoverKinds[kind];
  // Area wise paper says AREA for sales and purchases alike; otherwise the heading names the party
  // of the kind.
  const by = view === 'summary' ? 'AREA' : party.toUpperCase();
  const type = unit === 'kg' ? 'in Lts/Kgs' : 'in Unit/Pc';
  const total = { ...printed.total, label: `Totals · ${countedOf(printed.count, things)}` };
  return {
    title: printTitle,
    lines: [
      { label: dateRangeLine(start_date, end_date) },
      { label: `Report : ${by} wise   Type : ${type}` },
    ],
    choices: [
      mfr.length ? `Mnfg.Prod : ${mfr.join(', ')}` : '',
      who === 'both' ? '' : `${groupTurnoverWhoOptions.find(({ value }) => value === who)?.label} only`,
      ...saleBillFilterNotes(search),
      rep.length ? `Sales Man : ${rep.join(', ')}` : '',
      area.length ? `Area : ${area.map(areaName).join(', ')}` : '',
      search.groups.length ? `Groups : ${groups.map(({ name }) => name).join(', ')}` : '',
      printed.marked,
      printed.find,
    ],
    totals: [total],
    emptyText: 'Nothing recorded for these choices.',
    ...(groups.length > maxPrintedGroupColumns && underParties(printed, total, { groups, search })),
  };
}

/** A row of the paper: a party, or one of its groups. */
interface PrintedRow {
  /**
   * Group lines add the group's key to the party's id, so the same group under two parties keeps
   * two ids.
   */
  id: string;
  label: string;
  /** The turnover; only parties have it. */
  turnover?: string;
  /**
   * The quantity taken; only the lines of groups have it.
   */
  quantity?: number;
}

function underParties(
  { rows, total }: Pick<PrintedList<ReportLine>, 'rows' | 'total'>,
  totals: PrintedList<ReportLine>['total'],
  { groups, search }: Pick<TurnoverPaper, 'groups' | 'search'>,
): ReportPaper {
  // Added up from the rows given here while `lines` is built, so the totals below must be read
  // after that pass.
  const sums: Figures = {};
  const lines = rows.flatMap((line): PrintedRow[] => {
    // Area headings are dropped, which is why a party's label carries its area in the detail view.
    if (isGroupRow(line)) return [];
    const { id, name, text, figures } = line;
    const isParty = search.view === 'detail' && text.area;
    const taken = groups.flatMap(group => {
      const quantity = figures[group.key] ?? 0;
      // Rounded at each step so that binary fractions leave no trace: 0.1 and 0.2 add up to 0.3,
      // not 0.30000000000000004.
      sums[group.key] = roundSixDecimals((sums[group.key] ?? 0) + quantity);
      // A zero quantity gives an empty list, which `flatMap` drops, so the party gets no line for
      // that group. A negative one, from more returns than sales, still prints.
      return quantity ? { id: `${id} ${group.key}`, label: groupLabel(group), quantity } : [];
    });
    return [
      { id, label: isParty ? `${name}, ${text.area}` : name, turnover: formatReportAmount(figures.turnover) },
      ...taken,
    ];
  });
  const format = groupQuantityFormat(search.unit);
  const quantity = (row: PrintedRow) => (row.quantity ? format(row.quantity) : '');
  return {
    columns: [
      {
        ...printTextColumn('item', 'Product Group', (row: PrintedRow) => row.label),
        minEm: 12,
        maxEm: 26,
        fill: true,
      },
      printFigureColumn('quantity', search.unit === 'kg' ? 'Lts/Kgs' : 'Units', quantity),
      ...(search.hide.includes('turnover')
        ? []
        : [printFigureColumn('turnover', 'Turn-Over', (row: PrintedRow) => row.turnover ?? '')]),
    ],
    rows: lines,
    // Tested against undefined and not for emptiness, so a party is known by its turnover even
    // where the text is blank or the column is hidden.
    groupLabel: (row: PrintedRow) => (row.turnover === undefined ? undefined : row.label),
    totals: [
      { label: totals.label, values: { turnover: total.values.turnover ?? '' } },
      ...groups.map(group => ({
        label: groupLabel(group),
        values: { quantity: format(sums[group.key] ?? 0) },
      })),
    ],
  };
}
