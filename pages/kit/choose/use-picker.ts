/*
 * Holds the search text and the marked option of a picker, and turns key presses into moves,
 * choices or leaving. A key first goes to leaves, then to the wait for a loading list, and last to
 * pickerKeyStep; the order matters, since each may end the handling. Choices by key or pointer
 * meet in choose, which checks whether choosing is possible. An Enter pressed during loading is
 * remembered in a ref and carried out when the options have come.
 */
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
import { isSaveKey } from '../keyboard/save-keys';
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
  // A value, not a row number, so that the mark stays with its option when the matches change
  // places.
  const [activeValue, setActiveValue] = useState(value ?? null);
  /** The name with which the user wanted to leave, though nobody has it. */
  const [refusedName, setRefusedName] = useState('');
  // An Enter that waits for the options. Typing, leaving the box or the end of loading clears it.
  const heldEnter = useRef(false);
  const composing = useRef(false);
  const matches = useMatches(options, query, { keepOrder: props.preserveOrder ?? false });
  const unavailable = disabled || loading || Boolean(props.error);
  const active = activeOption(matches.shown, activeValue);

  function choose(option: Option, byKey = false): void {
    // The one gate for all choices: rows can still be clicked in a disabled picker, and an input
    // method may be in the middle of a word.
    if (unavailable || composing.current || option.disabled) return;
    setActiveValue(option.value);
    onSelect(option, byKey);
  }

  /** Whether the key has led on from the field, or was kept from it. */
  function leaves(event: KeyboardEvent): boolean {
    // Shift isn't checked, so Shift+Tab leaves in the same way.
    const isTab = event.key === 'Tab' && !event.altKey && !event.ctrlKey && !event.metaKey;
    const typed = query.trim();
    // Where no name was typed, Tab goes on through the dialog.
    if (!props.onLeave || isComposing(event) || !(isSaveKey(event) || (isTab && typed))) return false;
    // Asks for the matches of the present text, since the drawn list may lag behind fast typing.
    const option = typed && !unavailable ? activeOption(matches.current(), activeValue) : undefined;
    // A typed name without an option holds the key back, so nothing is saved or left under a name
    // that nobody has. While loading or disabled this happens without a message, as it isn't known
    // yet whether the name exists.
    if (typed && !option) {
      event.preventDefault();
      event.stopPropagation();
      if (!unavailable) setRefusedName(typed);
    } else props.onLeave(event, option);
    return true;
  }

  function pressKey(event: KeyboardEvent): void {
    if (leaves(event)) return;
    const enters = event.key === 'Enter' && !isComposing(event) && !hasModifier(event);
    // Only a typed search is worth waiting for. Enter in an empty box goes on to pickerKeyStep.
    if (enters && loading && !disabled && !props.error && query.trim()) {
      event.preventDefault();
      heldEnter.current = true;
      return;
    }
    const view = { found: matches.current(), activeValue, query, unavailable, pageSize: visibleRows() };
    const step = pickerKeyStep(event, view);
    if (!step) return;
    event.preventDefault();
    // A step either chooses its option or only moves the mark to it, as arrows do.
    if (step.option && step.chooses) choose(step.option, true);
    else if (step.option) setActiveValue(step.option.value);
  }

  const releaseEnter = useEffectEvent(() => {
    const option =
      heldEnter.current && query.trim() ? activeOption(matches.current(), activeValue) : undefined;
    // Cleared even when no option was found, so that a later load can't choose by surprise.
    heldEnter.current = false;
    if (option) choose(option, true);
  });
  useEffect(() => {
    // A choice is taken up at once, which React can't do while it draws.
    if (!loading) queueMicrotask(() => releaseEnter());
  }, [loading]);

  // The search box takes the focus before the next key can arrive.
  useLayoutEffect(() => {
    if (autoFocus) search.current?.focus();
  }, [autoFocus, search]);

  const inputHandlers = {
    value: query,
    onChange({ target }: { target: HTMLInputElement }) {
      heldEnter.current = false;
      setRefusedName('');
      setQuery(target.value);
      // The old mark belonged to the old text; a new search starts without one.
      setActiveValue(null);
    },
    onKeyDown: pressKey,
    onBlur() {
      // Otherwise a list that loads late would choose for a user who has already gone elsewhere.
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
    refusedName,
    choose,
    inputHandlers,
  };
}
