import { countedOf } from '@zarvo/values/format';
import { guardCopies } from '@zarvo/values/with-changes';
import { type ReactNode, type RefObject, useMemo, useRef } from 'react';
import { PageTitle } from '~/runtime/page-title';
import type { ReportSearchCommon } from '~/runtime/search/report-choices';
import { formatSortSpec, parseSortSpec, toggleSortKey } from '~/runtime/search/sort-keys';
import { isNamed } from '../choose/best-match';
import { areOnlySimilar } from '../choose/fuzzy-search';
import { toolbarButtonClass } from '../document/toolbar-button';
import { formatCount } from '../figures/formats';
import { ColumnsChooser } from '../grid/columns-chooser';
import type { ListLoading } from '../grid/list-registration';
import { ReportGrid } from '../grid/report-grid';
import { formKeyDownWithLast } from '../keyboard/enter-navigation';
import { PrintHint } from '../keyboard/key-hint';
import { type ScreenKeyBindings, useScreenKeys } from '../keyboard/screen-keys';
import { KeyLegend } from '../legend/key-legend';
import type { LegendKey } from '../legend/legend-items';
import { ErrorLine } from '../screen/error-line';
import { useFootHeight } from '../screen/foot-height';
import { useLiveRefresh } from '../screen/live-refresh';
import { WorkbenchHeader } from '../screen/workbench-header';
import { classNames } from '../theme/class-names';
import { FindField } from './find-field';
import { useLineMarks } from './line-marks';
import { type ColumnTable, chooserOptions, figureKeysOf, gridColumns } from './list-columns';
import { printedReports, type ReportPapers, type UnvaluedLines, unvaluedText } from './list-prints';
import { usePrintOnDemand } from './print-on-demand';
import type { SearchPatch } from './report-search';
import {
  groupLevel,
  isGroupRow,
  type ListLine,
  lineNames,
  type ReportModelResult,
  type ReportRow,
} from './report-view';
import { useOnceShown } from './shown-answer';
import { SimilarNote } from './similar-note';
import styles from './stock-variant-screen.module.css';
import { CopyLinkButton, ExportButton, PrintButton } from './tools';

/** A list keeps what reports keep in their address, and may have columns that are there only on request. */
export type ListSearch = Omit<ReportSearchCommon, 'fold'> & { show?: string[]; fold?: string[] };

export interface StockVariantScreenProps<Line extends ListLine> {
  title: string;
  /** What the tab says, where the title alone would be the same for many. */
  pageTitle?: string;
  /** What the copied link leads to, as its button says: a "report" without this. */
  linkTo?: string;
  help: ReactNode;
  /** What the ids of the form's fields begin with. */
  prefix: string;
  search: ListSearch;
  patch: SearchPatch<ListSearch>;
  /** What the lines are, for counts and paper: "accounts". */
  things: string;
  /** The report's own choices, before Find. */
  fields: ReactNode;
  choicesLabel?: string;
  table: ColumnTable<Line>;
  view: ReportModelResult<Line>;
  /** The view shows groups alone. */
  summary?: boolean;
  sortKeys: readonly string[];
  /** The sort that the report opens with. */
  firstSort?: string;
  /** The columns that the user may ever hide, in the order of the address. */
  hideable?: readonly string[];
  markable?: boolean;
  /** The key that marks a line marks all lines of a group, too. */
  marksGroups?: boolean;
  /** A line that only tells more of the one above it marks that one. */
  marksByParts?: boolean;
  /** Groups are headings that fold. False where a group stands as a line and opens something. */
  foldable?: boolean;
  /** Groups stand over their lines on paper, too; without this, only where they fold. */
  hasHeadings?: boolean;
  loading: ListLoading;
  /**
   * What Find had when the view was made, where that comes a moment after the address, see `useViewInSteps`. Without it
   * the view is always that of the address.
   */
  sought?: string;
  updating?: boolean;
  /** Says what is waited for where that may take long; without it, only an update is told. */
  readingText?: string;
  emptyText: string;
  /** What the status line says; the count of the lines without it. */
  status?: ReactNode;
  unvalued?: UnvaluedLines<Line> | undefined;
  /**
   * Says that nothing is chosen yet, such as "No account chosen", in place of counts and sums, which would be those of
   * nothing.
   */
  unchosen?: string | false;
  /** False where there is nothing to add up. */
  showTotals?: boolean;
  /** The label of the totals row, in the column that holds the labels of groups. */
  totalLabel?: string;
  /** The report's own way of marking a line, and of marking all. */
  onToggle?: (line: Line) => void;
  onToggleAll?: () => void;
  markAllLabel?: string;
  onOpen?: ((row: ReportRow<Line>) => void) | undefined;
  openLabel?: string;
  keys?: ScreenKeyBindings;
  legend?: readonly LegendKey[];
  actions?: ReactNode;
  /** False for as long as there is nothing to print. */
  printable?: boolean;
  /** What stands in place of the usual buttons for export and print. */
  printTools?: (work: { print: () => void; exportReport: () => void }) => ReactNode;
  /** Whether the list has Find. False for a statement: a part of its lines would say nothing. */
  findable?: boolean;
  findPlaceholder?: string;
  /** The screen begins at Find, unless a row is current. */
  beginsAtFind?: boolean;
  /** The screen begins in the list, even without a current row. */
  beginsInList?: boolean;
  error?: Error | null | undefined;
  retry?: (() => void) | undefined;
  /** The text of a line that typed letters look for; the line's name without it. */
  jumpText?: (line: Line) => string;
  jumpLabel?: string;
  /**
   * A line's names and numbers, one of which is meant by what is typed into Find; null for a line that can't be meant.
   * Without this function they are the line's name and the number of its bill.
   */
  namesOf?: (line: Line) => readonly string[] | null;
  /** Typed letters find groups, too, also where these are only headings. */
  jumpsToGroups?: boolean;
  rowClass?: ((line: Line) => string | undefined) | undefined;
  /** Called with the line that the cursor stands on; without one on a group. */
  onActiveChange?: (line: Line | undefined) => void;
  /** How many columns stay in place at the left and at the right; without the first number, those up to the item. */
  pinned?: number;
  pinnedEnd?: number;
  /** The key under which the columns' widths are stored; the title without it. */
  widthKey?: string;
  /** What the print key does with marked lines, as the status line says it: prints `only these` without it. */
  markedText?: string;
  printLabel?: string;
  /** What stands between the choices and the grid. */
  above?: ReactNode;
  /** What stands between the grid and the status line. */
  below?: ReactNode;
  /** The list's element, for a screen that leads back to it. */
  gridRef?: RefObject<HTMLDivElement | null>;
  /**
   * What paper and workbook say beside the list itself, asked for when something is printed. Without this function the
   * list can't be printed.
   */
  prints?: ReportPapers<Line>;
}

const rowKey = (row: ListLine) => row.id;
const noPapers = () => [];
const NONE_FOLDED: string[] = [];
const NOTHING_FOUND: ReportModelResult<never> = { rows: [], lines: [], totals: {}, count: 0 };

/** The screen of every list and report: it brings its choices, one table of columns and texts, the rest is here. */
export function StockVariantScreen<Line extends ListLine>(props: StockVariantScreenProps<Line>) {
  const { title, things, prefix, patch, table, summary = false, sortKeys, hideable = [] } = props;
  /** The choices as the view has them: what was typed since then stands in Find alone. */
  const search = { ...props.search, q: props.sought ?? props.search.q };
  const isLate = props.loading === 'soon';
  const { firstSort = '', foldable = !summary, hasHeadings = foldable } = props;
  const { markable = true, findable = true, prints, onOpen, unvalued, emptyText } = props;
  const found = props.view.found ?? props.view.lines;
  // Rows that are still to come may hold what is sought: until then, similar ones aren't shown.
  const view = props.loading === 'rest' && areOnlySimilar(found, search.q) ? NOTHING_FOUND : props.view;
  guardCopies(view.rows);
  // The list couldn't be read: neither screen nor paper may call it empty.
  const isUnread = Boolean(props.error) && view.lines.length === 0;
  const printable = (props.printable ?? true) && !isUnread;
  const ownGrid = useRef<HTMLDivElement>(null);
  const statusLine = useRef<HTMLDivElement>(null);
  useFootHeight(statusLine);
  const grid = props.gridRef ?? ownGrid;
  const namesOf = (row: ReportRow<Line>) =>
    isGroupRow(row) ? [row.label] : (props.namesOf ?? lineNames)(row);
  /**
   * Whether Enter waits in Find for the rest of the rows: only a row with the very name that was typed can't be outdone
   * by one that is still to come.
   */
  const isAwaited =
    props.loading !== false &&
    !isLate &&
    !props.unchosen &&
    search.q !== '' &&
    !view.rows.some(row => isNamed(namesOf(row) ?? [], search.q));
  /** Enter leads through the choices into the list. */
  const formKeyDown = formKeyDownWithLast(() => grid.current);
  useLiveRefresh();

  const { hide, show, fold = NONE_FOLDED } = search;
  /** The folded groups. While something is sought there are none, since a folded group would hide what was found. */
  const folded = search.q ? NONE_FOLDED : fold;
  /**
   * Whether the whole answer is there. Before that, its counts and sums would be those of nothing, or of its first
   * rows.
   */
  const isAnswered =
    !props.unchosen &&
    props.loading !== 'rest' &&
    (view.lines.length > 0 || isLate || !(props.loading || props.error));
  const usualLabel = `Total · ${countedOf(view.lines.length, things)}`;
  const totalLabel = isAnswered ? (props.totalLabel ?? usualLabel) : '';
  const totals = isAnswered ? view.totals : undefined;
  const { filled } = view;
  const columns = useMemo(
    () =>
      gridColumns(table, { hide, show, filled }, sortKeys, view.rows, { totals, totalLabel }, view.listed),
    [table, hide, show, filled, sortKeys, view.rows, view.listed, totals, totalLabel],
  );
  const chooser = chooserOptions(table, hideable, filled);
  // Which columns have something to say is told by the answer; the button has its room before.
  const hasChooser = chooser.length > 0 || (!isAnswered && hideable.length > 0);
  const isHidden = (key: string) =>
    hide.includes(key) || (table[key]?.onRequest === true && !show?.includes(key));

  const sort = parseSortSpec(search.sort, sortKeys);
  const marking = markable && !summary;
  const { marksByParts, onToggle } = props;
  const marks = useLineMarks({ rows: view.rows, sel: search.sel, patch, marksByParts, onToggle });

  const markAll = props.onToggleAll ?? marks.toggleAll;
  const markAllOnceShown = useOnceShown(markAll);

  const showColumn = (key: string, shown: boolean) => {
    const onRequest = table[key]?.onRequest === true;
    const named = (onRequest ? show : hide) ?? [];
    const keys = hideable.filter(other => (other === key ? shown === onRequest : named.includes(other)));
    const sorted = formatSortSpec(shown ? sort : sort.filter(entry => entry.key !== key));
    void patch({ [onRequest ? 'show' : 'hide']: keys, sort: sorted });
  };
  /** These rows are of the choices before, until the answer for the present ones is there. */
  const isOutdated = props.loading === true && view.rows.length > 0;
  const open = async (row: ReportRow<Line>) => {
    if (isOutdated) return;
    // The way back from what is opened leads to this row.
    await patch({ at: row.id });
    onOpen?.(row);
  };

  const { print, exportReport, printout } = usePrintOnDemand(() =>
    printedReports(
      {
        title,
        things,
        table,
        view,
        search: { ...search, fold: folded },
        sortKeys,
        firstSort,
        hasHeadings,
        foldable,
        unvalued,
        emptyText,
      },
      printable && prints ? prints : noPapers,
    ),
  );
  useScreenKeys({
    // Mark all waits until every line has come: it would mark only the first ones.
    markAll: marking && props.loading !== 'rest' ? (isLate ? markAllOnceShown : markAll) : undefined,
    print: prints && { run: print, enabled: printable },
    export: prints && { run: exportReport, enabled: printable },
    ...props.keys,
  });

  return (
    <div className={styles.screen}>
      <PageTitle title={props.pageTitle ?? title} />
      <WorkbenchHeader title={title} help={props.help}>
        {props.actions}
        {hasChooser && (
          <ColumnsChooser
            options={chooser}
            shown={new Set(chooser.map(({ key }) => key).filter(key => !isHidden(key)))}
            onChange={showColumn}
            buttonClass={toolbarButtonClass()}
          />
        )}
        <CopyLinkButton to={props.linkTo ?? 'report'} />
        {props.printTools?.({ print, exportReport }) ??
          (prints && (
            <>
              <ExportButton onExport={exportReport} disabled={!printable} />
              <PrintButton onPrint={print} disabled={!printable} />
            </>
          ))}
      </WorkbenchHeader>
      <form
        aria-label={props.choicesLabel ?? 'Report choices'}
        className={styles.choices}
        onKeyDown={formKeyDown}
        onSubmit={event => event.preventDefault()}
      >
        {props.fields}
        {findable && (
          <FindField
            id={`${prefix}-find`}
            placeholder={props.findPlaceholder ?? 'Item, company…'}
            value={props.search.q}
            isAwaited={isAwaited}
            isLate={props.search.q !== search.q}
            begins={props.beginsAtFind && search.at === ''}
            onFind={q => void patch({ q })}
            onLeave={() => grid.current?.focus({ preventScroll: true })}
          />
        )}
      </form>
      <ErrorLine error={props.error} onRetry={props.retry} />
      {props.above}
      <ReportGrid
        label={title}
        widthKey={props.widthKey}
        columns={columns}
        rows={view.rows}
        rowKey={rowKey}
        isGroup={isGroupRow}
        groupLevel={groupLevel}
        foldable={foldable}
        folded={folded}
        onFold={keys => {
          if (!search.q) void patch({ fold: keys });
        }}
        selected={marks.selected}
        onToggle={marking ? marks.toggle : undefined}
        onToggleGroup={marking && props.marksGroups ? marks.toggleGroup : undefined}
        onOpen={onOpen ? row => void open(row) : undefined}
        activeKey={search.at}
        sought={search.q}
        namesOf={namesOf}
        meant={view.meant}
        autoFocus={props.beginsInList || search.at !== ''}
        loading={props.loading}
        showTotals={props.showTotals}
        jumpText={row => {
          if (isGroupRow(row)) return props.jumpsToGroups || !hasHeadings ? row.label : '';
          return props.jumpText?.(row) ?? nameOf(row);
        }}
        sort={sort}
        onSort={(key, adding) =>
          void patch({
            sort: formatSortSpec(toggleSortKey(sort, key, adding, figureKeysOf(table).includes(key))),
          })
        }
        rowClass={row => (isGroupRow(row) ? undefined : props.rowClass?.(row))}
        emptyText={isUnread ? '' : emptyText}
        belowRem={3}
        onActiveChange={row => props.onActiveChange?.(row && !isGroupRow(row) ? row : undefined)}
        pinned={
          props.pinned ??
          Math.max(
            0,
            columns.findIndex(column => column.key === 'item'),
          ) + 1
        }
        pinnedEnd={props.pinnedEnd}
        gridRef={grid}
      />
      {props.below}
      <div
        ref={statusLine}
        className={classNames(
          styles.status,
          !props.below && styles.inSight,
          (isOutdated || isLate) && isAnswered && styles.outdated,
        )}
      >
        {props.unchosen && <span>{props.unchosen}</span>}
        {isAnswered && <SimilarNote things={things} rows={found} find={search.q} />}
        {isAnswered && (props.status ?? <span>{countedOf(view.lines.length, things)}</span>)}
        {isAnswered && unvalued && unvalued.count > 0 && (
          <span>{unvaluedText(unvalued, unvalued.count)}</span>
        )}
        {marks.marked > 0 && (
          <span>
            {formatCount(marks.marked)} marked — <PrintHint>{props.markedText ?? 'only these'}</PrintHint>
          </span>
        )}
        {props.loading === 'rest' && <span>Loading the rest…</span>}
        {(props.updating || (props.readingText && props.loading === true)) && (
          <span>{props.readingText ?? 'Updating…'}</span>
        )}
      </div>
      <KeyLegend
        keys={[
          'move',
          // Enter passes by a filter of several choices: the legend names the key that opens it.
          'list',
          props.jumpLabel ? ['jump', props.jumpLabel] : 'jump',
          ...(onOpen ? [['open', props.openLabel ?? 'Stock ledger'] as const] : []),
          ...(marking
            ? (['mark', props.markAllLabel ? (['markAll', props.markAllLabel] as const) : 'markAll'] as const)
            : []),
          ...(props.legend ?? []),
          ...(prints ? [props.printLabel ? (['print', props.printLabel] as const) : ('print' as const)] : []),
          'back',
        ]}
      />
      {printout}
    </div>
  );
}

function nameOf(line: ListLine & { name?: string }): string {
  return line.name ?? '';
}
