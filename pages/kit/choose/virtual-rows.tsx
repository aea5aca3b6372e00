import { type ComponentProps, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { classNames } from '../theme/class-names';
import styles from './virtual-rows.module.css';

interface VirtualRowsProps extends Omit<ComponentProps<'div'>, 'children' | 'ref'> {
  count: number;
  /** The first row that is only similar to what was typed: a line above it says so. */
  similarFrom: number;
  rowHeight: number;
  /** The height that the rows may take, without the header; the style sheet may make it less. */
  maxHeight: number;
  /** Rows drawn beyond each edge, so that scrolling shows no gap. */
  overscan: number;
  /** The row that is kept in view and always drawn, since the input names it as its active descendant; -1 for none. */
  activeRow: number;
  /** Any value that changes whenever the rows do: the active row is then brought into view again. */
  rows: unknown;
  /** Stands over the rows and scrolls sideways with them. */
  header?: ReactNode;
  headerHeight?: number;
  renderRow: (row: number) => ReactNode;
}

/** A list of equally high rows that draws only those in view. */
export function VirtualRows(props: VirtualRowsProps) {
  const { count, similarFrom, rowHeight, maxHeight, overscan, activeRow, rows, renderRow, ...frame } = props;
  const { header, headerHeight = 0, className, style, ...rest } = frame;
  const hasLine = similarFrom < count;
  const places = count + Number(hasLine);
  const height = Math.min(places * rowHeight, maxHeight);
  const activePlace = activeRow + Number(activeRow >= similarFrom);
  const list = useRef<HTMLDivElement>(null);
  const [scrollTop, setScrollTop] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: other rows under the same number count as a move.
  useLayoutEffect(() => {
    const element = list.current;
    if (!element) return;
    const top = activePlace * rowHeight;
    const bottom = top + rowHeight + headerHeight;
    if (activePlace < 0) element.scrollTop = 0;
    else if (top < element.scrollTop) element.scrollTop = top;
    else if (bottom > element.scrollTop + element.clientHeight)
      element.scrollTop = bottom - element.clientHeight;
    setScrollTop(element.scrollTop);
  }, [activePlace, rows, rowHeight, height, headerHeight]);

  const first = Math.max(0, Math.floor(scrollTop / rowHeight) - overscan);
  const end = Math.min(places, Math.ceil((scrollTop + height) / rowHeight) + overscan);
  const drawn = Array.from({ length: Math.max(0, end - first) }, (_, index) => first + index);
  if (activePlace >= 0 && activePlace < places && !drawn.includes(activePlace)) drawn.push(activePlace);
  return (
    <div
      ref={list}
      className={classNames(styles.list, className)}
      style={{ ...style, height: height + headerHeight }}
      onScroll={event => setScrollTop(event.currentTarget.scrollTop)}
      {...rest}
    >
      {header}
      <div role="presentation" className={styles.rows} style={{ height: places * rowHeight }}>
        {drawn.map(place => (
          <div
            key={place}
            role="presentation"
            className={styles.row}
            style={{ top: place * rowHeight, height: rowHeight }}
          >
            {hasLine && place === similarFrom ? (
              <span aria-hidden="true" className={styles.similar}>
                Similar
              </span>
            ) : (
              renderRow(place - Number(hasLine && place > similarFrom))
            )}
          </div>
        ))}
      </div>
    </div>
  );
}
