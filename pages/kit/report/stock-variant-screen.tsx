import { countedOf } from '@zarvo/values/format';
import { type ReactNode, type RefObject, useMemo, useRef } from 'react';
import { PageTitle } from '~/runtime/page-title';
import type { ReportSearchCommon } from '~/runtime/search/report-choices';
import { formatSortSpec, parseSortSpec, toggleSortKey } from '~/runtime/search/sort-keys';
import { isNamed } from '../choose/best-match';
import { areOnlySimilar } from '../choose/fuzzy-search';
import { toolbarButtonClass } from '../document/toolbar-button';
import { formatCount } from '../figures/formats';
import { ColumnsChooser } from '../grid/columns-chooser';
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
import { printedReports, type ReportPapers } from './list-prints';
import { usePrintOnDemand } from './print-on-demand';
import type { SearchPatch } from './report-search';
import { groupLevel, isGroupRow, type ListLine, type ReportModelResult, type ReportRow } from './report-view';
import { SimilarNote } from './similar-note';
import styles from './stock-variant-screen.module.css';
import { CopyLinkButton, ExportButton, PrintButton } from './tools';

/** A list may have columns that stand there only on request. */
export type ListSearch = ReportSearchCommon & { show?: string[] };

export interface StockVariantScreenProps<Line extends ListLine> {
  title: string;
  /** What the tab says, where the title alone would be the same for many. */
  pageTitle?: string;
  /** What a copied link leads to; a report without it. */
  linkTo?: string;
  help: ReactNode;
  /** Begins the ids of the form's fields. */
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
  /** The columns that may ever be hidden, in the order of the address. */
  hideable?: readonly string[];
  markable?: boolean;
  /** The key that marks a line marks all lines of a group, too. */
  marksGroups?: boolean;
  /** A line that tells more of the one above marks that one. */
  marksByParts?: boolean;
  /** Groups are headings that fold; off where a group stands as a line and opens something. */
  foldable?: boolean;
  /** Groups stand over their lines on paper, too; as far as they fold without it. */
  hasHeadings?: boolean;
  loading: boolean | 'rest';
  updating?: boolean;
  /** What a wait is for that may be a long one; without it, only an update is told. */
  readingText?: string;
  emptyText: string;
  /** Beside the count of the lines, which stands there without it. */
  status?: ReactNode;
  /** "No account chosen": stands there in place of counts and sums, which would be those of nothing. */
  unchosen?: string | false;
  /** Off where there is nothing to add up. */
  showTotals?: boolean;
  /** Stands in the totals row under the column that holds the groups' labels. */
  totalLabel?: string;
  /** A report's own way of marking a line, and all of them. */
  onToggle?: (line: Line) => void;
  onToggleAll?: () => void;
  markAllLabel?: string;
  onOpen?: ((row: ReportRow<Line>) => void) | undefined;
  openLabel?: string;
  keys?: ScreenKeyBindings;
  legend?: readonly LegendKey[];
  actions?: ReactNode;
  /** Off for as long as there is nothing to print. */
  printable?: boolean;
  /** In place of the usual buttons for export and print. */
  printTools?: (work: { print: () => void; exportReport: () => void }) => ReactNode;
  /** Off for a statement: a part of its lines would say nothing. */
  findable?: boolean;
  findPlaceholder?: string;
  /** The screen begins at Find, unless a row is current. */
  beginsAtFind?: boolean;
  /** The screen begins in the list, even without a current row. */
  beginsInList?: boolean;
  error?: Error | null | undefined;
  retry?: (() => void) | undefined;
  /** Typed letters look for it; a line's name without it. */
  jumpText?: (line: Line) => string;
  jumpLabel?: string;
  /** A line's names and numbers, for what is typed into Find; its name without it. */
  namesOf?: (line: Line) => readonly string[];
  /** Typed letters find groups, too, also where these are only headings. */
  jumpsToGroups?: boolean;
  rowClass?: ((line: Line) => string | undefined) | undefined;
  /** Gets the line that the cursor stands on; none on a group. */
  onActiveChange?: (line: Line | undefined) => void;
  /** How many columns stay in place at the left, up to the item without it, and at the right. */
  pinned?: number;
  pinnedEnd?: number;
  /** Under which the columns' widths are stored; the title without it. */
  widthKey?: string;
  /** What is printed of marked lines: `only these` without it. */
  markedText?: string;
  printLabel?: string;
  /** Stands between the choices and the grid. */
  above?: ReactNode;
  /** Stands between the grid and the status line. */
  below?: ReactNode;
  /** For a screen that leads back to its list. */
  gridRef?: RefObject<HTMLDivElement | null>;
  /**
   * What paper and workbook say beside the list itself, asked for when something is printed. Without it the list
   * stays on the screen.
   */
  prints?: ReportPapers<Line>;
}

const rowKey = (row: ListLine) => row.id;
const noPapers = () => [];
const NOTHING_FOUND = { rows: [], lines: [], totals: {}, count: 0 };

/** The screen of every list and report: it brings its choices, one table of columns and texts, the rest is here. */
export function StockVariantScreen<Line extends ListLine>(props: StockVariantScreenProps<Line>) {
  const { title, things, prefix, search, patch, table, summary = false, sortKeys, hideable = [] } = props;
  const { firstSort = '', foldable = !summary, hasHeadings = foldable } = props;
  const { markable = true, findable = true, prints, onOpen, emptyText } = props;
  const found = props.view.found ?? props.view.lines;
  // What is still to come may hold what is sought.
  const view = props.loading === 'rest' && areOnlySimilar(found, search.q) ? NOTHING_FOUND : props.view;
  // It says nothing of itself: neither screen nor paper may call it empty.
  const isUnread = Boolean(props.error) && view.lines.length === 0;
  const printable = (props.printable ?? true) && !isUnread;
  const ownGrid = useRef<HTMLDivElement>(null);
  const statusLine = useRef<HTMLDivElement>(null);
  useFootHeight(statusLine);
  const grid = props.gridRef ?? ownGrid;
  const namesOf = (row: ReportRow<Line>) =>
    isGroupRow(row) ? [row.label] : (props.namesOf?.(row) ?? [nameOf(row)]);
  /** Only the very one that was named can't be outdone by what is still to come. */
  const isAwaited =
    props.loading !== false &&
    !props.unchosen &&
    search.q !== '' &&
    !view.rows.some(row => isNamed(namesOf(row), search.q));
  /** Enter leads through the choices into the list. */
  const formKeyDown = formKeyDownWithLast(() => grid.current);
  useLiveRefresh();

  const { hide, show } = search;
  /** Before there is an answer, its counts and sums would be those of nothing, or of its first rows. */
  const isAnswered =
    !props.unchosen && props.loading !== 'rest' && (view.lines.length > 0 || !(props.loading || props.error));
  const usualLabel = `Total · ${countedOf(view.lines.length, things)}`;
  const totalLabel = isAnswered ? (props.totalLabel ?? usualLabel) : '';
  const totals = isAnswered ? view.totals : undefined;
  const columns = useMemo(
    () => gridColumns(table, { hide, show }, sortKeys, view.rows, { totals, totalLabel }),
    [table, hide, show, sortKeys, view.rows, totals, totalLabel],
  );
  const chooser = chooserOptions(table, hideable);
  const isHidden = (key: string) =>
    hide.includes(key) || (table[key]?.onRequest === true && !show?.includes(key));

  const sort = parseSortSpec(search.sort, sortKeys);
  const marking = markable && !summary;
  const { marksByParts, onToggle } = props;
  const marks = useLineMarks({ rows: view.rows, sel: search.sel, patch, marksByParts, onToggle });

  const showColumn = (key: string, shown: boolean) => {
    const onRequest = table[key]?.onRequest === true;
    const named = (onRequest ? show : hide) ?? [];
    const keys = hideable.filter(other => (other === key ? shown === onRequest : named.includes(other)));
    const sorted = formatSortSpec(shown ? sort : sort.filter(entry => entry.key !== key));
    void patch({ [onRequest ? 'show' : 'hide']: keys, sort: sorted });
  };
  const open = async (row: ReportRow<Line>) => {
    // The way back then leads to this row.
    await patch({ at: row.id });
    onOpen?.(row);
  };

  const { print, exportReport, printout } = usePrintOnDemand(() =>
    printedReports(
      { title, things, table, view, search, sortKeys, firstSort, hasHeadings, emptyText },
      printable && prints ? prints : noPapers,
    ),
  );
  useScreenKeys({
    // All are more than the first ones that stand there.
    markAll: marking && props.loading !== 'rest' ? (props.onToggleAll ?? marks.toggleAll) : undefined,
    print: prints && { run: print, enabled: printable },
    export: prints && { run: exportReport, enabled: printable },
    ...props.keys,
  });

  return (
    <div className={styles.screen}>
      <PageTitle title={props.pageTitle ?? title} />
      <WorkbenchHeader title={title} help={props.help}>
        {props.actions}
        {chooser.length > 0 && (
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
            value={search.q}
            isAwaited={isAwaited}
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
        selected={marks.selected}
        onToggle={marking ? marks.toggle : undefined}
        onToggleGroup={marking && props.marksGroups ? marks.toggleGroup : undefined}
        onOpen={onOpen ? row => void open(row) : undefined}
        activeKey={search.at}
        sought={search.q}
        namesOf={namesOf}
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
      <div ref={statusLine} className={classNames(styles.status, !props.below && styles.inSight)}>
        {props.unchosen && <span>{props.unchosen}</span>}
        {isAnswered && <SimilarNote things={things} rows={found} find={search.q} />}
        {isAnswered && (props.status ?? <span>{countedOf(view.lines.length, things)}</span>)}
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
          // Enter passes a filter of several choices.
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
