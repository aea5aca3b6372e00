import { type RefObject, useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { onLineWanted } from './grid-cells';

/** Lines drawn beyond each edge of the view, and the step in which the drawn part follows it. */
const MARGIN = 4;
/** Lines drawn around the one under the focus, wherever the view is: keys go on to them. */
const REACH = 2;

interface GridView {
  /** In pixels. */
  height: number;
  rowHeight: number;
}

/**
 * The places of the lines that are drawn. Hundreds of rows of fields would slow down every key, so only those in
 * view are there, and those that Tab, Enter or an arrow can reach from anywhere.
 */
export function useNearLines(
  box: RefObject<HTMLElement | null>,
  ids: readonly string[],
  { height, rowHeight }: GridView,
) {
  const [first, setFirst] = useState(0);
  const [active, setActive] = useState('');
  useEffect(() => {
    const scrolled = box.current;
    if (!scrolled) return;
    const follow = () => setFirst(Math.floor(scrolled.scrollTop / rowHeight / MARGIN) * MARGIN);
    follow();
    scrolled.addEventListener('scroll', follow, { passive: true });
    return () => scrolled.removeEventListener('scroll', follow);
  }, [box, rowHeight]);
  useEffect(() => onLineWanted(line => flushSync(() => setActive(line))), []);

  const last = first + Math.ceil(height / rowHeight) + MARGIN;
  const focused = ids.indexOf(active);
  const isNear = (place: number) =>
    (place >= first - MARGIN && place <= last + MARGIN) ||
    (focused >= 0 && Math.abs(place - focused) <= REACH) ||
    place === 0 ||
    place >= ids.length - REACH;
  return { near: [...ids.keys()].filter(isNear), setActive };
}
