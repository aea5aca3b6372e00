import { hasModifier, isOpenKey, type KeyEvent } from '../keyboard/key-event';
import type { FoundOptions } from './close-matches';
import type { PickOption } from './fuzzy-search';

interface PickerStep<Option> {
  /** The option to make active; null leaves everything as it is. */
  readonly option: Option | null;
  readonly chooses: boolean;
}

interface PickerView<Option> {
  readonly found: FoundOptions<Option>;
  readonly activeValue: string | null;
  readonly query: string;
  readonly unavailable: boolean;
  readonly pageSize?: number;
}

const NOTHING = { option: null, chooses: false };

/** What a key in the search box does to the list; null when the key is the search box's own. */
export function pickerKeyStep<Option extends PickOption>(
  event: KeyEvent,
  { found, activeValue, query, unavailable, pageSize = 8 }: PickerView<Option>,
): PickerStep<Option> | null {
  if (!isOpenKey(event) || hasModifier(event)) return null;
  const { key } = event;
  if (key === 'Enter' && unavailable) return NOTHING;
  const page = Math.max(1, Math.floor(pageSize));
  const steps: Readonly<Record<string, number>> = {
    Enter: 0,
    ArrowDown: 1,
    ArrowUp: -1,
    PageDown: page,
    PageUp: -page,
    // While a text is typed, Home and End move its caret and not the choice.
    ...(query === '' && { Home: Number.NEGATIVE_INFINITY, End: Number.POSITIVE_INFINITY }),
  };
  const step = steps[key];
  if (step === undefined || unavailable) return null;

  const active = activeOption(found, activeValue);
  if (key === 'Enter') return active ? { option: active, chooses: true } : NOTHING;
  const enabled = found.options.filter(option => !option.disabled);
  const row = Math.max(0, Math.min((active ? enabled.indexOf(active) : -1) + step, enabled.length - 1));
  return { option: enabled[row] ?? null, chooses: false };
}

/** The enabled option with the value, else the first close match that can be chosen. */
export function activeOption<Option extends PickOption>(
  { options, close }: FoundOptions<Option>,
  value: string | null,
): Option | undefined {
  return (
    options.find(option => option.value === value && !option.disabled) ??
    options.find((option, row) => row < close && !option.disabled)
  );
}

/** The options with the current value first when they lack it. */
export function withCurrentOption(
  options: readonly PickOption[],
  value: string,
  label?: string,
): readonly PickOption[] {
  if (!value || options.some(option => option.value === value)) return options;
  return [{ value, label: label ?? value }, ...options];
}

export function toggleValue(values: readonly string[], value: string): string[] {
  return values.includes(value) ? values.filter(other => other !== value) : [...values, value];
}
