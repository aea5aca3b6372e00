import {
  type CSSProperties,
  Fragment,
  type KeyboardEvent,
  memo,
  type ReactNode,
  type RefObject,
  useMemo,
  useRef,
} from 'react';
import { FieldButton } from '~/kit/fields/field-button';
import { CloseIcon } from '~/kit/fields/icons';
import { useWidthRem } from '~/kit/grid/column-layout';
import { leastWidthRem, sumColumnWidths } from '~/kit/grid/column-tracks';
import { type ColumnOption, ColumnsChooser } from '~/kit/grid/columns-chooser';
import { useFillHeight } from '~/kit/grid/fill-height';
import { heldCells } from '~/kit/grid/held-columns';
import { classNames } from '~/kit/theme/class-names';
import { usePhoneLayout } from '~/runtime/appearance/input-mode';
import { useCompactScale } from '~/runtime/appearance/text-size';
import { keyText } from '~/runtime/keyboard/key-text';
import { columnsOnPhone, type EntryColumn, fitColumns } from './column-fit';
import styles from './entry-grid.module.css';
import { useNearLines } from './near-lines';

const ROW_HEIGHT_PX = 26;
const PHONE_ROW_HEIGHT_PX = 36;
/** The titles and two lines. */
const LEAST_ROWS = 3;
/** What may lack of the last of these, so that all below the grid is in sight. */
const LACKING_PX = 8;
const DENSE_LETTERS = { '--figure-stretch': '75%', '--cell-padding': '0.125rem' };

export interface GridLayout<Column extends EntryColumn = EntryColumn> {
  /** Of the grid, whose width decides. */
  readonly box: RefObject<HTMLElement | null>;
  /** As they stand on this device. */
  readonly columns: readonly Column[];
  /** There is no room for all columns beside each other. */
  readonly scrolls: boolean;
  /** How many columns stay in view beside the line's number when the grid scrolls sideways. */
  readonly pinned: number;
  /** The main figure's column, where it would otherwise leave the window. */
  readonly held: string | undefined;
  /** In pixels. */
  readonly rowHeight: number;
  readonly style: CSSProperties;
}

/** Places the columns; those up to and including the main one stay in view, and so does the main figure. */
export function useGridLayout<Column extends EntryColumn>(
  columns: readonly Column[],
  mainColumn: string,
  mainFigure = '',
): GridLayout<Column> {
  const box = useRef<HTMLElement>(null);
  const phone = usePhoneLayout();
  const roomRem = useWidthRem(box);
  const rowHeight = Math.round((phone ? PHONE_ROW_HEIGHT_PX : ROW_HEIGHT_PX) * useCompactScale());
  return useMemo(() => {
    const fitted = phone ? columnsOnPhone(columns) : fitColumns(columns, roomRem);
    const { columns: placed, tracks, isDense } = fitted;
    const placeOf = (column: string) => placed.findIndex(({ key }) => key === column) + 1;
    const pinned = placeOf(mainColumn);
    const scrolls = leastWidthRem(tracks) > roomRem;
    const figure = scrolls ? placeOf(mainFigure) : 0;
    const held = figure > 0 ? heldCells(tracks, pinned + 1, [figure], roomRem)[figure] : undefined;
    return {
      box,
      columns: placed,
      scrolls,
      pinned,
      held: held && mainFigure,
      rowHeight,
      style: {
        ...held?.style,
        '--tracks': tracks.join(' '),
        '--least-width': sumColumnWidths(tracks),
        '--pinned-width': sumColumnWidths(tracks.slice(0, pinned + 1)),
        '--held-width': held ? tracks[figure] : '0rem',
        '--pinned-tracks': pinned + 1,
        '--row-height': `${rowHeight}px`,
        ...(isDense && DENSE_LETTERS),
      },
    };
  }, [columns, mainColumn, mainFigure, phone, roomRem, rowHeight]);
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
  const { box } = layout;
  const tightPx = usePhoneLayout() ? undefined : LEAST_ROWS * rowHeight - LACKING_PX;
  const height = useFillHeight(box, 0, 0, tightPx);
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
            className={classNames(
              styles.title,
              numeric && styles.numeric,
              key === layout.held && styles.held,
            )}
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
          <span
            key={column.key}
            role="cell"
            className={classNames(styles.cell, column.key === layout.held && styles.held)}
          >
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
