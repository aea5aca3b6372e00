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
  /** The key of the main figure's column, which stays in sight, too, wherever there is room for both. */
  heldFigure?: string;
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
  const phone = usePhoneLayout();
  const columns = phone ? movePhoneLateColumnsLast(props.columns) : props.columns;
  const held = columns.findIndex(({ key }) => key === heldTo) + 1;
  const figure = phone ? 0 : columns.findIndex(({ key }) => key === heldFigure) + 1;
  const heldAt = (place: number) =>
    place === figure && figure > held ? HELD_FIGURE : heldBeside(place, held);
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
            <th scope="col" className={styles.numeric} {...heldAt(0)}>
              #
            </th>
            {columns.map(({ key, title, help, numeric }, place) => (
              <th
                key={key}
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
  'data-held'?: '' | 'figure';
  style?: CSSProperties;
}

const HELD_FIGURE: HeldCell = { 'data-held': 'figure' };

/** What a cell needs to stay in sight; nothing beyond the last column that does. */
function heldBeside(place: number, held: number): HeldCell {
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
      element.style.setProperty('--held-end', `${left}px`);
      markCovering();
    };
    const markCovering = () => {
      const figure = element.querySelector('th[data-held=figure]');
      element.toggleAttribute('data-covering', figure !== null && coversNeighbour(figure));
    };
    measure();
    const box = element.parentElement;
    box?.addEventListener('scroll', markCovering, { passive: true });
    const size = new ResizeObserver(measure);
    if (box) size.observe(box);
    for (const title of element.tHead?.rows[0]?.cells ?? []) size.observe(title);
    return () => {
      size.disconnect();
      box?.removeEventListener('scroll', markCovering);
    };
  }, [table, held]);
}

/** Whether a title that stays in sight has left its place. */
function coversNeighbour(title: Element): boolean {
  const { left, right } = title.getBoundingClientRect();
  const before = title.previousElementSibling?.getBoundingClientRect().right ?? left;
  const after = title.nextElementSibling?.getBoundingClientRect().left ?? right;
  return left < before - 1 || right > after + 1;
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
