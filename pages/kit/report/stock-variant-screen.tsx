import { type ReactNode, useMemo, useRef } from 'react';
import { PageTitle } from '~/runtime/page-title';
import type { ReportSearchCommon } from '~/runtime/search/search-readers';
import { formatSortSpec, parseSortSpec, toggleSortKey } from '~/runtime/search/sort-keys';
import { toolbarButtonClass } from '../document/toolbar-button';
import type { ReportGridColumn } from '../grid/column';
import { type ColumnOption, ColumnsChooser } from '../grid/columns-chooser';
import { ReportGrid } from '../grid/report-grid';
import { handleFormKeyDown } from '../keyboard/enter-navigation';
import { type ScreenKeyBindings, useScreenKeys } from '../keyboard/screen-keys';
import { KeyLegend } from '../legend/key-legend';
import type { LegendKey } from '../legend/legend-items';
import { ErrorLine } from '../screen/error-line';
import { useLiveRefresh } from '../screen/live-refresh';
import { WorkbenchHeader } from '../screen/workbench-header';
import { FindField } from './find-field';
import type { ReportPrintModel } from './print/print-model';
import { usePrintOnDemand } from './print-on-demand';
import type { SearchPatch } from './report-search';
import type { ReportLine, ReportModelResult, ReportRow } from './report-view';
import styles from './stock-variant-screen.module.css';
import { CopyLinkButton, ExportButton, PrintButton } from './tools';

interface StockVariantScreenProps<Line extends ReportLine> {
  title: string;
  help: ReactNode;
  /** Begins the ids of the form's fields. */
  prefix: string;
  search: ReportSearchCommon;
  patch: SearchPatch<ReportSearchCommon>;
  /** The report's own choices, before Find. */
  fields: ReactNode;
  choicesLabel?: string;
  columns: readonly ReportGridColumn<ReportRow<Line>>[];
  view: Pick<ReportModelResult<Line>, 'rows' | 'lines'>;
  /** The view shows groups alone. */
  summary?: boolean;
  sortKeys: readonly string[];
  /** Sort with the largest first. */
  figureKeys: readonly string[];
  /** The columns that the user may hide now. */
  chooser?: readonly ColumnOption[];
  /** All columns that may ever be hidden, in the order of the address. */
  hideable?: readonly string[];
  markable?: boolean;
  /** Groups fold; off where a group opens something. */
  foldable?: boolean;
  loading: boolean;
  updating?: boolean;
  emptyText: string;
  status: ReactNode;
  /** A report's own way of marking a line, and all of them. */
  onToggle?: (line: Line) => void;
  onToggleAll?: () => void;
  onOpen?: (row: ReportRow<Line>) => void;
  openLabel?: string;
  keys?: ScreenKeyBindings;
  legend?: readonly LegendKey[];
  actions?: ReactNode;
  findPlaceholder?: string;
  /** The screen begins at Find, unless a row is current. */
  beginsAtFind?: boolean;
  /** The screen begins in the list, even without a current row. */
  beginsInList?: boolean;
  error?: Error | null | undefined;
  retry?: (() => void) | undefined;
  jumpText?: (row: ReportRow<Line>) => string;
  jumpLabel?: string;
  rowClass?: (row: ReportRow<Line>) => string | undefined;
  belowRem?: number;
  onActiveChange?: (row: ReportRow<Line> | undefined) => void;
  /** How many columns stay in place; up to the item without it. */
  pinned?: number;
  /** Stands between the grid and the status line. */
  below?: ReactNode;
  /** What is printed and exported, worked out when it is asked for; without it the list stays on the screen. */
  prints?: () => readonly ReportPrintModel[];
}

const rowKey = (row: ReportRow) => row.id;
const isGroup = (row: ReportRow) => row.kind === 'group';
const noPrints = () => [];

/** The screen of a report: it brings its choices, columns and texts, and everything else is here. */
export function StockVariantScreen<Line extends ReportLine>(props: StockVariantScreenProps<Line>) {
  const { title, prefix, search, patch, columns, view, summary = false, sortKeys, figureKeys } = props;
  const { chooser = [], hideable = [], markable = true, prints, onOpen, error } = props;
  const grid = useRef<HTMLDivElement>(null);
  useLiveRefresh();

  const sort = parseSortSpec(search.sort, sortKeys);
  const marking = markable && !summary;
  const selected = useMemo(() => new Set(search.sel), [search.sel]);
  const marked = useMemo(() => countMarked(view.lines, selected), [view.lines, selected]);

  const toggle = (row: ReportRow<Line>) => {
    if (row.kind === 'group') return;
    if (props.onToggle) props.onToggle(row);
    else void patch(({ sel }) => ({ sel: sel.includes(row.id) ? without(sel, row.id) : [...sel, row.id] }));
  };
  const toggleAll = () => {
    const shown = new Set(view.lines.map(line => line.id));
    const others = search.sel.filter(id => !shown.has(id));
    void patch({ sel: marked === shown.size ? others : [...others, ...shown] });
  };
  const showColumn = (key: string, shown: boolean) => {
    const hidden = hideable.filter(other => (other === key ? !shown : search.hide.includes(other)));
    void patch({ hide: hidden, sort: formatSortSpec(sort.filter(entry => !hidden.includes(entry.key))) });
  };
  const open = async (row: ReportRow<Line>) => {
    // The way back then leads to this row.
    await patch({ at: row.id });
    onOpen?.(row);
  };

  const { print, exportReport, printout } = usePrintOnDemand(prints ?? noPrints);
  useScreenKeys({
    markAll: marking ? (props.onToggleAll ?? toggleAll) : undefined,
    print: prints && print,
    export: prints && exportReport,
    ...props.keys,
  });

  return (
    <div className={styles.screen}>
      <PageTitle title={title} />
      <WorkbenchHeader title={title} help={props.help}>
        {props.actions}
        {chooser.length > 0 && (
          <ColumnsChooser
            options={chooser}
            shown={new Set(chooser.map(({ key }) => key).filter(key => !search.hide.includes(key)))}
            onChange={showColumn}
            buttonClass={toolbarButtonClass()}
          />
        )}
        <CopyLinkButton />
        {prints && (
          <>
            <ExportButton onExport={exportReport} />
            <PrintButton onPrint={print} />
          </>
        )}
      </WorkbenchHeader>
      <form
        aria-label={props.choicesLabel ?? 'Report choices'}
        className={styles.choices}
        onKeyDown={handleFormKeyDown}
        onSubmit={event => event.preventDefault()}
      >
        {props.fields}
        <FindField
          id={`${prefix}-find`}
          placeholder={props.findPlaceholder ?? 'Item, company…'}
          value={search.q}
          begins={props.beginsAtFind && search.at === ''}
          onFind={q => void patch({ q })}
          onLeave={() => grid.current?.focus({ preventScroll: true })}
        />
      </form>
      <ErrorLine error={error} onRetry={props.retry} />
      <ReportGrid
        label={title}
        columns={columns}
        rows={view.rows}
        rowKey={rowKey}
        isGroup={isGroup}
        foldable={props.foldable ?? !summary}
        selected={selected}
        onToggle={marking ? toggle : undefined}
        onOpen={onOpen ? row => void open(row) : undefined}
        activeKey={search.at}
        autoFocus={props.beginsInList || search.at !== ''}
        loading={props.loading}
        jumpText={props.jumpText ?? (row => jumpName(row, summary))}
        sort={sort}
        onSort={(key, adding) =>
          void patch({ sort: formatSortSpec(toggleSortKey(sort, key, adding, figureKeys.includes(key))) })
        }
        rowClass={props.rowClass}
        emptyText={props.emptyText}
        belowRem={props.belowRem ?? 3}
        onActiveChange={props.onActiveChange}
        pinned={
          props.pinned ??
          Math.max(
            0,
            columns.findIndex(column => column.key === 'item'),
          ) + 1
        }
        gridRef={grid}
      />
      {props.below}
      <div className={styles.status}>
        {props.status}
        {marked > 0 && <span>{marked} marked — F10 prints only these</span>}
        {props.updating && <span>Updating…</span>}
      </div>
      <KeyLegend
        keys={[
          'move',
          props.jumpLabel ? ['jump', props.jumpLabel] : 'jump',
          ...(onOpen ? [['open', props.openLabel ?? 'Stock ledger'] as const] : []),
          ...(marking ? (['mark', 'markAll'] as const) : []),
          ...(props.legend ?? []),
          ...(prints ? (['print'] as const) : []),
          'back',
        ]}
      />
      {printout}
    </div>
  );
}

/** Reads no further than the last marked line: each mark counts anew, over 100,000 lines too. */
function countMarked(lines: readonly ReportLine[], marked: ReadonlySet<string>): number {
  let count = 0;
  for (let place = 0; place < lines.length && count < marked.size; place += 1) {
    if (marked.has(lines[place]?.id ?? '')) count += 1;
  }
  return count;
}

function without(ids: readonly string[], gone: string): string[] {
  return ids.filter(id => id !== gone);
}

function jumpName(row: ReportRow, summary: boolean): string {
  if (row.kind === 'line') return row.name;
  return summary ? row.label : '';
}
