/**
 * Lists the text sizes and sets the chosen one as the root's font size, so that lengths in rem
 * grow with it. The ids are what the device stores, so a renamed id makes a stored choice unknown.
 */
export const TEXT_SIZE_KEY = 'zarvo-text-size';

/** `percent` is the root font size in percent of the browser's own. */
export const TEXT_SIZES = [
  { id: 'normal', label: 'Normal', percent: 100 },
  { id: 'large', label: 'Large', percent: 125 },
  { id: 'larger', label: 'Larger', percent: 150 },
  { id: 'extra-large', label: 'Extra large', percent: 187.5 },
  { id: 'huge', label: 'Huge', percent: 225 },
  { id: 'huge-2', label: 'Huge 2', percent: 262.5 },
  { id: 'huge-3', label: 'Huge 3', percent: 300 },
  { id: 'huge-4', label: 'Huge 4', percent: 375 },
  { id: 'huge-5', label: 'Huge 5', percent: 450 },
] as const;

export type TextSizeChoice = (typeof TEXT_SIZES)[number];
export type TextSizeId = TextSizeChoice['id'];

export function applyTextSize(id: TextSizeId): void {
  const percent = TEXT_SIZES.find(size => size.id === id)?.percent ?? 100;
  // At 100 percent the inline style is removed and the root falls back to its usual size; "huge"
  // writes 225%.
  document.documentElement.style.fontSize = percent === 100 ? '' : `${percent}%`;
}
