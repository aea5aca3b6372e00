import { formatDate } from '@zarvo/values/format';
import { formatReportQuantity } from '~/kit/figures/formats';
import { lastKnown } from '~/kit/report/last-known';
import {
  type ColumnChoices,
  type ColumnTable,
  type FigureColumn,
  paperColumns,
  type TextColumn,
} from '~/kit/report/list-columns';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine, notesBelow, type PrintTotal } from '~/kit/report/print/print-model';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { boldEnding } from '../bold-ending';
import { damageTotals } from '../damage-note';
import styles from './columns.module.css';
import type { StockRegisterConfig } from './configurations';
import { type RegisterItem, type RegisterLine, registerMovements } from './model';
import type { RegisterTextKey, StockRegisterSearch } from './route';

type RegisterTable = ColumnTable<RegisterLine>;

/** A line works out all its figures each time. */
const figuresOf = lastKnown((line: RegisterLine) => line.figures);

/** The columns of the screen, and with `paper` those of the printed register. */
export function registerColumns(config: StockRegisterConfig, paper?: ColumnChoices): RegisterTable {
  const figures = Object.entries(config.figures).map(([key, titles]) => [key, figure(key, titles, config)]);
  const texts = Object.entries(config.texts).map(([key, titles]) => [
    key,
    {
      ...text(key as RegisterTextKey, titles),
      fill: paper !== undefined && key === 'party',
    },
  ]);
  // On paper some column has to take the room that is left, and to hold the word "Total".
  const needsFiller = paper && (!paper.filled?.party?.found || paper.hide.includes('party'));
  const filler = needsFiller ? [['particulars', { title: '', width: '', fill: true, text: () => '' }]] : [];
  const entries = [
    ...(config.serial ? [['serial', SERIAL]] : []),
    ['date', paper ? paperDate(config) : DATE],
    ...(paper && config.textsFirst ? [...filler, ...texts, ...figures] : [...figures, ...filler, ...texts]),
  ];
  return Object.fromEntries(entries);
}

const SERIAL: FigureColumn<RegisterLine> = {
  title: 'S.No',
  width: '3rem',
  figure: line => (line.kind === 'day' ? line.serial : 0),
  format: String,
  isBlank: line => line.kind !== 'day',
  summed: false,
  muted: true,
};

const DATE: TextColumn<RegisterLine> = {
  title: 'Date',
  width: 'minmax(16rem, 1fr)',
  fill: true,
  text: line => {
    if (line.kind === 'item') return line.name;
    return line.kind === 'day' ? formatDate(line.date) || 'Opening' : '';
  },
  cell: line => (line.kind === 'item' ? itemCell(line) : DATE.text(line, 'date')),
  cellClass: line => (line.kind === 'day' ? styles.day : undefined),
  groupCell: ({ label }) => `[ ${label} ]`,
};

function itemCell({ name, page, technical, registration }: RegisterItem) {
  const more = [page && `page ${page}`, technical, registration && `Reg. ${registration}`].filter(Boolean);
  return (
    <>
      {name}
      <span className={styles.particulars}>{more.map(particular => ` · ${particular}`)}</span>
    </>
  );
}

function paperDate({ textsFirst }: StockRegisterConfig): TextColumn<RegisterLine> {
  return {
    title: textsFirst ? 'Date of Receipt / Sale Inv. Date' : 'Date',
    width: '',
    text: line => (line.kind === 'day' ? formatDate(line.date) : ''),
    paper: { kind: 'code' },
  };
}

function figure(
  key: string,
  [title, paper]: readonly [string, string],
  config: StockRegisterConfig,
): FigureColumn<RegisterLine> {
  const isMovement = registerMovements.some(movement => movement === key);
  return {
    title,
    width: '5.75rem',
    figure: line => figuresOf(line)[key as keyof typeof line.figures],
    format: formatReportQuantity,
    isBlank: line => {
      const isZero = line.figures[key as keyof typeof line.figures] === 0;
      if (line.kind === 'itemTotal') return isZero || !isMovement;
      return line.kind === 'day' && config.blankZero === true && isZero;
    },
    summed: key === 'total' ? false : 'totals',
    bold: key === 'closing',
    redBelowZero: key === 'closing',
    phone: key === 'closing' ? 'main' : undefined,
    paper: { title: paper, comfortEm: 4.5 },
  };
}

interface TextForm {
  width: string;
  /** The largest width on paper. */
  maxEm: number;
  kind?: 'code';
}

const CODE: TextForm = { width: '6.5rem', maxEm: 12, kind: 'code' };
const SHORT: TextForm = { width: '6.5rem', maxEm: 12 };
const LONG: TextForm = { width: 'minmax(13rem, 0.4fr)', maxEm: 22 };

const TEXT_FORMS: Readonly<Record<RegisterTextKey, TextForm>> = {
  manufacturer: SHORT,
  party: LONG,
  // The width in which a bill's number and its date stand without being torn.
  reference: { width: '10rem', maxEm: 16 },
  batch: CODE,
  manufactured: CODE,
  expiry: CODE,
  saleReference: LONG,
  remarks: SHORT,
};

function text(key: RegisterTextKey, [title, paper]: readonly [string, string]): TextColumn<RegisterLine> {
  const { width, maxEm, kind = 'text' } = TEXT_FORMS[key];
  return {
    title,
    width,
    muted: true,
    phone: 'late',
    text: line => (line.kind === 'day' ? line.text(key) : ''),
    paper: { title: paper, kind, minEm: 5, maxEm },
  };
}

interface RegisterPaper {
  config: StockRegisterConfig;
  search: StockRegisterSearch;
  /** The name of the chosen category; empty for all. */
  category: string;
  company: ReadonlyMap<string, string>;
  /** What the register leaves out, in sentences. */
  notes: readonly string[];
}

export function registerPaper(
  {
    rows,
    shown,
    filled,
    total,
    marked,
  }: Pick<PrintedList<RegisterLine>, 'rows' | 'shown' | 'filled' | 'total' | 'marked'>,
  { config, search, category, company, notes }: RegisterPaper,
): ReportPaper {
  const printed = config.itemTotals ? withItemTotals(shown) : shown;
  const items = rows.filter(row => row.kind === 'item');
  const positions = new Map(items.map((item, place) => [item.id, place + 1]));
  const headingOf = (item: RegisterItem) =>
    config.itemHeading?.(item, positions.get(item.id) ?? 0, search) ?? item.name;
  const groupLabel = (row: ReportRow<RegisterLine>) => {
    if (isGroupRow(row)) return `[ ${row.label} ]`;
    if (row.kind === 'item') return headingOf(row);
    return row.kind === 'itemTotal' ? 'Total' : undefined;
  };
  const choices = { ...search, filled };
  const table = registerColumns(config, choices);
  const isItem = (row: unknown) => (row as ReportRow<RegisterLine>).kind === 'item';
  return {
    title: config.printTitle(category),
    subtitles: config.subtitles(category),
    lines: [
      ...config.printLines(category, company),
      {
        label: boldEnding('Category : ', category || '* All'),
        value: marked,
      },
      { label: dateRangeLine(search.start_date, search.end_date) },
    ],
    boxed: config.textsFirst,
    columns: paperColumns(table, choices, printed),
    rows: printed,
    groupLabel: row => groupLabel(row as ReportRow<RegisterLine>),
    groupWide: row => (row as ReportRow<RegisterLine>).kind !== 'itemTotal',
    breakBefore: (row, place) => search.pageEach && place > 0 && isItem(row),
    beginsPart: isItem,
    // Where outward stock is one column, it has the damage, too.
    totals: [
      movementsAlone(total),
      ...('outward' in config.figures ? [] : damageTotals(items)),
      ...notesBelow(notes),
    ],
  };
}

/** The rows as paper has them, where each item's own total stands after its last line. */
function withItemTotals(rows: readonly ReportRow<RegisterLine>[]): ReportRow<RegisterLine>[] {
  const list: ReportRow<RegisterLine>[] = [];
  let item: RegisterItem | undefined;
  const close = () => {
    if (item)
      list.push({ kind: 'itemTotal', id: `total:${item.id}`, partOf: item.id, figures: item.figures });
    item = undefined;
  };
  for (const row of rows) {
    if (row.kind !== 'day') close();
    list.push(row);
    if (row.kind === 'item') item = row;
  }
  close();
  return list;
}

function movementsAlone({ label, values }: PrintTotal): PrintTotal {
  return { label, values: Object.fromEntries(registerMovements.map(key => [key, values[key] ?? ''])) };
}
