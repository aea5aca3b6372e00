import { type CSSProperties, type KeyboardEvent, type ReactNode, useRef, useState } from 'react';
import { useFillHeight } from '../grid/fill-height';
import { hasModifier, isOpenKey } from '../keyboard/key-event';
import { listIndexByKey } from '../keyboard/list-moves';
import { pageHeading } from '../keyboard/page-elements';
import { classNames } from '../theme/class-names';
import { useColumnsInRoom, useHeldPlaces } from './line-room';
import styles from './line-table.module.css';

export interface LineColumn<Row> {
  key: string;
  title: string;
  help?: string | undefined;
  numeric?: boolean | undefined;
  wrap?: boolean | undefined;
  tone?: 'key' | 'normal' | 'muted' | undefined;
  /** Takes the room that the others leave. */
  fill?: boolean | undefined;
  /** On phones at the end of the row. */
  phoneLate?: boolean | undefined;
  /** Above 0, it goes to the end, too, where the column `inSight` has no room otherwise, 1 before 2. */
  yields?: number | undefined;
  /** Its balances come late, and have their room from the start. */
  late?: boolean | undefined;
  cell: (row: Row, index: number) => ReactNode;
}

interface LineTableProps<Row> {
  /** The table's accessible name. */
  label: string;
  columns: readonly LineColumn<Row>[];
  rows: readonly Row[];
  rowKey: (row: Row, index: number) => string;
  rowClass?: (row: Row) => string | undefined;
  /** The key of the last column that stays in sight beside "#" while the table scrolls sideways. */
  heldTo?: string;
  /** The key of the main figure's column, which stays in sight, too: alone where there is no room for both. */
  heldFigure?: string;
  /** The key of the last column that is to be read without moving the table. */
  inSight?: string | undefined;
  /** Room to keep free below the table. */
  belowRem?: number;
  emptyText?: string;
}

/** The lines of a saved document: a plain table, walked by keys. */
export function LineTable<Row>(props: LineTableProps<Row>) {
  const { label, rows, rowKey, rowClass, heldTo, heldFigure, belowRem = 4 } = props;
  const { emptyText = 'No lines recorded.' } = props;
  const box = useRef<HTMLDivElement>(null);
  const body = useRef<HTMLTableSectionElement>(null);
  const maxHeight = useFillHeight(box, belowRem);
  const table = useRef<HTMLTableElement>(null);
  const columns = useColumnsInRoom(table, box, props.columns, props.inSight);
  const held = columns.findIndex(({ key }) => key === heldTo) + 1;
  const figure = columns.findIndex(({ key }) => key === heldFigure) + 1;
  const heldAt = (place: number) =>
    place === figure && figure > held ? HELD_FIGURE : heldBeside(place, held);
  useHeldPlaces(table, held);
  const [current, setCurrent] = useState(0);
  const stop = Math.min(current, rows.length - 1);

  const pressKey = (event: KeyboardEvent<HTMLTableRowElement>, index: number) => {
    const row = event.currentTarget;
    if (event.target !== row || hasModifier(event) || !isOpenKey(event)) return;
    const link = event.key === 'Enter' ? row.querySelector('a') : null;
    const target = listIndexByKey(event.key, index, rows.length, pageRows(box.current, row));
    const next = event.key === 'ArrowUp' && index === 0 ? pageHeading() : body.current?.rows[target ?? -1];
    if (!link && !next) return;
    event.preventDefault();
    event.stopPropagation();
    next?.focus();
    link?.click();
  };

  return (
    <div ref={box} className={styles.box} style={{ maxHeight }}>
      <table ref={table} aria-label={label} data-focus-region="list" className={styles.table}>
        <thead>
          <tr>
            <th scope="col" className={styles.numeric} {...heldAt(0)}>
              #
            </th>
            {columns.map(({ key, title, help, numeric }, place) => (
              <th
                key={key}
                data-column={key}
                scope="col"
                title={help}
                className={numeric ? styles.numeric : undefined}
                {...heldAt(place + 1)}
              >
                {title}
              </th>
            ))}
          </tr>
        </thead>
        <tbody ref={body}>
          {rows.map((row, index) => (
            <tr
              key={rowKey(row, index)}
              tabIndex={index === stop ? 0 : -1}
              className={rowClass?.(row)}
              onFocus={() => setCurrent(index)}
              onKeyDown={event => pressKey(event, index)}
            >
              <td className={classNames(styles.numeric, styles.muted)} {...heldAt(0)}>
                {index + 1}
              </td>
              {columns.map((column, place) => (
                <td key={column.key} className={cellClass(column)} {...heldAt(place + 1)}>
                  {column.wrap ? (
                    <div className={styles.text}>{column.cell(row, index)}</div>
                  ) : (
                    column.cell(row, index)
                  )}
                </td>
              ))}
            </tr>
          ))}
          {!rows.length && (
            <tr>
              <td colSpan={columns.length + 1} className={styles.muted}>
                {emptyText}
              </td>
            </tr>
          )}
        </tbody>
      </table>
    </div>
  );
}

interface HeldCell {
  'data-held'?: 'start' | 'start-end' | 'figure';
  style?: CSSProperties;
}

const HELD_FIGURE: HeldCell = { 'data-held': 'figure' };

/** What a cell needs to stay in sight; nothing beyond the last column that does. */
function heldBeside(place: number, held: number): HeldCell {
  if (!held || place > held) return {};
  return {
    'data-held': place === held ? 'start-end' : 'start',
    style: { left: `var(--held-${place}, 0)` },
  };
}

function cellClass({ numeric, wrap, fill, late, tone = 'normal' }: Omit<LineColumn<never>, 'cell'>): string {
  return classNames(
    numeric && styles.numeric,
    wrap && styles.wrap,
    fill && styles.fill,
    late && styles.late,
    tone !== 'normal' && styles[tone],
  );
}

function pageRows(box: HTMLElement | null, row: HTMLElement): number {
  return Math.max(1, Math.floor((box?.clientHeight || 300) / (row.offsetHeight || 26)) - 2);
}
