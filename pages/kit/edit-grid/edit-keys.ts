import type { KeyboardEvent } from 'react';
import { flushSync } from 'react-dom';
import { matchesJob } from '~/runtime/keyboard/key-press';
import { isOpenKey } from '../keyboard/key-event';
import { typeIntoSelect } from '../keyboard/select-typing';
import type { Cell } from './cell-moves';
import type { EditGrid } from './use-edit-grid';

/** The keys of the grid itself, while no text is edited. */
export function handleGridKey<Row>(event: KeyboardEvent, grid: EditGrid<Row>, pageRows: number): void {
  if (event.target !== event.currentTarget || !isOpenKey(event)) return;
  if (
    actOnRow(event, grid) ||
    moveCell(event, grid, pageRows) ||
    startByKey(event, grid) ||
    passOn(event, grid)
  )
    take(event);
}

/** The keys of the field in a cell; all others write into it. */
export function handleEditorKey<Row>(event: KeyboardEvent, grid: EditGrid<Row>): void {
  if (!isOpenKey(event)) return;
  const { key, shiftKey } = event;
  const plain = isPlain(event);
  const vertical = key === 'ArrowDown' || key === 'ArrowUp';
  if (key === 'Escape' && plain) grid.dropEdit();
  else if (grid.props.onSave && isSave(event)) grid.commitAndSave();
  else if (key === 'Enter' && plain && grid.props.enterAdds && grid.isLastCell()) grid.add();
  else if ((key === 'Enter' || key === 'Tab') && plain)
    grid.commitAndStep(key === 'Tab' && shiftKey ? -1 : 1);
  else if (vertical && plain && !shiftKey && grid.column?.edit !== 'select')
    grid.commitAndMove(key === 'ArrowUp' ? -1 : 1);
  // The screen saves by this key, once the cell has its text.
  else if (!matchesJob(event.nativeEvent, 'save') || grid.commit()) return;
  take(event);
}

function take(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopPropagation();
}

/** Does what a key means for the row: move it, save, add or delete. A key that is held down acts once. */
function actOnRow<Row>(event: KeyboardEvent, grid: EditGrid<Row>): boolean {
  const { row, props, active } = grid;
  const { readOnly, reorder, onSave, onAdd, onToggleDelete } = props;
  if (readOnly) return false;
  if (reorder && row !== undefined && matchesJob(event.nativeEvent, 'moveRow')) {
    const step = event.key === 'ArrowUp' ? -1 : 1;
    if (props.rows[active.row + step] !== undefined) grid.moveRow(step);
    return true;
  }
  const once = (act: () => void) => {
    if (!event.repeat) act();
    return true;
  };
  if (onSave && isSave(event)) return once(onSave);
  if (onAdd && event.key === 'F9' && isPlain(event)) return once(grid.add);
  if (!onToggleDelete || row === undefined || !matchesJob(event.nativeEvent, 'delete')) return false;
  return once(() => {
    onToggleDelete(row);
    grid.move({ ...active, row: active.row + 1 });
  });
}

function moveCell<Row>(event: KeyboardEvent, { active, props, move }: EditGrid<Row>, pageRows: number) {
  const target = cellAfter(event, active, pageRows, props.rows.length, props.columns.length);
  if (!target) return false;
  const last = { row: props.rows.length - 1, column: props.columns.length - 1 };
  move({
    row: Math.max(0, Math.min(target.row, last.row)),
    column: Math.max(0, Math.min(target.column, last.column)),
  });
  return true;
}

function cellAfter(
  event: KeyboardEvent,
  { row, column }: Cell,
  pageRows: number,
  rowCount: number,
  columnCount: number,
): Cell | null {
  const whole = event.ctrlKey || event.metaKey;
  switch (event.key) {
    case 'PageDown':
      return { row: row + pageRows, column };
    case 'PageUp':
      return { row: row - pageRows, column };
    case 'Home':
      return whole ? { row: 0, column } : { row, column: 0 };
    case 'End':
      return whole ? { row: rowCount - 1, column } : { row, column: columnCount - 1 };
  }
  if (!isPlain(event)) return null;
  switch (event.key) {
    case 'ArrowDown':
      return { row: row + 1, column };
    case 'ArrowUp':
      return { row: row - 1, column };
    case 'ArrowRight':
      return { row, column: column + 1 };
    case 'ArrowLeft':
      return { row, column: column - 1 };
    default:
      return null;
  }
}

/** Enter edits the text that is there, a letter or digit writes a new one. */
function startByKey<Row>(event: KeyboardEvent, grid: EditGrid<Row>): boolean {
  const { key } = event;
  const { row, column, canEdit, startEditing, props } = grid;
  if (!isPlain(event) || row === undefined || !column) return false;
  if (key === 'Enter') {
    if (canEdit) startEditing();
    else props.onOpen?.(row);
    return canEdit || props.onOpen !== undefined;
  }
  if (!canEdit) return false;
  const character = isCharacter(key);
  if (column.edit === 'select') {
    if (!character) return false;
    flushSync(() => startEditing(undefined, key === ' '));
    // The select has the focus by now, and chooses by this character as by those that follow it.
    const select = document.activeElement;
    if (key !== ' ' && select instanceof HTMLSelectElement) typeIntoSelect(select, key, event.timeStamp);
    return true;
  }
  if (key === 'Delete' || key === 'Backspace') startEditing('');
  else if (character && (column.edit === 'text' || /[\d.]/.test(key))) startEditing(key);
  else return false;
  return true;
}

/** Hands the screen a character that the cell doesn't take. */
function passOn<Row>(event: KeyboardEvent, { column, props: { onType } }: EditGrid<Row>): boolean {
  const { key } = event;
  if (!onType || !isPlain(event) || !isCharacter(key)) return false;
  if (key !== ' ') onType(key, column?.key ?? '');
  return true;
}

function isCharacter(key: string): boolean {
  return [...key].length === 1;
}

/** Whether the key saves the screen. Where Enter does, too, the grid needs it for itself. */
function isSave(event: KeyboardEvent): boolean {
  return event.key !== 'Enter' && matchesJob(event.nativeEvent, 'save');
}

function isPlain({ ctrlKey, altKey, metaKey }: KeyboardEvent): boolean {
  return !ctrlKey && !altKey && !metaKey;
}
