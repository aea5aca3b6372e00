import {
  type CSSProperties,
  Fragment,
  type KeyboardEvent,
  memo,
  type ReactNode,
  useMemo,
  useRef,
} from 'react';
import { FieldButton } from '~/kit/fields/field-button';
import { CloseIcon } from '~/kit/fields/icons';
import { movePhoneLateColumnsLast } from '~/kit/grid/card-layout';
import { capMinmaxWidth, narrowingBy, sumColumnWidths } from '~/kit/grid/column-tracks';
import { type ColumnOption, ColumnsChooser } from '~/kit/grid/columns-chooser';
import { useFillHeight } from '~/kit/grid/fill-height';
import { classNames } from '~/kit/theme/class-names';
import { usePhoneLayout } from '~/runtime/appearance/input-mode';
import { useCompactScale } from '~/runtime/appearance/text-size';
import { keyText } from '~/runtime/keyboard/key-text';
import styles from './entry-grid.module.css';
import { useNearLines } from './near-lines';

const ROW_HEIGHT_PX = 26;
const PHONE_ROW_HEIGHT_PX = 36;
const NUMBER_TRACK = '1.75rem';
const TOOL_TRACK = '1.5rem';
/** The share of their width that cells keep when a window is too narrow for them all. */
const NARROW_SHARE = 0.86;

export interface EntryColumn {
  readonly key: string;
  readonly title: string;
  /** A track of the grid. */
  readonly width: string;
  readonly numeric?: boolean | undefined;
  readonly help?: string | undefined;
  readonly phoneLate?: boolean | undefined;
}

export interface GridLayout<Column extends EntryColumn = EntryColumn> {
  /** The columns as they stand on this device. */
  readonly columns: readonly Column[];
  /** How many columns stay in view beside the line's number when the grid scrolls sideways. */
  readonly pinned: number;
  /** The height of a row in pixels. */
  readonly rowHeight: number;
  readonly style: CSSProperties;
}

/** Places the columns; those up to and including the main one are pinned. */
export function useGridLayout<Column extends EntryColumn>(
  columns: readonly Column[],
  mainColumn: string,
): GridLayout<Column> {
  const phone = usePhoneLayout();
  const rowHeight = Math.round((phone ? PHONE_ROW_HEIGHT_PX : ROW_HEIGHT_PX) * useCompactScale());
  return useMemo(() => {
    const placed = phone ? movePhoneLateColumnsLast(columns) : columns;
    const widths = placed.map(({ width }) =>
      phone ? capMinmaxWidth(width) : narrowingBy(width, NARROW_SHARE),
    );
    const tracks = [NUMBER_TRACK, ...widths, TOOL_TRACK];
    const pinned = placed.findIndex(({ key }) => key === mainColumn) + 1;
    return {
      columns: placed,
      pinned,
      rowHeight,
      style: {
        '--tracks': tracks.join(' '),
        '--least-width': sumColumnWidths(tracks),
        '--pinned-width': sumColumnWidths(tracks.slice(0, pinned + 1)),
        '--pinned-tracks': pinned + 1,
        '--row-height': `${rowHeight}px`,
      },
    };
  }, [columns, mainColumn, phone, rowHeight]);
}

interface ColumnsChoice {
  options: readonly ColumnOption[];
  shown: ReadonlySet<string>;
  onChange: (key: string, isShown: boolean) => void;
}

interface EntryGridProps {
  label: string;
  layout: GridLayout;
  /** The columns that can be shown and hidden. */
  chooser?: ColumnsChoice | undefined;
  /** The lines' ids in their order. */
  lineIds: readonly string[];
  onKeyDown: (event: KeyboardEvent) => void;
  /** Called when the focus comes into a cell of another line. */
  onActiveLine: (id: string) => void;
  /** The `EntryGridRow` of the line at a place, from 0; asked for only near the view. */
  row: (place: number) => ReactNode;
}

/** The lines of a document under entry: a table whose cells are fields. */
export function EntryGrid(props: EntryGridProps) {
  const { label, layout, chooser, lineIds, onKeyDown, onActiveLine, row } = props;
  const { rowHeight } = layout;
  const box = useRef<HTMLElement>(null);
  const height = useFillHeight(box, 0);
  const { near, setActive } = useNearLines(box, lineIds, { height, rowHeight });
  return (
    <section
      ref={box}
      aria-label={label}
      className={styles.box}
      style={{ ...layout.style, height }}
      onScroll={({ currentTarget }) => {
        currentTarget.style.setProperty('--scrolled', `${currentTarget.scrollLeft}px`);
      }}
      onKeyDown={onKeyDown}
      onFocus={({ target }) => {
        const line = target.closest<HTMLElement>('[data-line]')?.dataset.line;
        if (line === undefined) return;
        setActive(line);
        onActiveLine(line);
      }}
    >
      <div role="table" aria-label={label} aria-rowcount={lineIds.length + 1} className={styles.table}>
        <GridHeader layout={layout} {...chooser} />
        {near.map((place, index) => {
          const left = place - (near[index - 1] ?? -1) - 1;
          return (
            <Fragment key={lineIds[place]}>
              {left > 0 && <div role="presentation" style={{ height: left * rowHeight }} />}
              {row(place)}
            </Fragment>
          );
        })}
      </div>
    </section>
  );
}

type GridHeaderProps = Pick<EntryGridProps, 'layout'> & Partial<ColumnsChoice>;

const GridHeader = memo(function GridHeader({ layout, options, shown, onChange }: GridHeaderProps) {
  return (
    <div role="row" className={styles.header}>
      <GridCells
        layout={layout}
        place={
          <span role="columnheader" className={styles.place}>
            #
          </span>
        }
        cell={({ key, title, help, numeric }) => (
          <span
            key={key}
            role="columnheader"
            title={help}
            className={classNames(styles.title, numeric && styles.numeric)}
          >
            {title}
          </span>
        )}
      />
      <span role="columnheader" data-nav-skip="">
        {options && shown && onChange && <ColumnsChooser {...{ options, shown, onChange }} />}
      </span>
    </div>
  );
});

interface EntryGridRowProps<Column extends EntryColumn> {
  layout: GridLayout<Column>;
  id: string;
  /** The line's place, from 1. */
  number: number;
  /** The line that waits at the end to be filled. */
  blank: boolean;
  /** The line has the ground of those that aren't goods. */
  muted?: boolean | undefined;
  cell: (column: Column) => ReactNode;
  /** Removes the line; absent where the lines are given. */
  onRemove?: ((id: string) => void) | undefined;
}

export function EntryGridRow<Column extends EntryColumn>(props: EntryGridRowProps<Column>) {
  const { layout, id, number, blank, muted, cell, onRemove } = props;
  return (
    <div
      role="row"
      aria-rowindex={number + 1}
      data-line={id}
      data-blank={blank ? '' : undefined}
      data-deletable={blank || !onRemove ? undefined : ''}
      className={classNames(styles.row, muted && styles.muted)}
    >
      <GridCells
        layout={layout}
        place={
          <span role={blank ? 'cell' : 'rowheader'} className={styles.place}>
            {!blank && number}
          </span>
        }
        cell={column => (
          <span key={column.key} role="cell" className={styles.cell}>
            {cell(column)}
          </span>
        )}
      />
      <span role="cell" className={styles.remove} data-enter-skip="" data-nav-skip="">
        {!blank && onRemove && (
          <FieldButton
            label={`Remove line ${number}`}
            title={`Remove line (${keyText('delete')})`}
            onClick={() => onRemove(id)}
          >
            <CloseIcon />
          </FieldButton>
        )}
      </span>
    </div>
  );
}

interface GridCellsProps<Column extends EntryColumn> {
  layout: GridLayout<Column>;
  place: ReactNode;
  cell: (column: Column) => ReactNode;
}

function GridCells<Column extends EntryColumn>({ layout, place, cell }: GridCellsProps<Column>) {
  const { columns, pinned } = layout;
  return (
    <>
      <div role="presentation" className={styles.pinned}>
        {place}
        {columns.slice(0, pinned).map(cell)}
      </div>
      {columns.slice(pinned).map(cell)}
    </>
  );
}
