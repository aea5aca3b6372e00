import type { CSSProperties } from 'react';

// Widths of columns as tracks of a CSS grid: a length such as "8rem", or "minmax(14rem, 1fr)", which stretches.

const LEAST_REM = /^minmax\(\s*([\d.]+)rem/;
const MOST_REM = /,\s*([\d.]+)rem\)$/;
const PHONE_MOST_LEAST_REM = 9;
const PHONE_MOST_REM = 7.5;

export function isStretching(track: string): boolean {
  return track.includes('minmax(') || /\dfr\b/.test(track);
}

/** A stretching track counts by its least width. */
export function leastWidthRem(tracks: readonly string[]): number {
  return tracks.reduce((sum, track) => sum + leastRem(track), 0);
}

export function sumColumnWidths(tracks: readonly string[]): string {
  return `${Number(leastWidthRem(tracks).toFixed(4))}rem`;
}

/** What a track takes where there is room; none for one without an end. */
export function mostWidthRem(track: string): number {
  return isStretching(track) ? Number(MOST_REM.exec(track)?.[1] ?? 0) : leastRem(track);
}

function leastRem(track: string): number {
  return Number.parseFloat(LEAST_REM.exec(track)?.[1] ?? track) || 0;
}

/** The width of characters in bold, in which they are widest. */
const DIGIT_REM = 0.51;
const POINT_REM = 0.25;
const LETTER_REM = 0.6;
const CELL_PADDING_REM = 0.8;
/** Totals stand in narrower letters than lines. */
const TOTAL_SHARE = 0.9;

function figureRem(text: string): number {
  return [...text].reduce((sum, letter) => {
    if (/\d/.test(letter)) return sum + DIGIT_REM;
    return sum + (/[.,\s]/.test(letter) ? POINT_REM : LETTER_REM);
  }, 0);
}

/** The width of a title's letters, which are smaller. */
const TITLE_LETTERS: readonly (readonly [letters: RegExp, rem: number])[] = [
  [/[fijlrtI\s.,()/-]/, 0.26],
  [/[mwMW%]/, 0.64],
  [/[A-Z]/, 0.5],
];
const TITLE_LETTER_REM = 0.42;

function titleRem(title: string): number {
  const remOf = (letter: string) => TITLE_LETTERS.find(([letters]) => letters.test(letter))?.[1];
  return [...title].reduce((sum, letter) => sum + (remOf(letter) ?? TITLE_LETTER_REM), 0);
}

function totalRem(total: unknown): number {
  return typeof total === 'string' ? figureRem(total) * TOTAL_SHARE : 0;
}

/** Whether a total needs narrow letters to stand in its column. */
export function isCramped(total: unknown, track = ''): boolean {
  return typeof total === 'string' && figureRem(total) + CELL_PADDING_REM > leastRem(track);
}

/** The room that a column of figures can't do without, when this is the longest one. */
export function figureRoomRem(longest: string, total: unknown): number {
  return Math.max(figureRem(longest), totalRem(total)) + CELL_PADDING_REM;
}

export function titleRoomRem(title: string): number {
  return titleRem(title) + CELL_PADDING_REM;
}

/**
 * The track with at least this room: no figure and no title is cut, and a sum may be longer than all that it is made
 * of.
 */
export function withRoomFor(track: string, roomRem: number): string {
  return !isStretching(track) && roomRem > leastRem(track) ? `${Number(roomRem.toFixed(2))}rem` : track;
}

/** A track that gives up what the column has beyond this room, as far as the others need it. */
export function narrowing(track: string, roomRem: number): string {
  if (roomRem >= leastRem(track)) return track;
  const least = `minmax(${Number(roomRem.toFixed(2))}rem`;
  return LEAST_REM.test(track) ? track.replace(LEAST_REM, least) : `${least}, ${track})`;
}

/** Holds the first `count` tracks at the left edge while the table scrolls sideways. */
export function stickyLeftStyles(tracks: readonly string[], count: number): (CSSProperties | undefined)[] {
  return tracks.map((_, index) =>
    index < count ? { position: 'sticky', left: sumColumnWidths(tracks.slice(0, index)) } : undefined,
  );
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
