import { isBlank, type ReportGridColumn } from './column';
import { isStretching } from './column-tracks';

/** Which column becomes what on a phone's card. */
export interface CardLayout<Row> {
  /** The card's title; absent only without columns outside the trailing ones. */
  name: ReportGridColumn<Row> | undefined;
  /** The other leading columns, under the title. */
  tags: ReportGridColumn<Row>[];
  /** Figures shown large at the right. */
  lead: ReportGridColumn<Row>[];
  /** All the rest, as labelled fields. */
  details: ReportGridColumn<Row>[];
}

/** Where a card's figures stand in the shorter lines of the list view. */
export interface CardFigures<Row> {
  /** At most two figures, at the end of the line. */
  right: ReportGridColumn<Row>[];
  /**
   * More than two figures of which each line has only one, such as debit and credit: that one stands at its end, with
   * its title.
   */
  alternating: ReportGridColumn<Row>[];
  /** Lead figures that found no place at the end of the line. */
  aside: ReportGridColumn<Row>[];
  /** Texts of the second line. */
  summary: ReportGridColumn<Row>[];
  /** What an opened line shows. */
  more: ReportGridColumn<Row>[];
}

const MOST_FIGURES = 2;

export function phoneCardLayout<Row>(
  columns: readonly ReportGridColumn<Row>[],
  leading: number,
  trailing: number,
): CardLayout<Row> {
  const pinnedFrom = columns.length - Math.min(trailing, columns.length);
  const blockFrom = columns.slice(0, pinnedFrom).findLastIndex(column => !column.phonePinned) + 1;
  const before = columns.slice(0, blockFrom);
  const block = columns.slice(blockFrom);

  const atHead = (column: ReportGridColumn<Row>, index: number) =>
    index < Math.max(1, leading) || (isStretching(column.width) && !column.numeric && !column.phoneLate);
  const head = before.filter(atHead);
  const rest = before.filter((column, index) => !atHead(column, index));
  const name = head.find(column => isStretching(column.width) && !column.numeric) ?? head[0];

  const figures = rest.filter(column => column.numeric && !column.phoneLate);
  // Columns that are pinned, such as the total of twelve months, are what the card is about, though the table has them
  // before the others.
  const pinned = [...rest.filter(column => column.phonePinned), ...block];
  const lead = !pinned.length && figures.length <= MOST_FIGURES ? figures : pinned;
  const details = rest.filter(column => !lead.includes(column));
  return {
    name,
    tags: head.filter(column => column !== name),
    lead,
    details: [
      ...details.filter(column => column.numeric),
      ...details.filter(column => !column.numeric && !column.phoneLate),
      ...details.filter(column => !column.numeric && column.phoneLate),
    ],
  };
}

export function pickCardFigures<Row>(
  { tags, lead, details }: CardLayout<Row>,
  chosen: ReadonlySet<string>,
): CardFigures<Row> {
  const picked = [...lead, ...details].filter(column => chosen.has(column.key));
  const alternating = picked.length > MOST_FIGURES ? picked : [];
  const right = alternating.length ? [] : (picked.length ? picked : lead).slice(0, MOST_FIGURES);
  const isElsewhere = (column: ReportGridColumn<Row>) =>
    !right.includes(column) && !alternating.includes(column);
  return {
    right,
    alternating,
    aside: lead.filter(isElsewhere),
    summary: [...tags, ...details.filter(column => !column.numeric)],
    more: details.filter(isElsewhere),
  };
}

/**
 * The layout of a card with its large figures among the other fields, for a phone without room for them beside a name.
 */
export function leadAmongDetails<Row>(layout: CardLayout<Row>): CardLayout<Row> {
  return { ...layout, lead: [], details: [...layout.lead, ...layout.details] };
}

/** The figures of a line with none beside the name: all stand in the line below it. */
export function figuresBelowName<Row>(figures: CardFigures<Row>): CardFigures<Row> {
  const { right, alternating, aside } = figures;
  return { ...figures, right: [], alternating: [], aside: [...right, ...alternating, ...aside] };
}

/** The columns in the order of a phone's entry grids, which show all of them. */
export function movePhoneLateColumnsLast<Column extends { phoneLate?: boolean | undefined }>(
  columns: readonly Column[],
): Column[] {
  return [...columns.filter(column => !column.phoneLate), ...columns.filter(column => column.phoneLate)];
}

type GroupTest<Row> = ((row: Row) => boolean) | undefined;

/** The figures that some lines have and others don't, such as debit and credit; none unless there are two. */
export function sparseNumericColumns<Row>(
  columns: readonly ReportGridColumn<Row>[],
  rows: readonly Row[],
  isGroup: GroupTest<Row>,
): ReadonlySet<string> {
  const lines = isGroup ? rows.filter(row => !isGroup(row)) : rows;
  const sparse = columns.filter(
    ({ numeric, cell }) =>
      numeric && lines.some(row => isBlank(cell(row))) && lines.some(row => !isBlank(cell(row))),
  );
  return new Set(sparse.length > 1 ? sparse.map(column => column.key) : []);
}

/** The sparse figures when a line has one of them, else none. Sums that stand among the lines may have several. */
export function chosenSparseColumns<Row>(
  columns: readonly ReportGridColumn<Row>[],
  sparse: ReadonlySet<string>,
  rows: readonly Row[],
  isGroup: GroupTest<Row>,
): ReadonlySet<string> {
  const figures = columns.filter(column => sparse.has(column.key));
  const counts = rows
    .filter(row => !isGroup?.(row))
    .map(row => figures.filter(column => !isBlank(column.cell(row))).length);
  const alone = counts.filter(count => count === 1).length;
  const several = counts.filter(count => count > 1).length;
  return several < alone ? sparse : new Set();
}
