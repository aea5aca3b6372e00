/*
 * Describes how the stock statement looks, on screen and on paper. `stockStatementTable` picks
 * columns and titles from the grouping, and the view is built with that table.
 * `stockStatementPaper` takes the list as it is to be printed, with its total and marks, and adds
 * a heading, the choices in words and the notes below. Both depend only on what they are given.
 */
import { type ColumnTable, labelWithCount, serialColumn, textColumn } from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine, notesBelow } from '~/kit/report/print/print-model';
import type { ReportLine } from '~/kit/report/report-view';
import { categoryLicenceLine } from '../licence-lines';
import { missingSizeNote } from '../missing-size';
import { belowZeroSum, manufacturerColumn, stockGroupCell, stockStatementColumns } from '../stock-columns';
import { stockUnitNotes } from '../stock-figures';
import type { StockStatementSearch, stockStatementHideable } from '../stock-statement-search';

/**
 * The item column is added by hand because it can't be hidden: without it a line would have no
 * name.
 */
type ColumnKey = (typeof stockStatementHideable)[number] | 'item';

const GROUP_TITLES = {
  '': 'Item',
  manufacturer: 'Manufacturer',
  technical: 'Technical name',
  family: 'Item group',
};

/**
 * Titles that paper words in another way; one that is missing here is printed as on screen.
 */
const PAPER_TITLES: Readonly<Record<string, string>> = { Item: 'Item Name', 'Item group': 'Item Group' };

export function stockStatementTable({
  group,
  summary,
  unit,
  returns,
}: Pick<StockStatementSearch, 'group' | 'summary' | 'unit' | 'returns'>): ColumnTable<ReportLine, ColumnKey> {
  // In a summary each row stands for a group, so the column is named after the grouping. With
  // groups and their items both listed, it stays "Item".
  const title = summary ? GROUP_TITLES[group] : 'Item';
  // A summary loses its serial numbers unless it is by families, which are numbered like items.
  return {
    serial: serialColumn({ shown: !summary || group === 'family' }),
    page: textColumn('Page', '3.25rem', {
      shown: !summary && group !== 'family',
      phone: 'late',
      paper: { title: 'P.No', kind: 'code' },
    }),
    item: {
      title,
      width: 'minmax(14rem, 1fr)',
      fill: true,
      // Group rows get their own cell on screen, and on paper their label with the count of items.
      text: line => line.name,
      groupCell: stockGroupCell,
      sums: belowZeroSum,
      paper: { title: PAPER_TITLES[title] ?? title, minEm: 12, maxEm: 26, groupText: labelWithCount },
    },
    manufacturer: manufacturerColumn(group !== 'manufacturer' && !summary),
    ...stockStatementColumns({ unit, returns }),
  };
}

/** The words on paper for the units of a statement by families. */
const FAMILY_UNIT_NOTES = {
  ...stockUnitNotes,
  bulk: '(All Quantities in Lts/Kgs)',
  tonnes: '(All Quantities in Tons)',
};

interface StatementPaper {
  search: StockStatementSearch;
  /** The name of the chosen category. */
  category: string;
  /**
   * Passed on for the licence line that belongs to the category.
   */
  company: ReadonlyMap<string, string>;
  /** The names of items without a size. */
  missingSize: readonly string[];
}

/**
 * Expects `missingSize` from the view rather than from the printed lines, so that the note also
 * names items whose family was dropped. For Sack it reads "Sack has no litres/kg size and shows
 * zero" and follows the total.
 */
export function stockStatementPaper(
  { total, marked, find, order }: Pick<PrintedList<ReportLine>, 'total' | 'marked' | 'find' | 'order'>,
  { search, category, company, missingSize }: StatementPaper,
): ReportPaper {
  const { start_date, end_date, unit, gst, mfr, tech, group, summary, negative, zero } = search;
  const period = dateRangeLine(start_date, end_date);
  // Markup instead of plain text, so that the category's name can be bold.
  const about = (
    <>
      Category : <strong>{category}</strong>
    </>
  );
  const isFamilies = group === 'family';
  // The two wordings differ for bulk and tonnes; other units read the same in both.
  const unitNote = (isFamilies ? FAMILY_UNIT_NOTES : stockUnitNotes)[unit];
  // The unit and the marks share one line, and the dot between them appears only when both have
  // text.
  return {
    title: isFamilies ? 'GROUP WISE STOCK STATEMENT' : 'SALES & STOCK STATEMENT',
    lines: [
      { label: about, value: categoryLicenceLine(category, company) },
      { label: period, value: [unitNote, marked].filter(Boolean).join(' · ') },
    ],
    choices: [
      gst && `GST : ${gst}`,
      mfr.length > 0 && `${isFamilies ? 'Company' : 'Manufacturer'} : ${mfr.join(', ')}`,
      tech.length > 0 && `Technical : ${tech.join(', ')}`,
      negative === 'only' && 'Items below zero only',
      negative === 'hide' && 'Items below zero left out',
      zero && `${isFamilies ? 'Groups' : 'Items'} without stock or movement included`,
      find,
      group && !isFamilies && `Grouped by ${GROUP_TITLES[group].toLowerCase()}${summary ? ' (summary)' : ''}`,
      order,
    ].filter(choice => typeof choice === 'string'),
    totals: [total, ...notesBelow([missingSizeNote(missingSize)])],
  };
}
