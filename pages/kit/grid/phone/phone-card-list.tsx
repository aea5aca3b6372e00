/*
 * Shows report rows as a virtualized list of lines or cards, with one current row that keys, taps
 * and scrolling share. `arrange` splits the columns into a layout and figures; a hidden ruler then
 * measures whether the name has room beside them, and that one answer moves the figures in rows
 * and totals alike. `useListKeys` supplies the rows to draw, the current index and the folded
 * groups, while the component itself keeps only the keys of rows whose further fields are opened.
 */
import { useVirtualizer } from '@tanstack/react-virtual';
import {
  type KeyboardEvent,
  type ReactNode,
  useEffect,
  useId,
  useImperativeHandle,
  useMemo,
  useRef,
  useState,
} from 'react';
import { useAfterNavigation } from '~/runtime/navigation/after-navigation';
import { DownIcon } from '../../fields/icons';
import { classNames } from '../../theme/class-names';
import {
  chosenSparseColumns,
  figuresBelowName,
  leadAmongDetails,
  phoneCardLayout,
  pickCardFigures,
  sparseNumericColumns,
} from '../card-layout';
import { isBlank, type ReportGridColumn } from '../column';
import { EmptyList } from '../empty-list';
import { useFillHeight } from '../fill-height';
import { FoldMark } from '../fold-mark';
import { gridElementProps, rowId } from '../grid-element';
import { useListKeys } from '../list-keys';
import { useListRegistration } from '../list-registration';
import { DEFAULT_BELOW_REM, NONE_SELECTED, type ReportGridProps } from '../report-grid-props';
import { useRowHeight } from '../row-window';
import styles from './cards.module.css';
import { CardEntry, ListEntry } from './entry-content';
import { FieldGrid } from './field-grid';
import { leadFigureRems, listFigureRems, NameRuler, useNameRoom } from './name-room';
import { type ReadField, rowFields, totalField } from './row-fields';
import { SortBar } from './sort-bar';
import { useSwipeToList } from './swipe-to-list';

/** The least height of a phone's view as a part of the window's. */
export const PHONE_MIN_SHARE = 0.62;

const ROW_GAP_PX = 8;
/**
 * Text lines reckoned for one row in each view. They feed the first estimate of a row's height and
 * the size of a page step, not the height that is drawn.
 */
const ROW_LINES = { list: 2, cards: 4 };
const OVERSCAN_ROWS = 8;
const FIRST_WIDTH_PX = 400;

interface PhoneCardListProps<Row> extends ReportGridProps<Row> {
  view: 'list' | 'cards';
  viewSwitch: ReactNode;
}

/** The report's rows as lines or cards that a thumb scrolls. */
export function PhoneCardList<Row>(props: PhoneCardListProps<Row>) {
  const { columns, rows, rowKey, isGroup, selected = NONE_SELECTED, onToggle, onOpen, view } = props;
  const id = useId();
  const frame = useRef<HTMLDivElement>(null);
  const box = useRef<HTMLDivElement>(null);
  // The caller's ref gets the scrolling box, not the frame around it. The box stays mounted as
  // long as the component, so the handle needn't be made again on each render.
  useImperativeHandle<HTMLDivElement | null, HTMLDivElement | null>(props.gridRef, () => box.current, []);
  const list = useListKeys(props);
  useListRegistration(frame, list.rows.length, props.loading ?? false);
  // Holds row keys rather than indexes, so opened rows stay opened when the order changes. It
  // starts as a shared empty set, so a change has to build a new set instead of altering this one.
  const [opened, setOpened] = useState<ReadonlySet<string>>(NONE_SELECTED);

  const { pinned = 0, pinnedEnd = 0 } = props;
  // Works from the `rows` of the props, not from `list.rows`, so the layout and the widths don't
  // depend on which rows the list shows at the moment.
  const arranged = useMemo(
    () => arrange(columns, rows, isGroup, pinned, pinnedEnd),
    [columns, rows, isGroup, pinned, pinnedEnd],
  );
  // These widths come from the layout with the figures beside the name, even while they stand
  // below it. Were they taken from the narrow layout, the ruler would find room again, and the
  // view could flip back and forth.
  const besideRems = useMemo(
    () => (view === 'cards' ? leadFigureRems(arranged.layout, rows) : listFigureRems(arranged.figures, rows)),
    [view, arranged, rows],
  );
  const ruler = useRef<HTMLDivElement>(null);
  const fits = useNameRoom(ruler);
  const layout = fits ? arranged.layout : leadAmongDetails(arranged.layout);
  const figures = fits ? arranged.figures : figuresBelowName(arranged.figures);
  // A main figure below the name has its title there, and needn't keep its place where it is blank.
  const below = fits ? [] : view === 'cards' ? arranged.layout.lead : figures.aside;
  // A sparse column is held unless its figure has moved below the name. `includes` compares
  // objects, so the columns asked about must be the very ones in the layout, not copies.
  const held = (column: ReportGridColumn<Row>) => arranged.sparse.has(column.key) && !below.includes(column);
  const opens = view === 'list' && figures.more.length > 0;

  // An estimate, without the gap: with a row height of 30 px, a line counts as 60 px and a card as
  // 120 px.
  const rowHeight = useRowHeight() * ROW_LINES[view];
  const height = useFillHeight(box, props.belowRem ?? DEFAULT_BELOW_REM, PHONE_MIN_SHARE);
  useSwipeToList(box, frame);
  // The estimate serves only until `measureElement` reports a row's real height, which varies with
  // opened fields and wrapped text. `initialRect` lets rows be drawn before the box has been
  // measured.
  const virtualizer = useVirtualizer({
    count: list.rows.length,
    getScrollElement: () => box.current,
    estimateSize: () => rowHeight + ROW_GAP_PX,
    // The arrow puts off reading `keyAt`, which is declared further down; naming it directly here
    // would throw. Measured heights are stored under these keys, so they follow their rows through
    // a new order.
    getItemKey: index => keyAt(index),
    overscan: OVERSCAN_ROWS,
    initialRect: { width: FIRST_WIDTH_PX, height },
  });
  const keyAt = (index: number) => {
    // An index past the end can be asked for, so there the index itself serves as the key and
    // `rowKey` doesn't get undefined.
    const row = list.rows[index];
    return row === undefined ? index : rowKey(row);
  };
  const showCurrent = () => {
    // Does nothing without a current row or with an empty list. With `auto` the box scrolls only
    // as far as needed, and not at all if the row is already in sight.
    if (list.index >= 0 && list.rows.length) virtualizer.scrollToIndex(list.index, { align: 'auto' });
  };
  useEffect(showCurrent, [virtualizer, list.index, list.rows.length]);
  useAfterNavigation(showCurrent);

  const openFields = (key: string, open: boolean) => {
    // The key is taken out first and put back only for opening, so repeating a call changes
    // nothing: closing `a` in {a, b} leaves {b}, and opening `b` again keeps both.
    const others = [...opened].filter(other => other !== key);
    setOpened(new Set(open ? [...others, key] : others));
  };
  // Tells `handleKey` whether the key was used up here. The right arrow opens and the left one
  // closes; with a modifier key, without a current row or with nothing more to show, the key is
  // left alone.
  const openByKey = (event: KeyboardEvent): boolean => {
    const wanted = event.key === 'ArrowRight' || event.key === 'ArrowLeft';
    if (!opens || !wanted || list.row === undefined) return false;
    if (event.shiftKey || event.ctrlKey || event.altKey || event.metaKey) return false;
    openFields(rowKey(list.row), event.key === 'ArrowRight');
    return true;
  };
  // The order matters: a group folds before anything else, then the caller's `onOpen` comes, and
  // only without it does a tap show further fields. Where `onOpen` is given, these are reached by
  // the button or the arrow keys.
  const tap = (row: Row) => {
    if (list.canFold && isGroup?.(row)) list.fold(row);
    else if (onOpen) onOpen(row);
    else if (opens) openFields(rowKey(row), !opened.has(rowKey(row)));
  };

  // `index` is the place in `list.rows`, not among the few rows drawn. Both the row's id and
  // `aria-rowindex`, which counts from 1, rest on it, so they stay right while the window of rows
  // moves.
  const renderRow = (row: Row, index: number) => {
    const key = rowKey(row);
    const heading = isGroup?.(row) ?? false;
    const marked = selected.has(key);
    const open = opened.has(key);
    const foldMark = list.canFold && heading && <FoldMark open={!list.folded.has(key)} />;
    const entry = { layout, read: rowFields(row), held, heading, foldMark };
    return (
      // biome-ignore lint/a11y/useKeyWithClickEvents: the list has the keys.
      <div
        role="row"
        id={rowId(id, index)}
        aria-rowindex={index + 1}
        aria-selected={onToggle && !heading ? marked : undefined}
        aria-expanded={list.canFold && heading ? !list.folded.has(key) : undefined}
        className={classNames(
          styles.card,
          heading ? styles.group : marked && styles.marked,
          index === list.index && styles.current,
          props.rowClass?.(row),
        )}
        onPointerDown={() => list.move(index)}
        onClick={() => tap(row)}
      >
        {onToggle && (
          <div role="gridcell" data-mark="" className={styles.mark}>
            {!heading && <MarkButton marked={marked} onMark={() => onToggle(row)} />}
          </div>
        )}
        <div role="gridcell" className={styles.entry}>
          {view === 'cards' ? (
            <CardEntry {...entry} />
          ) : (
            <ListEntry
              {...entry}
              figures={figures}
              open={open}
              moreButton={opens && <MoreButton open={open} onOpen={() => openFields(key, !open)} />}
            />
          )}
        </div>
      </div>
    );
  };

  const sortable = columns.filter(column => column.sortable);
  // The first width becomes the frame's `--figure-width`. In the list it holds for every place at
  // the right, as `listFigureRems` gives them all the same width; without figures it is 0.
  return (
    <div
      ref={frame}
      className={classNames(styles.frame, !fits && styles.below)}
      style={{ '--figure-width': `${besideRems[0] ?? 0}rem` }}
    >
      <NameRuler ruler={ruler} marks={onToggle !== undefined} opens={opens} figureRems={besideRems} />
      <SortBar
        columns={props.onSort ? sortable : []}
        sort={props.sort ?? []}
        onSort={(key, adding) => props.onSort?.(key, adding)}
        viewSwitch={props.viewSwitch}
      />
      {view === 'list' && figures.right.length > 0 && (
        <div aria-hidden="true" className={classNames(styles.line, styles.titles)}>
          <div className={styles.title}>{layout.name?.title}</div>
          {figures.right.map(column => (
            <div key={column.key} className={styles.slot}>
              {column.title}
            </div>
          ))}
          {opens && <span className={styles.moreButton} />}
        </div>
      )}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it has one of two roles. */}
      <div
        ref={box}
        role={list.canFold ? 'treegrid' : 'grid'}
        {...gridElementProps(id, props, list)}
        className={styles.box}
        style={{ height }}
        onKeyDown={event => {
          // A page is one row less than fits, so that a row stays in sight as a guide: 600 px with
          // rows of 48 px give 12 - 1 = 11. A very low box still moves by 1.
          const pageRows = Math.max(1, Math.floor(event.currentTarget.clientHeight / rowHeight) - 1);
          list.handleKey(event, pageRows, openByKey);
        }}
      >
        <div role="presentation" className={styles.rows} style={{ height: virtualizer.getTotalSize() }}>
          {virtualizer.getVirtualItems().map(item => {
            const row = list.rows[item.index];
            return (
              <div
                key={item.key}
                ref={virtualizer.measureElement}
                role="presentation"
                data-index={item.index}
                className={styles.place}
                style={{ transform: `translateY(${item.start}px)` }}
              >
                {row !== undefined && renderRow(row, item.index)}
              </div>
            );
          })}
        </div>
        {!list.rows.length && <EmptyList loading={Boolean(props.loading)} text={props.emptyText} />}
      </div>
      {props.showTotals !== false && columns.some(column => !isBlank(column.total)) && (
        <div className={classNames(styles.card, styles.totals)}>
          {onToggle && <span className={styles.mark} />}
          <div className={styles.entry}>
            <Totals {...props} layout={layout} figures={figures} fits={fits} opens={opens} />
          </div>
        </div>
      )}
    </div>
  );
}

/**
 * The types are borrowed from what `arrange` returns, but the values passed are those already
 * adapted to `fits`.
 */
interface TotalsProps<Row>
  extends PhoneCardListProps<Row>,
    Pick<ReturnType<typeof arrange<Row>>, 'layout' | 'figures'> {
  fits: boolean;
  opens: boolean;
}

function Totals<Row>({ view, layout, figures, fits, opens, totalsLabel = 'Total' }: TotalsProps<Row>) {
  const read: ReadField<Row> = totalField;
  // Nothing is held here, so a column without a total doesn't keep a place as a sparse one may in
  // the rows.
  const entry = { read, held: () => false, heading: true, fallbackTitle: totalsLabel };
  if (view === 'cards') return <CardEntry layout={layout} {...entry} />;
  // In the totals, too, main figures stand below the name where they do so in the lines.
  const [aside, further] = fits ? [[], figures.aside] : [figures.aside, []];
  // With room beside the name, the `aside` figures join the further fields; without it the entry
  // has them, so none appears twice. Text columns among `more` are left out, and blank totals are
  // dropped when the grid is drawn.
  const others = [...further, ...figures.more.filter(column => column.numeric)].map(totalField);
  return (
    <>
      <ListEntry
        {...entry}
        layout={layout}
        figures={{ ...figures, aside, summary: layout.tags }}
        open={false}
        moreButton={opens && <span className={styles.moreButton} />}
      />
      <FieldGrid fields={others.filter(field => !field.blank)} />
    </>
  );
}

/**
 * Kept out of the tab order, as the list itself handles the keys.
 */
function MarkButton({ marked, onMark }: { marked: boolean; onMark: () => void }) {
  return (
    <button
      type="button"
      tabIndex={-1}
      aria-label={marked ? 'Unmark' : 'Mark'}
      aria-pressed={marked}
      className={styles.markButton}
      onClick={event => {
        // Otherwise the click would reach the row's `tap` as well and open the row or its fields.
        // The pointer press still bubbles, so the row becomes the current one.
        event.stopPropagation();
        onMark();
      }}
    >
      <span className={styles.tick}>{marked && '✓'}</span>
    </button>
  );
}

function MoreButton({ open, onOpen }: { open: boolean; onOpen: () => void }) {
  return (
    <button
      type="button"
      tabIndex={-1}
      aria-label={open ? 'Show less' : 'Show more'}
      aria-expanded={open}
      className={classNames(styles.moreButton, open && styles.turned)}
      onClick={event => {
        // Keeps the click from `tap`, which would fold a group or call `onOpen` besides showing
        // the fields.
        event.stopPropagation();
        onOpen();
      }}
    >
      <DownIcon />
    </button>
  );
}

function arrange<Row>(
  columns: readonly ReportGridColumn<Row>[],
  rows: readonly Row[],
  isGroup: ((row: Row) => boolean) | undefined,
  pinned: number,
  pinnedEnd: number,
) {
  const layout = phoneCardLayout(columns, pinned, pinnedEnd);
  // Only lead and detail columns are tested for sparseness; the name and the tags never are.
  const others = [...layout.lead, ...layout.details];
  const sparse = sparseNumericColumns(others, rows, isGroup);
  // The figures are picked with what `chosenSparseColumns` returns, but the whole `sparse` set is
  // handed back, because `held` asks it about any column.
  const figures = pickCardFigures(layout, chosenSparseColumns(others, sparse, rows, isGroup));
  return { layout, figures, sparse };
}
