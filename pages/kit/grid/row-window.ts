import { type RefObject, useEffect, useLayoutEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { useCompactScale } from '~/runtime/appearance/text-size';
import { useAfterNavigation } from '~/runtime/navigation/after-navigation';

/** Rows drawn above and below those in view, so that a quick scroll finds them. */
const SPARE_ROWS = 6;
/** The drawn rows follow the scrolling only once more rows than these have gone past. */
const LAG_ROWS = 3;

const ROW_HEIGHT_PX = 24;

interface RowWindow {
  /** The places of the drawn rows in the order of their slots: a row that takes another's slot moves no element. */
  drawn: readonly number[];
  /**
   * How many are drawn at once: a row that leaves the window makes room for one that comes in. An even number,
   * so that the new row has the band of the old one.
   */
  slots: number;
}

interface Rows {
  count: number;
  /** The place of the row to keep in view; -1 without rows. */
  current: number;
  rowHeight: number;
}

/** The height of a line of text in the chosen text size. */
export function useRowHeight(): number {
  return Math.round(ROW_HEIGHT_PX * useCompactScale());
}

/** Which rows of equal height to draw in a box that scrolls between its titles and totals. */
export function useRowWindow(
  box: RefObject<HTMLElement | null>,
  boxHeight: number,
  { count, current, rowHeight }: Rows,
): RowWindow {
  const inView = Math.ceil(boxHeight / rowHeight);
  const [top, setTop] = useState(0);
  const [followed, setFollowed] = useState(current);
  if (current !== followed) {
    // The rows to which the scrolling below leads are drawn at once, and not a frame later.
    setFollowed(current);
    setTop(Math.max(0, Math.min(current, Math.max(top, current - inView))));
  }

  useLayoutEffect(() => {
    const element = box.current;
    if (!element) return;
    // The rows are drawn within the frame that scrolls: a frame later the list would be seen empty.
    const follow = () => {
      const row = Math.floor(element.scrollTop / rowHeight);
      flushSync(() => setTop(drawn => (Math.abs(row - drawn) > LAG_ROWS ? row : drawn)));
    };
    element.addEventListener('scroll', follow, { passive: true });
    return () => element.removeEventListener('scroll', follow);
  }, [box, rowHeight]);

  const showCurrent = () => {
    if (box.current && current >= 0) showRow(box.current, current, rowHeight);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: more rows or another height may hide the current row.
  useLayoutEffect(showCurrent, [box, current, count, rowHeight, boxHeight]);
  useAfterNavigation(showCurrent);

  const slots = 2 * Math.ceil(inView / 2 + SPARE_ROWS);
  const start = Math.max(0, Math.min(top - SPARE_ROWS, count - slots));
  const drawn = Array.from(
    { length: Math.min(count, slots) },
    (_, slot) => Math.ceil((start - slot) / slots) * slots + slot,
  );
  return { drawn, slots };
}

/** A scrollbar that came stays, or the columns would move under whoever types into Find. */
export function useLastingScrollbar(box: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const element = box.current;
    if (!element || element.style.overflowY) return;
    if (element.scrollHeight > element.clientHeight) element.style.overflowY = 'scroll';
  });
}

/** The height of the box that shows rows: titles and totals keep theirs. */
export function rowsHeight(box: HTMLElement): number {
  const held = [...box.children].filter(part => !part.matches('[role$=grid]'));
  return box.clientHeight - held.reduce((sum, part) => sum + part.clientHeight, 0);
}

/** Scrolls by no more than brings the row into view. */
function showRow(box: HTMLElement, index: number, rowHeight: number): void {
  const top = index * rowHeight;
  const lowest = top + rowHeight - rowsHeight(box);
  if (box.scrollTop > top) box.scrollTop = top;
  else if (box.scrollTop < lowest) box.scrollTop = lowest;
}
