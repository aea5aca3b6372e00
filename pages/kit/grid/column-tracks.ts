import type { CSSProperties } from 'react';

// Widths of columns as tracks of a CSS grid: a length such as "8rem", or "minmax(14rem, 1fr)", which stretches.

const LEAST_REM = /^minmax\(\s*([\d.]+)rem/;
const PHONE_MOST_LEAST_REM = 9;
const PHONE_MOST_REM = 7.5;

export function isStretching(track: string): boolean {
  return track.includes('minmax(') || /\dfr\b/.test(track);
}

/** A stretching track counts by its least width. */
export function sumColumnWidths(tracks: readonly string[]): string {
  const rem = tracks.reduce((sum, track) => sum + leastRem(track), 0);
  return `${Number(rem.toFixed(4))}rem`;
}

function leastRem(track: string): number {
  return Number.parseFloat(LEAST_REM.exec(track)?.[1] ?? track) || 0;
}

/** What a digit of a total takes, and what stands around it. */
const TOTAL_DIGIT_REM = 0.4;
const CELL_PADDING_REM = 0.8;

/** A sum may be longer than all that it is made of, and is never cut. */
export function withRoomFor(track: string, total: unknown): string {
  if (typeof total !== 'string' || isStretching(track)) return track;
  const needed = total.length * TOTAL_DIGIT_REM + CELL_PADDING_REM;
  return needed > leastRem(track) ? `${Number(needed.toFixed(2))}rem` : track;
}

/** Holds the first `count` tracks at the left edge while the table scrolls sideways. */
export function stickyLeftStyles(tracks: readonly string[], count: number): (CSSProperties | undefined)[] {
  return tracks.map((_, index) =>
    index < count ? { position: 'sticky', left: sumColumnWidths(tracks.slice(0, index)) } : undefined,
  );
}

/** Holds the last `count` tracks at the right edge; the first of them shows that columns go on beneath it. */
export function stickyRightStyles(tracks: readonly string[], count: number): (CSSProperties | undefined)[] {
  const first = tracks.length - count;
  return tracks.map((_, index) => {
    if (index < first) return undefined;
    const style = { position: 'sticky', right: sumColumnWidths(tracks.slice(index + 1)) } as const;
    return index === first ? { ...style, boxShadow: 'var(--more-columns)' } : style;
  });
}

/** A stretching track may start no wider than 9rem on a phone. */
export function capMinmaxWidth(track: string): string {
  return leastRem(track) > PHONE_MOST_LEAST_REM
    ? track.replace(LEAST_REM, `minmax(${PHONE_MOST_LEAST_REM}rem`)
    : track;
}

export function capPhoneWidth(track: string): string {
  if (isStretching(track)) return capMinmaxWidth(track);
  return leastRem(track) > PHONE_MOST_REM ? `${PHONE_MOST_REM}rem` : track;
}
