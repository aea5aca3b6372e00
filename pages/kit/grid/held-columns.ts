import { type CSSProperties, type RefObject, useLayoutEffect } from 'react';
import { leastWidthRem } from './column-tracks';

/** What each cell of a column gets that stays in sight while the table scrolls sideways. */
export interface HeldCell {
  /** Held at the left edge, or as a figure at whichever edge it would leave the window. */
  'data-held': 'start' | 'figure';
  style: CSSProperties;
}

/**
 * The least width that the held columns leave open. Held at both edges, those of a narrow table would leave no way
 * through for the others.
 */
const LEAST_OPEN_REM = 8;

/**
 * The cells that are held: those of the first `leading` tracks, and of the figures in these places as far as there is
 * room, the last ones first.
 */
export function heldCells(
  tracks: readonly string[],
  leading: number,
  figures: readonly number[],
  boxRem: number,
): (HeldCell | undefined)[] {
  const widthOf = (places: readonly number[]) => leastWidthRem(places.map(place => tracks[place] ?? ''));
  const before = (place: number) => leastWidthRem(tracks.slice(0, place));
  const staying = figures.filter(
    (place, index) =>
      place >= leading && before(leading) + widthOf(figures.slice(index)) + LEAST_OPEN_REM <= boxRem,
  );
  const after = (place: number) => widthOf(staying.filter(other => other > place));
  return tracks.map((_, place) => {
    if (place < leading) return { 'data-held': 'start', style: lengths({ left: before(place) }) };
    if (!staying.includes(place)) return undefined;
    const neighbour = staying.findLast(other => other < place);
    return {
      'data-held': 'figure',
      style: lengths({
        left: before(leading) + widthOf(staying.filter(other => other < place)),
        right: after(place),
        start: before(place),
        end: before(place + 1),
        from: neighbour === undefined ? 0 : before(neighbour + 1) + after(neighbour),
      }),
    };
  });
}

function lengths(rems: Record<string, number>): CSSProperties {
  return Object.fromEntries(
    Object.entries(rems).map(([name, rem]) => [`--${name}`, `${+rem.toFixed(4)}rem`]),
  );
}

/**
 * Lets no cell stick while only keys are used. Every cell that sticks is a layer of the browser's, and each key pays
 * for all of them. Keys move nothing sideways, though: until the pointer does, the cells simply stand where they would
 * stick.
 */
export function useHeldByKeys(box: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const element = box.current;
    if (!element) return;
    const follow = () => element.style.setProperty('--scrolled', `${element.scrollLeft}px`);
    const hold = () => element.setAttribute('data-by-keys', '');
    const release = () => element.removeAttribute('data-by-keys');
    const listening = new AbortController();
    const options = { passive: true, capture: true, signal: listening.signal };
    element.addEventListener('scroll', follow, options);
    element.addEventListener('keydown', hold, options);
    for (const moved of ['pointermove', 'pointerdown', 'wheel']) {
      element.addEventListener(moved, release, options);
    }
    return () => listening.abort();
  }, [box]);
}
