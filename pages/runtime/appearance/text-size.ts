import { useSyncExternalStore } from 'react';
import { storedChoice } from './stored-choice';
import { applyTextSize, TEXT_SIZE_KEY, TEXT_SIZES, type TextSizeChoice, type TextSizeId } from './text-sizes';

export { TEXT_SIZES, type TextSizeChoice, type TextSizeId } from './text-sizes';

let measuredScale: number | null = null;

const store = storedChoice<TextSizeId>({
  key: TEXT_SIZE_KEY,
  choices: TEXT_SIZES,
  fallback: 'normal',
  apply: id => {
    applyTextSize(id);
    measuredScale = null;
  },
});

export const storedTextSize = store.read;
export const setTextSize = store.choose;

/** The size that suits a screen of this width: Huge on one 1920 pixels wide, and in proportion. */
export function recommendedTextSize(screenWidth: number): TextSizeId {
  const target = (225 * screenWidth) / 1920;
  let nearest: TextSizeChoice = TEXT_SIZES[0];
  for (const size of TEXT_SIZES) {
    if (Math.abs(size.percent - target) < Math.abs(nearest.percent - target)) nearest = size;
  }
  return nearest.id;
}

/** The root font size as a multiple of the usual 16 pixels. */
export function textScale(): number {
  if (typeof document === 'undefined') return 1;
  measuredScale ??= (Number.parseFloat(getComputedStyle(document.documentElement).fontSize) || 16) / 16;
  return measuredScale;
}

/** Rows grow by this, more slowly than the text in them, so that a large text still leaves many rows. */
export function compactScale(): number {
  const scale = textScale();
  return Math.max((1 + scale) / 2, (scale * 13) / 18);
}

export function useTextSize(): TextSizeId {
  return useSyncExternalStore(store.subscribe, storedTextSize, () => 'normal' as const);
}

export function useTextScale(): number {
  return useSyncExternalStore(store.subscribe, textScale, () => 1);
}

export function useCompactScale(): number {
  return useSyncExternalStore(store.subscribe, compactScale, () => 1);
}
