import { formatDate } from '@zarvo/values/format';
import {
  type ChangeEvent,
  type ClipboardEvent,
  type KeyboardEvent,
  type MouseEvent,
  type PointerEvent,
  type RefObject,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { flushSync } from 'react-dom';
import { isTouchMode } from '~/runtime/appearance/input-mode';
import { workingDate, workingYear } from '~/runtime/working-date';
import { isEditingField, startFieldEditing } from '../../keyboard/field-editing';
import { isComposing } from '../../keyboard/key-event';
import { TypeAhead } from '../../keyboard/type-ahead';
import { maskText, NO_PARTS, partsOf, readMask, type Segment, segmentAt, segmentRange } from './date-mask';
import { complete, type DateEdit, editSegment } from './segment-editing';
import {
  type DatedWhen,
  dateOfUsualDays,
  dayOf,
  keepsYear,
  lastTypedPart,
  pastDay,
  typedDate,
} from './typed-date';

/** Keys that leave what has been typed as it is. Tab commits by leaving the field. */
const IDLE_KEYS = new Set('Tab Shift Control Alt AltGraph Meta CapsLock NumLock ScrollLock Fn'.split(' '));

interface DateTyping {
  value: string;
  required: boolean;
  /** The field is enabled and not read-only. */
  editable: boolean;
  min: string | undefined;
  max: string | undefined;
  when: DatedWhen | undefined;
  onDate: (date: string) => void;
}

/** The text of a date field while it is typed, and what keys, pastes and clicks make of it. */
export function useDateTyping(input: RefObject<HTMLInputElement | null>, typing: DateTyping) {
  const { value, required, editable, min, max, when, onDate } = typing;
  /** What the field shows in place of its value; null while nothing is typed. */
  const [pending, setPending] = useState<string | null>(null);
  const kept = useRef<Pick<DateEdit, 'segment' | 'typed' | 'reached'> | null>(null);
  const pressed = useRef(false);
  /** The last part of the date that the user has typed or stepped to; those behind it were only left standing. */
  const chosen = useRef<Segment>('day');
  /** The value that the field knows of: its own, or the last one that it was given. */
  const known = useRef(value);
  /** When the last key of a word came that was typed here. */
  const wordAt = useRef(Number.NEGATIVE_INFINITY);
  const text = pending ?? formatDate(value);
  const reference = () => value || workingDate();

  // One field may change the next while that has the focus already. Its text is selected again, since the browser would
  // leave the caret at its end, in the year.
  useLayoutEffect(() => {
    if (value === known.current) return;
    known.current = value;
    if (pending === null && document.activeElement === input.current) input.current?.select();
  }, [value, pending, input]);

  function drop(): void {
    kept.current = null;
    chosen.current = 'day';
    setPending(null);
  }

  /** Turns what has been typed into a date; a text that is none gives the old value back. */
  function commit(): void {
    if (pending === null) return;
    const date = meantDate(pending, chosen.current);
    // The date counts at once: the next field, or the screen that saves, must already see it.
    flushSync(() => {
      drop();
      if (date || (date === '' && !required)) accept(date);
    });
  }

  /** The date that a text means, with the month and the year that it doesn't say. */
  function meantDate(typed: string, last: Segment): string | null {
    const { start, end } = workingYear();
    const day = last === 'day' && when === 'past' ? dayOf(typed) : 0;
    if (day) return pastDay(day, reference(), workingDate(), start);
    const date = typedDate(typed, reference());
    if (!date || last === 'year') return date;
    if (value && keepsYear(when)) return date;
    // A date in the month that stands there is meant as it was typed, be it tomorrow's.
    const isOfThisMonth = date.slice(0, 7) === reference().slice(0, 7);
    if (when && isOfThisMonth && (when !== 'ahead' || last === 'day')) return date;
    const openYear = { min: start, max: end };
    return dateOfUsualDays(date, { min, max, when, today: workingDate(), openYear });
  }

  function accept(date: string): void {
    if (date === value) return;
    known.current = date;
    onDate(date);
  }

  function currentEdit(): DateEdit & { selectsSeveral: boolean } {
    const { selectionStart, selectionEnd } = input.current ?? {};
    const selected = segmentAt(text, selectionStart ?? 0, selectionEnd ?? 0);
    const segment = selected ?? 'day';
    const date = typedDate(text, reference());
    const parts = readMask(text) ?? (date ? partsOf(date) : NO_PARTS);
    const state = kept.current?.segment === segment ? kept.current : { typed: '', reached: false };
    return { parts, segment, typed: state.typed, reached: state.reached, selectsSeveral: !selected };
  }

  function show(edit: DateEdit): void {
    const next = maskText(edit.parts);
    flushSync(() => setPending(next));
    kept.current = edit;
    input.current?.setSelectionRange(...segmentRange(edit.segment, next));
  }

  /**
   * Whether the key goes on with a word. Whoever types without looking means another field by it, such as the number of
   * a bill, whose digits are no date.
   */
  function isOfWord({ key, timeStamp }: KeyboardEvent): boolean {
    const goesOn = (key.length === 1 || key === 'Backspace') && TypeAhead.goesOn(wordAt.current, timeStamp);
    const isWord = goesOn || /^\p{L}$/u.test(key);
    wordAt.current = isWord ? timeStamp : Number.NEGATIVE_INFINITY;
    return isWord;
  }

  /** Whether the date has used the key itself. */
  function takesKey(event: KeyboardEvent<HTMLInputElement>): boolean {
    const field = event.currentTarget;
    if (!editable || event.ctrlKey || event.altKey || event.metaKey) return false;
    if (isOfWord(event)) return true;
    const { selectsSeveral, ...edit } = currentEdit();
    const press = { key: event.key, shift: event.shiftKey, editing: isEditingField(field), selectsSeveral };
    const next = editSegment(edit, { ...press, reference: reference() });
    if (!next) return false;
    if (/^(\d|Home|End)$/.test(event.key)) startFieldEditing(field);
    const steps = event.key === 'ArrowUp' || event.key === 'ArrowDown';
    if (next !== edit && (steps || edit.segment === 'year')) chosen.current = 'year';
    else if (edit.segment === 'month' && /^\d$/.test(event.key) && chosen.current === 'day')
      chosen.current = 'month';
    if (next !== edit) show(next);
    return true;
  }

  const handlers = {
    onKeyDown(event: KeyboardEvent<HTMLInputElement>): boolean {
      if (isComposing(event)) return false;
      if (takesKey(event)) {
        event.preventDefault();
        return true;
      }
      if (!IDLE_KEYS.has(event.key)) commit();
      return false;
    },
    /** Text that comes by other means than keys, such as an input method. */
    onChange({ target }: ChangeEvent<HTMLInputElement>) {
      const date = meantDate(target.value, lastTypedPart(target.value));
      if (date === null || (date === '' && required)) return setPending(target.value);
      drop();
      accept(date);
    },
    onPaste(event: ClipboardEvent) {
      event.preventDefault();
      const pasted = event.clipboardData.getData('text/plain').trim();
      const date = meantDate(pasted, lastTypedPart(pasted));
      if (!editable || !date) return;
      drop();
      accept(date);
    },
    onCut(event: ClipboardEvent<HTMLInputElement>) {
      const { selectionStart, selectionEnd } = event.currentTarget;
      event.preventDefault();
      event.clipboardData.setData('text/plain', text.slice(selectionStart ?? 0, selectionEnd ?? 0));
    },
    onPointerDown(event: PointerEvent<HTMLInputElement>) {
      const field = event.currentTarget;
      kept.current = null;
      pressed.current = event.button === 0;
      if (pressed.current && document.activeElement === field)
        field.setSelectionRange(field.selectionStart, field.selectionStart);
    },
    onFocus() {
      kept.current = null;
      if (!pressed.current) input.current?.select();
    },
    /** A click edits the segment that it hits. */
    onClick(event: MouseEvent<HTMLInputElement>) {
      const field = event.currentTarget;
      const caret = field.selectionStart ?? 0;
      const hits = pressed.current && editable && text !== '' && !isTouchMode();
      pressed.current = false;
      if (!hits) return;
      startFieldEditing(field);
      show({ ...complete(currentEdit(), 0), segment: segmentAt(text, caret, caret) ?? 'day' });
    },
  };

  return { text, commit, drop, handlers };
}
