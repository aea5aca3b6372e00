import { type ComponentProps, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { classNames } from '../theme/class-names';
import styles from './virtual-rows.module.css';

interface VirtualRowsProps extends Omit<ComponentProps<'div'>, 'children' | 'ref'> {
  count: number;
  rowHeight: number;
  /** The height that the rows take, a header not counted; the style sheet may make it less. */
  height: number;
  /** Rows drawn beyond each edge, so that scrolling shows no gap. */
  overscan: number;
  /** Kept in view and always drawn, since the input names it as its active descendant; -1 for none. */
  activeRow: number;
  /** Changes whenever the rows do: the active row is then brought into view again. */
  rows: unknown;
  /** Stays at the top and scrolls sideways with the rows. */
  header?: ReactNode;
  headerHeight?: number;
  renderRow: (row: number) => ReactNode;
}

/** A list of equally high rows that draws only those in view. */
export function VirtualRows(props: VirtualRowsProps) {
  const { count, rowHeight, height, overscan, activeRow, rows, renderRow, ...frame } = props;
  const { header, headerHeight = 0, className, style, ...rest } = frame;
  const list = useRef<HTMLDivElement>(null);
  const [scrollTop, setScrollTop] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: other rows under the same number count as a move.
  useLayoutEffect(() => {
    const element = list.current;
    if (!element) return;
    const top = activeRow * rowHeight;
    const bottom = top + rowHeight + headerHeight;
    if (activeRow < 0) element.scrollTop = 0;
    else if (top < element.scrollTop) element.scrollTop = top;
    else if (bottom > element.scrollTop + element.clientHeight)
      element.scrollTop = bottom - element.clientHeight;
    setScrollTop(element.scrollTop);
  }, [activeRow, rows, rowHeight, height, headerHeight]);

  const first = Math.max(0, Math.floor(scrollTop / rowHeight) - overscan);
  const end = Math.min(count, Math.ceil((scrollTop + height) / rowHeight) + overscan);
  const drawn = Array.from({ length: Math.max(0, end - first) }, (_, index) => first + index);
  if (activeRow >= 0 && activeRow < count && !drawn.includes(activeRow)) drawn.push(activeRow);
  return (
    <div
      ref={list}
      className={classNames(styles.list, className)}
      style={{ ...style, height: height + headerHeight }}
      onScroll={event => setScrollTop(event.currentTarget.scrollTop)}
      {...rest}
    >
      {header}
      <div role="presentation" className={styles.rows} style={{ height: count * rowHeight }}>
        {drawn.map(row => (
          <div
            key={row}
            role="presentation"
            className={styles.row}
            style={{ top: row * rowHeight, height: rowHeight }}
          >
            {renderRow(row)}
          </div>
        ))}
      </div>
    </div>
  );
}
