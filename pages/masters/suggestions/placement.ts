const MARGIN_PX = 8;
const ROW_REM = 1.75;
const LEAST_WIDTH_REM = 18;
const MOST_HEIGHT_REM = 16;

export interface SuggestionSpace {
  field: Pick<DOMRect, 'top' | 'bottom' | 'left' | 'width'>;
  windowWidth: number;
  windowHeight: number;
  remPx: number;
  entries: number;
}

/** Places the list under its field, or above it where it wouldn't fit, and never over the window's edge. */
export function placeSuggestions({ field, windowWidth, windowHeight, remPx, entries }: SuggestionSpace) {
  const width = Math.min(windowWidth - 2 * MARGIN_PX, Math.max(LEAST_WIDTH_REM * remPx, field.width));
  const left = Math.max(MARGIN_PX, Math.min(field.left, windowWidth - MARGIN_PX - width));
  const height = Math.min(Math.max(entries, 1) * ROW_REM, MOST_HEIGHT_REM) * remPx;
  const fits = windowHeight - field.bottom >= height + MARGIN_PX;
  return { width, left, ...(fits ? { top: field.bottom } : { bottom: windowHeight - field.top }) };
}
