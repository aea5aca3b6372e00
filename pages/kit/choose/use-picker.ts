import {
  type KeyboardEvent,
  type RefObject,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { hasModifier, isComposing } from '../keyboard/key-event';
import type { PickOption } from './fuzzy-search';
import { useMatches } from './matches';
import { activeOption, pickerKeyStep } from './picker-keys';
import type { VirtualizedPickerProps } from './picker-props';

/** What a picker does with typing and keys. */
export function usePicker<Option extends PickOption>(
  props: VirtualizedPickerProps<Option>,
  search: RefObject<HTMLInputElement | null>,
  visibleRows: () => number,
) {
  const { options, value, loading = false, disabled = false, autoFocus = true, onSelect } = props;
  const [query, setQuery] = useState(props.initialQuery ?? '');
  const [activeValue, setActiveValue] = useState(value ?? null);
  const heldEnter = useRef(false);
  const composing = useRef(false);
  const matches = useMatches(options, query, { keepOrder: props.preserveOrder ?? false });
  const unavailable = disabled || loading || Boolean(props.error);
  const active = activeOption(matches.shown, activeValue);

  function choose(option: Option): void {
    if (unavailable || composing.current || option.disabled) return;
    setActiveValue(option.value);
    onSelect(option);
  }

  function pressKey(event: KeyboardEvent): void {
    const enters = event.key === 'Enter' && !isComposing(event) && !hasModifier(event);
    if (enters && loading && !disabled && !props.error && query.trim()) {
      event.preventDefault();
      heldEnter.current = true;
      return;
    }
    const view = { found: matches.current(), activeValue, query, unavailable, pageSize: visibleRows() };
    const step = pickerKeyStep(event, view);
    if (!step) return;
    event.preventDefault();
    if (step.option && step.chooses) choose(step.option);
    else if (step.option) setActiveValue(step.option.value);
  }

  const releaseEnter = useEffectEvent(() => {
    const option =
      heldEnter.current && query.trim() ? activeOption(matches.current(), activeValue) : undefined;
    heldEnter.current = false;
    if (option) choose(option);
  });
  useEffect(() => {
    if (!loading) releaseEnter();
  }, [loading]);

  // Before the next key can arrive.
  useLayoutEffect(() => {
    if (autoFocus) search.current?.focus();
  }, [autoFocus, search]);

  const inputHandlers = {
    value: query,
    onChange({ target }: { target: HTMLInputElement }) {
      heldEnter.current = false;
      setQuery(target.value);
      setActiveValue(null);
    },
    onKeyDown: pressKey,
    onBlur() {
      heldEnter.current = false;
    },
    onCompositionStart() {
      composing.current = true;
    },
    onCompositionEnd() {
      composing.current = false;
    },
  };

  return {
    found: matches.shown,
    lags: matches.lags,
    activeRow: active ? matches.shown.options.indexOf(active) : -1,
    unavailable,
    choose,
    inputHandlers,
  };
}
