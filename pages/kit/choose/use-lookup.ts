import {
  type ChangeEvent,
  type FocusEvent,
  type KeyboardEvent,
  type MouseEvent,
  type RefObject,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import { track } from '~/runtime/analytics/events';
import { isTouchMode } from '~/runtime/appearance/input-mode';
import { matchesJob } from '~/runtime/keyboard/key-press';
import { OPEN_CHOICES_EVENT, pressEnter } from '../keyboard/enter-navigation';
import { useFieldEvent } from '../keyboard/field-event';
import { isComposing } from '../keyboard/key-event';
import { CLOSE_LIST_EVENT } from '../keyboard/open-list';
import { isReturningToField } from '../keyboard/region-keys';
import { isSaveKey } from '../keyboard/save-keys';
import type { FoundOptions } from './close-matches';
import { cachedOptionIndex, type PickOption } from './fuzzy-search';
import { LOOKUP_ROWS } from './lookup-placement';
import type { LookupProps } from './lookup-props';
import { naturalRow } from './lookup-rows';
import { useMatches } from './matches';
import { keepsTypedNames, NAME_REFUSED_EVENT } from './unchosen-names';

interface LookupState {
  /** What the user has typed; null while the field shows its label. */
  readonly text: string | null;
  readonly open: boolean;
  /** The arrows were used while typing: the marked option holds in place of the one that the text means. */
  readonly navigated: boolean;
  /** The value of the option that arrows or pointer have marked. */
  readonly marked: string | null;
  /** Enter or a save came while the text meant nothing: the list says so. */
  readonly refused: boolean;
  /** The user has left the text behind without a choice: it stands over this value. */
  readonly leftOver: string | null;
}

const CLOSED: LookupState = {
  text: null,
  open: false,
  navigated: false,
  marked: null,
  refused: false,
  leftOver: null,
};

/** What a lookup does with keys and typing. The choice and its label belong to the caller. */
export function useLookup<Option extends PickOption>(
  props: LookupProps<Option>,
  input: RefObject<HTMLInputElement | null>,
  name: string,
) {
  const { options, value, label, loading = false, disabled = false, listOnRequest } = props;
  const [state, setState] = useState(CLOSED);
  // Another choice has come since the name was left, such as that of the next entry.
  if (state.leftOver !== null && state.leftOver !== value) setState(CLOSED);
  const { text, open, navigated } = state;
  const latest = useRef(props);
  const heldEnter = useRef(false);
  const escaped = useRef(false);
  const reentering = useRef(false);
  useLayoutEffect(() => {
    latest.current = props;
  });

  const rule = {
    freeText: props.onFreeText !== undefined,
    prefersMatch: Boolean(props.suggestBest) || listOnRequest !== undefined,
  };
  const typed = (text ?? '').trim();
  /** A name that can't stand for itself, and that nobody has chosen yet. */
  const isUnchosen = typed !== '' && !rule.freeText;
  const query = typed && (open || listOnRequest === undefined) ? typed : '';
  const matches = useMatches(options, query, { atOnce: navigated });
  const activeRow = open ? rowIn(matches.shown, matches.shownQuery) : -1;

  function rowIn(found: FoundOptions<Option>, searched: string): number {
    if (text !== null && !navigated) return naturalRow(found, searched, rule);
    return found.options.findIndex(option => option.value === state.marked);
  }

  function activeOption(found = matches.current()): Option | undefined {
    return found.options[matches.lags ? rowIn(found, query) : activeRow];
  }

  function openList(): void {
    if (disabled) return;
    if (text === null) {
      const only = options.length === 1 ? options[0] : undefined;
      const marked = options.find(option => option.value === value) ?? only;
      setState({ ...CLOSED, open: true, marked: marked?.value ?? null });
    } else {
      setState({ ...CLOSED, open: true, text });
    }
    props.onRefresh?.('open');
  }

  function takeOption(option: Option): void {
    // The choice counts at once: what comes next, such as the next field, must already see the new value.
    flushSync(() => {
      setState(CLOSED);
      props.onSelect(option);
    });
  }

  function takeAndAdvance(option: Option): void {
    takeOption(option);
    if (props.collects || !input.current || document.activeElement !== input.current) return;
    reentering.current = true;
    pressEnter(input.current);
    reentering.current = false;
  }

  /** The typed text stands for itself, or for no choice where the name was deleted. */
  function takeText(): void {
    setState(CLOSED);
    if (typed) props.onFreeText?.(typed);
    else if (isClearRequest()) props.onClear?.();
  }

  /**
   * Before a save: what stands in the field counts as chosen or typed, and the closed list lets the key through. False
   * for a name that nobody has: the entry would be saved under another one.
   */
  function settle(): boolean {
    const option = open && typed ? activeOption() : undefined;
    if (!option && isUnchosen) {
      refuse();
      return false;
    }
    if (option) takeOption(option);
    else flushSync(takeText);
    return true;
  }

  function refuse(): void {
    setState({ ...CLOSED, open: true, text, refused: true });
  }

  function leave(): void {
    if (isUnchosen && keepsTypedNames(input.current)) setState({ ...CLOSED, text, leftOver: value });
    else takeText();
  }

  function moveActive(step: number, floor: number): void {
    const found = matches.current();
    const from = matches.lags ? rowIn(found, query) : activeRow;
    const row = Math.max(floor, Math.min(from + step, found.options.length - 1));
    setState({ ...state, navigated: text !== null, marked: found.options[row]?.value ?? null });
  }

  function isClearRequest(): boolean {
    return props.onClear !== undefined && text !== null && !typed && Boolean(value || label);
  }

  function clearChoice(): void {
    props.onClear?.();
    setState({ ...CLOSED, open: listOnRequest === undefined });
    input.current?.focus();
  }

  function addNewFromText(): void {
    flushSync(() => {
      setState(CLOSED);
      if (typed) props.onFreeText?.(typed);
    });
    latest.current.onAddNew?.(typed);
  }

  function toggleList(): void {
    input.current?.focus();
    if (open) setState({ ...state, open: false });
    else openList();
  }

  function pointAt(row: number): void {
    setState({ ...state, navigated: text !== null, marked: matches.shown.options[row]?.value ?? null });
  }

  /** Whether the lookup has used the key itself. */
  function takesKey(event: KeyboardEvent<HTMLInputElement>): boolean {
    const { key } = event;
    if (props.onAddNew && !disabled && matchesJob(event, 'addNew')) {
      addNewFromText();
      return true;
    }
    if (isSaveKey(event)) {
      return !settle();
    }
    if ((key === 'ArrowDown' || key === 'ArrowUp') && !event.ctrlKey && !event.metaKey) {
      return takesArrow(key, event.altKey);
    }
    if (event.altKey || event.ctrlKey || event.metaKey) return false;
    switch (key) {
      case 'F2':
        if (open && text === null) setState(CLOSED);
        else openList();
        return true;
      case 'PageDown':
      case 'PageUp':
        if (open) moveActive(key === 'PageDown' ? LOOKUP_ROWS - 1 : 1 - LOOKUP_ROWS, 0);
        return open;
      case 'Enter':
        if (open) return enterInList();
        if (isUnchosen) openList();
        return isUnchosen || (!event.shiftKey && enterWhenEmpty());
      case 'Tab':
        return open && typed !== '' && tabInList(event.shiftKey);
      case 'Escape':
        return (open || text !== null) && cancel();
      default:
        return false;
    }
  }

  function takesArrow(key: 'ArrowDown' | 'ArrowUp', alt: boolean): boolean {
    if (open) {
      // Above the first row stands the typed name itself.
      moveActive(key === 'ArrowDown' ? 1 : -1, key === 'ArrowUp' && rule.freeText ? -1 : 0);
      return true;
    }
    const opens = key === 'ArrowDown' && (alt || (text !== null && listOnRequest === undefined));
    if (opens) openList();
    return opens;
  }

  function enterInList(): boolean {
    if (loading && typed) {
      heldEnter.current = true;
      return true;
    }
    const found = matches.current();
    if (typed && !found.close) {
      track('lookup_no_match', { list: name, query: typed, free_text: rule.freeText });
    }
    const option = activeOption(found);
    if (option) takeAndAdvance(option);
    else if (isClearRequest()) clearChoice();
    else if (rule.freeText) {
      flushSync(takeText);
      return false;
    } else if (typed) refuse();
    return true;
  }

  /** The choice may send the focus on by itself: then the browser must not do it once more. */
  function tabInList(goesBack: boolean): boolean {
    const option = activeOption();
    if (!option) return false;
    if (!goesBack) {
      takeAndAdvance(option);
      // Where Enter has nowhere to go, Tab still has.
      return document.activeElement !== input.current;
    }
    takeOption(option);
    if (document.activeElement !== input.current) input.current?.focus();
    return false;
  }

  function enterWhenEmpty(): boolean {
    const shut = text !== null || value || label || listOnRequest !== undefined || escaped.current;
    if (shut || reentering.current) return false;
    // A field for any name may stay empty: who just goes on doesn't mean the one name that happens to be known.
    if (rule.freeText && !props.mustChoose && options.length === 1) return false;
    return offerChoices();
  }

  /** Takes the only option, or shows them all; false when there are none. */
  function offerChoices(): boolean {
    const [only, second] = options;
    if (!only && !loading) return false;
    if (only && !second && !loading) takeAndAdvance(only);
    else openList();
    return true;
  }

  function cancel(): boolean {
    flushSync(() => setState(CLOSED));
    input.current?.select();
    escaped.current = true;
    return true;
  }

  const canKeepName = state.leftOver !== null && rule.freeText;
  const keepName = useEffectEvent(takeText);
  useEffect(() => {
    // A bill that becomes one for cash takes any name: the one that was left here without a choice now counts.
    if (canKeepName) keepName();
  }, [canKeepName]);

  // The name of a choice may come only once the field has the focus. It is selected then, too, so that typing replaces
  // it.
  const named = useRef(value);
  const selectLateName = useEffectEvent(() => {
    const isLate = named.current === value && text === null && document.activeElement === input.current;
    named.current = value;
    if (isLate) input.current?.select();
  });
  useLayoutEffect(() => {
    if (label) selectLateName();
  }, [label]);

  useFieldEvent(input, OPEN_CHOICES_EVENT, () => {
    if (props.mustChoose && !disabled && !value && !label && !open) offerChoices();
  });
  useFieldEvent(input, NAME_REFUSED_EVENT, refuse);
  useFieldEvent(input, CLOSE_LIST_EVENT, () =>
    flushSync(() => {
      if (isUnchosen) setState({ ...CLOSED, text, leftOver: value });
      else takeText();
    }),
  );

  useEffect(() => {
    if (loading || !heldEnter.current) return;
    heldEnter.current = false;
    setTimeout(() => {
      if (input.current && document.activeElement === input.current) pressEnter(input.current);
    });
  }, [loading, input]);

  const missedQuery = open && !loading && !matches.lags && !matches.shown.close ? query : '';
  useEffect(() => {
    if (missedQuery) latest.current.onRefresh?.('miss');
  }, [missedQuery]);

  const inputHandlers = {
    onKeyDown(event: KeyboardEvent<HTMLInputElement>) {
      if (isComposing(event)) return;
      if (!takesKey(event)) {
        latest.current.onKeyDown?.(event);
        return;
      }
      event.preventDefault();
      event.stopPropagation();
    },
    onChange(event: ChangeEvent<HTMLInputElement>) {
      escaped.current = false;
      heldEnter.current = false;
      const opens = !open && listOnRequest === undefined;
      setState({ ...CLOSED, open: open || opens, text: event.target.value });
      if (opens) props.onRefresh?.('open');
    },
    onFocus(event: FocusEvent<HTMLInputElement>) {
      if (!isReturningToField()) escaped.current = false;
      // A text is typed here already only when the window has come back to the front: its caret stays.
      if (text === null) event.target.select();
      // A long list is indexed now, so that the first letter needn't wait for it.
      setTimeout(() => cachedOptionIndex(options));
      props.onFocus?.(event);
    },
    onBlur(event: FocusEvent<HTMLInputElement>) {
      heldEnter.current = false;
      // Another window that comes to the front doesn't make the user leave the field.
      if (document.activeElement !== event.target) leave();
      props.onBlur?.(event);
    },
    onClick(event: MouseEvent<HTMLInputElement>) {
      if (isTouchMode() && !open && listOnRequest === undefined) openList();
      props.onClick?.(event);
    },
  };

  return {
    open,
    activeRow,
    found: matches.shown,
    typedText: text,
    isUnchosen,
    isRefused: state.refused,
    keepsTyping: rule.freeText && rule.prefersMatch,
    inputHandlers,
    takeOption,
    clearChoice,
    addNewFromText,
    toggleList,
    pointAt,
  };
}
