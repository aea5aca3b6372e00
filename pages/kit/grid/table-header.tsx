/*
 * Draws a grid's title row, where a click sorts by a column and a drag on its handle resizes it.
 * Sort keys and widths belong to the caller: presses go out through onSort and setWidth, and the
 * new sort comes back as a prop that shows as arrow and label. Held here are the last focused
 * title, which helps decide the one button that Tab reaches, and the drag under way. Left, Right,
 * Home and End move among the buttons, and Down hands over through onLeave.
 */
import { type KeyboardEvent, type MouseEvent, type PointerEvent, useRef, useState } from 'react';
import { textScale } from '~/runtime/appearance/text-size';
import type { SortKey } from '~/runtime/search/sort-keys';
import { classNames } from '../theme/class-names';
import type { ReportGridColumn } from './column';
import type { SetColumnWidth } from './column-widths';
import styles from './report-table.module.css';
import { directionText, sortMark } from './sort-texts';
import { cellClass, headerId, type TableLayout } from './table-row';

const ORDINALS = ['1st', '2nd', '3rd', '4th'];
const SORT_HINT =
  'Click to sort by this column, again to reverse. Shift+click to sort within the columns already chosen.';

interface TableHeaderProps<Row> {
  layout: TableLayout<Row>;
  sort: readonly SortKey[];
  /**
   * Without it no column counts as sortable, and each title is plain text.
   */
  onSort: ((key: string, adding: boolean) => void) | undefined;
  setWidth: SetColumnWidth;
  onLeave: () => void;
}

export function TableHeader<Row>({ layout, sort, onSort, setWidth, onLeave }: TableHeaderProps<Row>) {
  const { id, columns, marks, held } = layout;
  const sortable = columns.filter(column => column.sortable && onSort).map(column => column.key);
  const [focused, setFocused] = useState('');
  // Tab reaches one button: the last focused, else that of the first sort key, else the first
  // sortable one. With a and b sortable and b sorted, that is b until a gets the focus. The check
  // against sortable keeps a stop when the focused column has gone.
  const stop = [focused, sort[0]?.key ?? ''].find(key => sortable.includes(key)) ?? sortable[0];
  const header = useRef<HTMLDivElement>(null);

  const handleKey = (event: KeyboardEvent) => {
    if (event.altKey || event.ctrlKey || event.metaKey || !(event.target instanceof HTMLButtonElement))
      return;
    if (event.key === 'ArrowDown') onLeave();
    else {
      const buttons = [...(header.current?.querySelectorAll('button') ?? [])];
      // Past either end, and for a key that moves nothing, there is no button at the place: with
      // three, Right on the last asks for 3. The return then leaves the key to the browser, so
      // Enter and Space still press the button.
      const target = buttons[neighbour(event.key, buttons.indexOf(event.target), buttons.length)];
      if (!target) return;
      target.focus();
    }
    event.preventDefault();
    event.stopPropagation();
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of its buttons.
    <div ref={header} className={styles.header} onKeyDown={handleKey}>
      {marks && <div className={styles.cell} {...held[0]} />}
      {columns.map((column, place) => (
        <div
          key={column.key}
          id={headerId(id, column.key)}
          className={cellClass(column)}
          {...held[place + Number(marks)]}
        >
          {onSort && column.sortable ? (
            <SortButton
              column={column}
              sort={sort}
              tabStop={column.key === stop}
              onFocus={() => setFocused(column.key)}
              onSort={adding => onSort(column.key, adding)}
            />
          ) : (
            <span className={styles.title}>{column.title}</span>
          )}
          <WidthHandle onWidth={(rem, store) => setWidth(column.key, rem, store)} />
        </div>
      ))}
    </div>
  );
}

interface SortButtonProps {
  column: Pick<ReportGridColumn<never>, 'key' | 'title' | 'numeric'>;
  sort: readonly SortKey[];
  tabStop: boolean;
  onFocus: () => void;
  onSort: (adding: boolean) => void;
}

function SortButton({ column, sort, tabStop, onFocus, onSort }: SortButtonProps) {
  const place = sort.findIndex(entry => entry.key === column.key);
  // A column outside the sort has place -1, so held is undefined and neither mark nor ordinal is
  // shown.
  const held = sort[place];
  const ordinal = sort.length > 1 ? `, ${ORDINALS[place]} sort key` : '';
  return (
    <button
      type="button"
      data-enter-skip=""
      tabIndex={tabStop ? 0 : -1}
      className={classNames(styles.title, styles.sort)}
      title={SORT_HINT}
      aria-label={held ? `${column.title}, sorted ${directionText(held)}${ordinal}` : column.title}
      onFocus={onFocus}
      onMouseDown={event => event.shiftKey && event.preventDefault()}
      onClick={event => onSort(event.shiftKey)}
    >
      <span className={styles.titleText}>{column.title}</span>
      {held && (
        <span className={styles.sortMark}>
          {sortMark(held)}
          {sort.length > 1 && place + 1}
        </span>
      )}
    </button>
  );
}

interface WidthHandleProps {
  onWidth: (rem: number | null, store: boolean) => void;
}

function WidthHandle({ onWidth }: WidthHandleProps) {
  const drag = useRef<{ fromX: number; width: number } | null>(null);
  // Counts from the width at the press, not from the last move, so rounding doesn't add up. A cell
  // 160 px wide, dragged 32 px to the right at text scale 1, gets 192 / 16 = 12 rem.
  const widthAt = ({ clientX }: PointerEvent) =>
    drag.current && (drag.current.width + clientX - drag.current.fromX) / (16 * textScale());

  const start = (event: PointerEvent<HTMLElement>) => {
    // The handle must stay a direct child of the title cell, whose width is measured here.
    const cell = event.currentTarget.parentElement;
    if (event.button !== 0 || !cell) return;
    event.preventDefault();
    // Moves and the release keep coming to the handle when the pointer leaves it.
    event.currentTarget.setPointerCapture(event.pointerId);
    drag.current = { fromX: event.clientX, width: cell.getBoundingClientRect().width };
  };
  const end = (event: PointerEvent) => {
    // A press without a movement, as in a double click, is no new width.
    if (drag.current && drag.current.fromX !== event.clientX) onWidth(widthAt(event), true);
    // From here on, moves without a press set no width.
    drag.current = null;
  };
  return (
    <span
      aria-hidden="true"
      className={styles.handle}
      title="Drag to change the width; double-click to restore it"
      onPointerDown={start}
      onPointerMove={event => drag.current && onWidth(widthAt(event), false)}
      onPointerUp={end}
      onPointerCancel={end}
      onDoubleClick={() => onWidth(null, true)}
      onClick={(event: MouseEvent) => event.stopPropagation()}
    />
  );
}

function neighbour(key: string, index: number, count: number): number {
  if (key === 'Home') return 0;
  if (key === 'End') return count - 1;
  if (key === 'ArrowRight') return index + 1;
  return key === 'ArrowLeft' ? index - 1 : -1;
}
