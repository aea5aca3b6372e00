/*
 * Lists rows as cards in a list that scrolls with the window and mounts only the cards near the
 * view, plus the active one. `active` is the shared state: focus, a key from the props, a move or
 * an added row sets it, and the screen is told when the row there has another key. Edits, moves
 * and additions go out through callbacks, and the cards change once new `rows` come back.
 */
import { defaultRangeExtractor, useWindowVirtualizer } from '@tanstack/react-virtual';
import {
  type ReactNode,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { Button } from '../fields/button';
import { DownIcon, PlusIcon } from '../fields/icons';
import { isStretching } from '../grid/column-tracks';
import { classNames } from '../theme/class-names';
import { CardField } from './card-field';
import { swapRows } from './cell-moves';
import { cellText, type EditGridColumn } from './column';
import styles from './edit-cards.module.css';
import type { EditGridProps } from './edit-grid-props';
import { mayEdit } from './use-edit-grid';

/**
 * Only a first guess, used until `measureElement` has read a card's real height.
 */
const CARD_HEIGHT_PX = 160;
const SPARE_CARDS = 6;

/** The rows of an edit grid as cards with labelled fields. */
export function EditCards<Row>(props: EditGridProps<Row>) {
  const { label, columns, rows, rowKey, readOnly = false, onRowsChange, onAdd, onToggleDelete } = props;
  const list = useRef<HTMLDivElement>(null);
  useImperativeHandle<HTMLDivElement | null, HTMLDivElement | null>(props.gridRef, () => list.current);
  const [active, setActive] = useState(0);
  // The list's offset from the top, read after mounting. The virtualizer counts from there, since
  // the window scrolls and not the list.
  const [top, setTop] = useState(0);
  useEffect(() => setTop(list.current?.offsetTop ?? 0), []);

  const cards = useWindowVirtualizer({
    count: rows.length,
    estimateSize: () => CARD_HEIGHT_PX,
    overscan: SPARE_CARDS,
    scrollMargin: top,
    // Keys come from the row and not its index, so a card's measured height and half-typed text go
    // with the row when it moves.
    getItemKey: index => {
      const row = rows[index];
      return row === undefined ? index : rowKey(row);
    },
    // The card in use keeps what is being typed into it while it is scrolled away.
    rangeExtractor: range => {
      // With cards 20 to 30 in range and card 3 active, the result is 3, 20 to 30. Sorting keeps
      // the page order equal to the row order, which moving from field to field relies on. An
      // `active` past the end, after rows were removed, is left out.
      const shown = defaultRangeExtractor(range);
      return shown.includes(active) || active >= rows.length
        ? shown
        : [...shown, active].sort((a, b) => a - b);
    },
  });

  const goTo = useEffectEvent((index: number) => {
    setActive(index);
    cards.scrollToIndex(index);
  });
  // A refused row goes before a saved one, and that before the row the screen asks for.
  const activeKey = props.refusedKey ?? props.savedKey ?? props.activeKey;
  const asked = activeKey ? rows.findIndex(row => rowKey(row) === activeKey) : -1;
  // Depends on the index and not on `rows`, so an edit elsewhere doesn't pull the user back to the
  // asked row. A key that isn't found gives -1 and moves nothing.
  useEffect(() => {
    if (asked >= 0) goTo(asked);
  }, [asked]);
  const activeRow = rows[active];
  const key = activeRow === undefined ? undefined : rowKey(activeRow);
  const tellActive = useEffectEvent(() => props.onActiveChange?.(activeRow));
  // The screen hears of another row before the next key, which is meant for that row.
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is told of each other row.
  useLayoutEffect(() => tellActive(), [key]);

  /** The number of cards when the user asked for one more; null once that has come. */
  const addedTo = useRef<number | null>(null);
  // With 4 rows `add` stores 4; when the length becomes 5, the list goes to index 4, the new last
  // row. Clearing the ref first keeps later changes of length from scrolling.
  useEffect(() => {
    if (addedTo.current === null || addedTo.current === rows.length) return;
    addedTo.current = null;
    goTo(rows.length - 1);
  }, [rows.length]);
  const add = () => {
    // The screen can call this through `addRef` even while the button isn't shown, so the check is
    // needed here too.
    if (!onAdd || readOnly) return;
    addedTo.current = rows.length;
    onAdd();
  };
  // Without a dependency list the ref is renewed after each render, so `add` sees the current row
  // count and `readOnly`.
  useImperativeHandle(props.addRef, () => add);

  const move = (index: number, step: 1 | -1) => {
    onRowsChange?.(swapRows(rows, index, step));
    // The active place follows the moved row: moving index 2 down makes 3 active.
    setActive(index + step);
  };
  // A wide column that can't be edited stands in the heading only and gets no field below. Without
  // one, the first wide column names the card and keeps its field.
  const titleColumn = columns.find(column => !column.edit && isWide(column));
  /**
   * The column that heads a card, be it one that is edited in a field: only a card without a name yet is called new.
   */
  const nameColumn = titleColumn ?? columns.find(isWide);

  const renderCard = (row: Row, index: number) => {
    const title = nameColumn ? cellText(nameColumn, row) : '';
    const struck = props.isStruck?.(row) ?? false;
    return (
      <section
        aria-label={title || `${label}, row ${index + 1}`}
        className={classNames(styles.card, props.rowClass?.(row))}
        onFocus={() => setActive(index)}
      >
        <header className={styles.heading}>
          <h3 className={classNames(styles.title, struck && styles.struck)}>
            {index + 1}. {title || 'New'}
          </h3>
          {props.reorder && !readOnly && (
            <>
              <MoveButton label="Move up" disabled={index === 0} onMove={() => move(index, -1)}>
                <span className={styles.up}>
                  <DownIcon />
                </span>
              </MoveButton>
              <MoveButton
                label="Move down"
                disabled={index === rows.length - 1}
                onMove={() => move(index, 1)}
              >
                <DownIcon />
              </MoveButton>
            </>
          )}
          {onToggleDelete && !readOnly && (
            <Button size="small" onClick={() => onToggleDelete(row)}>
              {struck ? 'Keep' : (props.removeLabel ?? 'Delete')}
            </Button>
          )}
        </header>
        <div className={styles.fields}>
          {columns.map(column => {
            const editable = !readOnly && mayEdit(column, row);
            // An empty cell that can't be edited would be a label with nothing under it.
            if (column === titleColumn || (!editable && cellText(column, row) === '')) return null;
            return (
              <div key={column.key} className={isWide(column) ? styles.wide : undefined}>
                <CardField
                  column={column}
                  row={row}
                  editable={editable}
                  changed={props.isChanged?.(row, column.key) ?? false}
                  onRow={changed => onRowsChange?.(rows.with(index, changed))}
                />
              </div>
            );
          })}
        </div>
      </section>
    );
  };

  return (
    <div className={styles.frame}>
      <div
        ref={list}
        data-focus-region="list"
        data-autofocus={props.autoFocus ? '' : undefined}
        className={styles.cards}
        style={{ height: rows.length ? cards.getTotalSize() : undefined }}
      >
        {cards.getVirtualItems().map(item => {
          const row = rows[item.index];
          // `item.start` includes the scroll margin, while the card is placed within the list:
          // with a `top` of 200 the first card starts at 200 and is shifted by 0.
          return (
            <div
              key={item.key}
              ref={cards.measureElement}
              data-index={item.index}
              className={styles.place}
              style={{ transform: `translateY(${item.start - top}px)` }}
            >
              {row !== undefined && renderCard(row, item.index)}
            </div>
          );
        })}
        {!rows.length && <p className={styles.empty}>{props.emptyText ?? 'Nothing here yet.'}</p>}
      </div>
      {onAdd && !readOnly && (
        <Button className={styles.add} onClick={add}>
          <PlusIcon /> {props.addLabel ?? 'Add row'}
        </Button>
      )}
    </div>
  );
}

interface MoveButtonProps {
  label: string;
  disabled: boolean;
  onMove: () => void;
  children: ReactNode;
}

function MoveButton({ label, disabled, onMove, children }: MoveButtonProps) {
  return (
    <Button size="icon" look="quiet" aria-label={label} disabled={disabled} onClick={onMove}>
      {children}
    </Button>
  );
}

/**
 * Wide columns take the wide style among the fields and may name the card; figures never do, even
 * in a stretching track.
 */
function isWide<Row>({ width, numeric }: EditGridColumn<Row>): boolean {
  return isStretching(width) && !numeric;
}
