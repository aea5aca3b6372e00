import type { KeyboardEvent } from 'react';
import { isEditingField } from '~/kit/keyboard/field-editing';
import { hasModifier, isOpenKey } from '~/kit/keyboard/key-event';
import { isDateLikeInput } from '~/kit/keyboard/page-elements';
import { matchesJob } from '~/runtime/keyboard/key-press';
import { editBillCell, focusBillCell } from './grid-cells';

// The keys that move along the lines of an entry and between them.

export interface GridLines {
  /** The lines' ids in their order; a blank line comes last. */
  ids: readonly string[];
  isBlank: (id: string) => boolean;
  /** The columns' keys in their order. */
  columns: readonly string[];
  /** The cells that Enter visits on a line, in order. */
  enterCells: (id: string) => readonly string[];
  /** Every line has this cell: keys that find no other one go here. */
  mainCell: string;
  /** Removes a line; absent where the lines are given. */
  remove?: ((id: string) => void) | undefined;
}

export function handleGridKey(event: KeyboardEvent, lines: GridLines): void {
  const place = placeOf(event.target);
  if (!place || !isOpenKey(event)) return;
  if (pressed(event, place, lines)) event.preventDefault();
}

interface Place {
  line: string;
  cell: string;
}

function placeOf(target: EventTarget): Place | null {
  const field = target instanceof Element ? target.closest<HTMLElement>('[data-cell]') : null;
  const line = field?.closest<HTMLElement>('[data-line]')?.dataset.line;
  return field && line !== undefined ? { line, cell: field.dataset.cell ?? '' } : null;
}

/** Whether the grid has taken the key. */
function pressed(event: KeyboardEvent, place: Place, lines: GridLines): boolean {
  if (matchesJob(event.nativeEvent, 'delete')) {
    if (!lines.remove) return false;
    // A key that is held down would take one line after the other.
    if (event.repeat) return true;
    if (lines.isBlank(place.line)) return false;
    removeLine(place.line, lines);
    return true;
  }
  if (hasModifier(event)) return false;
  switch (event.key) {
    case 'Enter':
      if (!lines.isBlank(place.line)) enterNextCell(place.line, place.cell, lines);
      return true;
    case 'ArrowUp':
      return moveVertically(event.target, place, -1, lines);
    case 'ArrowDown':
      return moveVertically(event.target, place, 1, lines);
    default:
      return false;
  }
}

/** Leads on to the next cell that Enter visits, and from a line's last one to the next line. */
export function enterNextCell(line: string, cell: string, lines: GridLines): void {
  const { columns, mainCell } = lines;
  const next = lines.enterCells(line).filter(key => columns.indexOf(key) > columns.indexOf(cell));
  if (next.some(key => editBillCell(line, key))) return;
  const below = neighbour(line, 1, lines);
  if (below !== undefined) focusBillCell(below, mainCell);
}

function moveVertically(target: EventTarget, { line, cell }: Place, step: 1 | -1, lines: GridLines): boolean {
  if (target instanceof Element && isDateLikeInput(target) && isEditingField(target)) return false;
  const next = neighbour(line, step, lines);
  return next !== undefined && focusCell(next, cell, lines);
}

/** Removes a line. The focus goes on first, so that no key typed meanwhile is lost. */
export function removeLine(line: string, lines: GridLines): void {
  const place = placeOf(document.activeElement ?? document);
  if (place?.line === line) {
    const next = neighbour(line, 1, lines) ?? neighbour(line, -1, lines);
    if (next !== undefined) focusCell(next, place.cell, lines);
  }
  lines.remove?.(line);
}

function focusCell(line: string, cell: string, { mainCell }: GridLines): boolean {
  return focusBillCell(line, cell) || focusBillCell(line, mainCell);
}

function neighbour(line: string, step: 1 | -1, { ids }: GridLines): string | undefined {
  return ids[ids.indexOf(line) + step];
}
