import { storedId } from './stored-choice';
import { applyTextSize, TEXT_SIZE_KEY, TEXT_SIZES } from './text-sizes';
import { applyTheme, THEME_KEY, THEMES } from './themes';
import { coarsePointer, keyboardSeen, markTouchMode, viewportContent } from './touch-device';

// The build makes a small script of this file and writes it into the document's head. It runs before the first
// paint, so that a dark theme or a large text never flashes the usual look. One step that fails leaves the
// others to run.

const steps = [
  () => document.querySelector('meta[name=viewport]')?.setAttribute('content', viewportContent()),
  () => applyTheme(storedId(THEME_KEY, THEMES) ?? 'auto'),
  () => applyTextSize(storedId(TEXT_SIZE_KEY, TEXT_SIZES) ?? 'normal'),
  () => {
    const isStrip = new URLSearchParams(location.search).has('desktopShell');
    document.documentElement.toggleAttribute('data-strip', isStrip);
  },
  () => markTouchMode(coarsePointer().matches && !keyboardSeen()),
];

export function bootAppearance(): void {
  for (const step of steps) {
    try {
      step();
    } catch {
      // The look stays as it is where this step fails.
    }
  }
}
