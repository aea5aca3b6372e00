import { useEffectEvent, useLayoutEffect, useRef } from 'react';
import { focusAndSelect } from '~/kit/keyboard/page-elements';
import { useOwnStart } from '~/kit/keyboard/screen-start';
import type { EntryDraftKeeper } from '~/runtime/drafts/draft-keeper';
import { focusBillCell } from './grid-cells';

/** A field of an entry: a cell of the line at a place, from 0, or one of those over the lines, by its id. */
type EntryPlace = { line: number; cell: string } | { field: string };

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
  // Before the focus comes to the field that the entry begins with.
  useLayoutEffect(() => {
    document.addEventListener('focusin', follow);
    return () => document.removeEventListener('focusin', follow);
  }, []);
  useLayoutEffect(() => {
    place.current = leftAt.get(keeper.id ?? '');
    return () => remember(keeper.id, place.current);
  }, [keeper]);
  const focusBlank = () =>
    fields.some(field => isEmpty(field) && focusEntryField(field)) ||
    focusBillCell(lineIds.at(-1) ?? '', firstCell);
  const begin = () => {
    const left = place.current;
    if (!left) return focusBlank();
    if ('field' in left) return focusEntryField(left.field) || focusBlank();
    const line = lineIds[left.line] ?? '';
    if (!line || isDrawn(line)) return focusBillCell(line, left.cell) || focusBlank();
    // The grid draws a line that is out of sight only once the screen itself is drawn.
    queueMicrotask(() => focusBillCell(line, left.cell) || focusBlank());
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
