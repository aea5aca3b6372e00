import { type RefObject, useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { onLineWanted } from './grid-cells';

/** How many lines are drawn beyond each edge of the view, and in what steps the drawn part follows it. */
const MARGIN = 4;
/** How many lines are drawn around the one under the focus, wherever the view is: keys go on to them. */
const REACH = 2;

interface GridView {
  /** The height of the view in pixels. */
  height: number;
  rowHeight: number;
}

/**
 * The places of the lines that are drawn. Hundreds of rows of fields would slow down every key. So only those lines are
 * there that are in view, that Tab, Enter or an arrow can reach from anywhere, or that hold a name which nobody has
 * chosen: it would be lost with its field.
 */
export function useNearLines(
  box: RefObject<HTMLElement | null>,
  ids: readonly string[],
  { height, rowHeight }: GridView,
) {
  const [first, setFirst] = useState(0);
  const [active, setActive] = useState('');
  const [unsettled, setUnsettled] = useState<readonly string[]>([]);
  useEffect(() => {
    const scrolled = box.current;
    if (!scrolled) return;
    const follow = () => {
      setFirst(Math.floor(scrolled.scrollTop / rowHeight / MARGIN) * MARGIN);
      const left = linesWithUnchosenNames(scrolled);
      setUnsettled(before => (before.length || left.length ? left : before));
    };
    follow();
    scrolled.addEventListener('scroll', follow, { passive: true });
    return () => scrolled.removeEventListener('scroll', follow);
  }, [box, rowHeight]);
  useEffect(() => onLineWanted(line => flushSync(() => setActive(line))), []);

  const last = first + Math.ceil(height / rowHeight) + MARGIN;
  const focused = ids.indexOf(active);
  const waiting = new Set(unsettled.map(line => ids.indexOf(line)));
  const isNear = (place: number) =>
    waiting.has(place) ||
    (place >= first - MARGIN && place <= last + MARGIN) ||
    (focused >= 0 && Math.abs(place - focused) <= REACH) ||
    place === 0 ||
    place >= ids.length - REACH;
  return { near: [...ids.keys()].filter(isNear), setActive };
}

function linesWithUnchosenNames(box: Element): string[] {
  const lines = box.querySelectorAll<HTMLElement>('[data-line]:has([data-unchosen])');
  return [...lines].map(({ dataset }) => dataset.line ?? '');
}
