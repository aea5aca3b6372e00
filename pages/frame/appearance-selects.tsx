/*
 * Two drop-downs, one for the colour theme and one for the text size. Each reads its present value
 * from a runtime hook and hands a new choice straight to the matching setter, so neither keeps
 * state of its own.
 */
import { Select } from '~/kit/fields/select';
import { recommendedTextSize, setTextSize, TEXT_SIZES, useTextSize } from '~/runtime/appearance/text-size';
import { setTheme, THEMES, useTheme } from '~/runtime/appearance/theme';

// The choices of theme and text size, for pages without open books: these don't reach the settings screens.

interface AppearanceSelectProps {
  className?: string | undefined;
}

const THEME_OPTIONS = THEMES.map(({ id, label }) => ({ value: id, label }));

export function ThemeSelect({ className }: AppearanceSelectProps) {
  return (
    <Select
      aria-label="Colours"
      title="Colours"
      data-enter-skip=""
      className={className}
      options={THEME_OPTIONS}
      value={useTheme()}
      onValueChange={setTheme}
    />
  );
}

export function TextSizeSelect({ className }: AppearanceSelectProps) {
  // Goes by the width of the whole screen, not of the window, so resizing the window doesn't
  // change which size is marked as recommended.
  const recommended = recommendedTextSize(window.screen.width);
  return (
    <Select
      aria-label="Text size"
      title="Text size"
      data-enter-skip=""
      className={className}
      options={TEXT_SIZES.map(({ id, label }) => ({
        value: id,
        label: `Text ${label}${id === recommended ? ' (recommended)' : ''}`,
      }))}
      value={useTextSize()}
      onValueChange={setTextSize}
    />
  );
}
