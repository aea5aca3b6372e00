import { type KeyboardEvent, type ReactNode, useRef, useState } from 'react';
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
  /** On phones the column stands at the end of the row. */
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
  /** Room to keep free below the table. */
  belowRem?: number;
  emptyText?: string;
}

/** The lines of a saved document: a plain table, walked by keys. */
export function LineTable<Row>(props: LineTableProps<Row>) {
  const { label, rows, rowKey, rowClass, belowRem = 4, emptyText = 'No lines recorded.' } = props;
  const box = useRef<HTMLDivElement>(null);
  const body = useRef<HTMLTableSectionElement>(null);
  const maxHeight = useFillHeight(box, belowRem);
  const columns = usePhoneLayout() ? movePhoneLateColumnsLast(props.columns) : props.columns;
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
      <table aria-label={label} data-focus-region="list" className={styles.table}>
        <thead>
          <tr>
            <th scope="col" className={styles.numeric}>
              #
            </th>
            {columns.map(({ key, title, help, numeric }) => (
              <th key={key} scope="col" title={help} className={numeric ? styles.numeric : undefined}>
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
              <td className={classNames(styles.numeric, styles.muted)}>{index + 1}</td>
              {columns.map(column => (
                <td key={column.key} className={cellClass(column)}>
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

function cellClass({ numeric, wrap, tone = 'normal' }: Omit<LineColumn<never>, 'cell'>): string {
  return classNames(numeric && styles.numeric, wrap && styles.wrap, tone !== 'normal' && styles[tone]);
}

function pageRows(box: HTMLElement | null, row: HTMLElement): number {
  return Math.max(1, Math.floor((box?.clientHeight || 300) / (row.offsetHeight || 26)) - 2);
}
