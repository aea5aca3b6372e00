import { useEffectEvent, useLayoutEffect, useRef } from 'react';
import { focusedElement } from '~/kit/keyboard/focus-context';
import { keysAhead } from '~/kit/keyboard/keys-ahead';
import { focusAndSelect, isTextField } from '~/kit/keyboard/page-elements';
import { useOwnStart } from '~/kit/keyboard/screen-start';
import type { EntryDraftKeeper } from '~/runtime/drafts/draft-keeper';
import { focusBillCell } from './grid-cells';

/** A field of an entry: a cell of the line at a place, from 0, or one of those over the lines, by its id. */
type EntryPlace = ({ line: number; cell: string } | { field: string }) & {
  /** What stood in the field when the books went away under the user's hands. */
  typed?: TypedText | undefined;
};

/** A text of which the part between `from` and `to` was selected; where they are the same, the cursor stood there. */
interface TypedText {
  text: string;
  from: number;
  to: number;
}

const MOST_REMEMBERED = 100;

/** Where the user was in each entry that he has left on this page, by its draft. */
const leftAt = new Map<string, EntryPlace>();

interface ReopenedEntry {
  keeper: EntryDraftKeeper;
  lineIds: readonly string[];
  /** The cell with which the last line begins, which is blank. */
  firstCell: string;
  /** For an entry without a blank line: the ids of its fields, as they are typed one after the other. */
  fields?: readonly string[];
  /** The entry isn't a new one. Without this, that is so where it goes on from a draft. */
  isReopened?: boolean;
}

/**
 * Focuses a reopened entry where it was left, else on its blank line: whoever types on at its start would write over
 * what stands there.
 */
export function useReopenedEntry(given: ReopenedEntry): void {
  const { keeper, lineIds, firstCell, fields = [], isReopened = keeper.restored !== undefined } = given;
  const place = useRef<EntryPlace>(undefined);
  const follow = useEffectEvent(({ target }: FocusEvent) => {
    place.current = placeOf(target, lineIds) ?? place.current;
  });
  /** The field that had the focus last; undefined where that was none of the entry's. */
  const left = useRef<EntryPlace>(undefined);
  const leave = useEffectEvent(({ target }: FocusEvent) => {
    const from = placeOf(target, lineIds);
    left.current = from && { ...from, typed: typedText(target) };
  });
  // Before the focus comes to the field that the entry begins with, and before one that is left changes its text.
  useLayoutEffect(() => {
    document.addEventListener('focusin', follow);
    document.addEventListener('focusout', leave, { capture: true });
    return () => {
      document.removeEventListener('focusin', follow);
      document.removeEventListener('focusout', leave, { capture: true });
    };
  }, []);
  useLayoutEffect(() => {
    place.current = leftAt.get(keeper.id ?? '');
    return () => {
      const typedOn = keeper.comesBack ? left.current : undefined;
      // The field comes back with the entry, and whoever types on means it.
      if (typedOn) keysAhead.hold();
      remember(keeper.id, typedOn ?? place.current);
    };
  }, [keeper]);
  const focusBlank = () =>
    fields.some(field => isEmpty(field) && focusEntryField(field)) ||
    focusBillCell(lineIds.at(-1) ?? '', firstCell);
  const begin = () => {
    const start = place.current;
    if (!start) return focusBlank();
    const { typed } = start;
    if ('field' in start) return (focusEntryField(start.field) && typeOn(typed)) || focusBlank();
    const line = lineIds[start.line] ?? '';
    const focusCell = () => (focusBillCell(line, start.cell) && typeOn(typed)) || focusBlank();
    if (!line || isDrawn(line)) return focusCell();
    // The grid draws a line that is out of sight only once the screen itself is drawn.
    queueMicrotask(focusCell);
    return true;
  };
  useOwnStart(begin, isReopened);
}

function remember(draft: string | undefined, place: EntryPlace | undefined): void {
  if (!draft || !place) return;
  leftAt.delete(draft);
  leftAt.set(draft, place);
  const [oldest] = leftAt.keys();
  if (leftAt.size > MOST_REMEMBERED && oldest) leftAt.delete(oldest);
}

function placeOf(target: EventTarget | null, lineIds: readonly string[]): EntryPlace | undefined {
  if (!(target instanceof HTMLElement) || !target.matches('[data-filled-in] :is(input, select, textarea)'))
    return;
  const { cell } = target.dataset;
  const line = lineIds.indexOf(target.closest<HTMLElement>('[data-line]')?.dataset.line ?? '');
  if (cell && line >= 0) return { line, cell };
  return target.id ? { field: target.id } : undefined;
}

function typedText(field: EventTarget | null): TypedText | undefined {
  if (!(field instanceof Element) || !isTextField(field)) return undefined;
  const { value: text, selectionStart, selectionEnd } = field;
  return { text, from: selectionStart ?? 0, to: selectionEnd ?? 0 };
}

/** Lets the user go on in the middle of the text that he was typing into the focused field. */
function typeOn(typed: TypedText | undefined): true {
  const field = focusedElement();
  if (!typed || !isTextField(field)) return true;
  const { text, from, to } = typed;
  // The field didn't take what was half typed, such as the beginning of a name to choose.
  const isLost = field.value !== text && from === text.length;
  if (isLost) keysAhead.typeFirst(text);
  else field.setSelectionRange(from, to);
  return true;
}

function isDrawn(line: string): boolean {
  return document.querySelector(`[data-line="${CSS.escape(line)}"]`) !== null;
}

function isEmpty(id: string): boolean {
  const field = document.getElementById(id);
  return field instanceof HTMLInputElement && !field.value;
}

/** Focuses a field over the lines. False where the entry has no such field, or nobody may change it. */
function focusEntryField(id: string): boolean {
  const field = document.getElementById(id);
  if (!field || field.matches(':disabled')) return false;
  focusAndSelect(field, { preventScroll: true });
  return true;
}
