import {
  type CSSProperties,
  type KeyboardEvent,
  type ReactNode,
  type RefObject,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { usePhoneLayout } from '~/runtime/appearance/input-mode';
import { movePhoneLateColumnsLast } from '../grid/card-layout';
import { useFillHeight } from '../grid/fill-height';
import { hasModifier, isOpenKey } from '../keyboard/key-event';
import { listIndexByKey } from '../keyboard/list-moves';
import { pageHeading } from '../keyboard/page-elements';
import { classNames } from '../theme/class-names';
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
  /** Room to keep free below the table. */
  belowRem?: number;
  emptyText?: string;
}

/** The lines of a saved document: a plain table, walked by keys. */
export function LineTable<Row>(props: LineTableProps<Row>) {
  const { label, rows, rowKey, rowClass, heldTo, belowRem = 4, emptyText = 'No lines recorded.' } = props;
  const box = useRef<HTMLDivElement>(null);
  const body = useRef<HTMLTableSectionElement>(null);
  const maxHeight = useFillHeight(box, belowRem);
  const columns = usePhoneLayout() ? movePhoneLateColumnsLast(props.columns) : props.columns;
  const held = columns.findIndex(({ key }) => key === heldTo) + 1;
  const table = useRef<HTMLTableElement>(null);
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
            <th scope="col" className={styles.numeric} {...heldAt(0, held)}>
              #
            </th>
            {columns.map(({ key, title, help, numeric }, place) => (
              <th
                key={key}
                scope="col"
                title={help}
                className={numeric ? styles.numeric : undefined}
                {...heldAt(place + 1, held)}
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
              <td className={classNames(styles.numeric, styles.muted)} {...heldAt(0, held)}>
                {index + 1}
              </td>
              {columns.map((column, place) => (
                <td key={column.key} className={cellClass(column)} {...heldAt(place + 1, held)}>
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

/** What a cell needs to stay in sight; nothing beyond the last column that does. */
function heldAt(place: number, held: number): { 'data-held'?: ''; style?: CSSProperties } {
  return held > 0 && place <= held ? { 'data-held': '', style: { left: `var(--held-${place}, 0)` } } : {};
}

/** The columns are as wide as their texts, so that only the browser knows where each begins. */
function useHeldPlaces(table: RefObject<HTMLTableElement | null>, held: number): void {
  useLayoutEffect(() => {
    const element = table.current;
    if (!element || !held) return;
    const measure = () => {
      let left = 0;
      for (const [place, title] of [...(element.tHead?.rows[0]?.cells ?? [])].slice(0, held + 1).entries()) {
        element.style.setProperty(`--held-${place}`, `${left}px`);
        left += title.getBoundingClientRect().width;
      }
    };
    measure();
    const size = new ResizeObserver(measure);
    for (const title of element.tHead?.rows[0]?.cells ?? []) size.observe(title);
    return () => size.disconnect();
  }, [table, held]);
}

function cellClass({ numeric, wrap, fill, tone = 'normal' }: Omit<LineColumn<never>, 'cell'>): string {
  return classNames(
    numeric && styles.numeric,
    wrap && styles.wrap,
    fill && styles.fill,
    tone !== 'normal' && styles[tone],
  );
}

function pageRows(box: HTMLElement | null, row: HTMLElement): number {
  return Math.max(1, Math.floor((box?.clientHeight || 300) / (row.offsetHeight || 26)) - 2);
}
