import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { isTouchMode } from '~/runtime/appearance/input-mode';
import { useUnsavedEdits } from '../question/unsaved-edits';
import { type Cell, nextEditableCell, swapRows } from './cell-moves';
import { type EditGridColumn, isRefusal } from './column';
import type { EditGridProps } from './edit-grid-props';
import { useHeldRow } from './held-row';

export interface CellEdit {
  text: string;
  /** The text is the cell's own, or was refused: the first character typed replaces it. */
  fresh: boolean;
  /** The list of choices opens at once. */
  choices: boolean;
}

/** The cursor's place. By the row's key it is found again when the list has changed around it. */
interface Place extends Cell {
  key?: string | undefined;
  /** Another number for each row that the cursor comes to. */
  visit: number;
}

export type EditGrid<Row> = ReturnType<typeof useEditGrid<Row>>;

/** One cell is active. Keys move it and act on its row until its text is edited; then they write. */
export function useEditGrid<Row>(given: EditGridProps<Row>) {
  const { columns, rowKey, readOnly = false, onRowsChange, onAdd, onSave, onActiveChange } = given;
  const element = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState<Place>({ row: 0, column: given.startColumn ?? 0, visit: 0 });
  const [hasKeys, setHasKeys] = useState(false);
  const [savedKey, setSavedKey] = useState(given.savedKey);
  if (savedKey !== given.savedKey) {
    setSavedKey(given.savedKey);
    if (given.savedKey) setPlace({ ...place, key: given.savedKey });
  }
  const rows = useHeldRow(given, place, hasKeys);
  const props = { ...given, rows };
  const [edit, setEdit] = useState<CellEdit | null>(null);
  const [error, setError] = useState('');
  /** The number of rows when the user asked for one more; null once that has come. */
  const [addedTo, setAddedTo] = useState<number | null>(null);

  const active = { row: rowAt(place, rows, rowKey), column: held(place.column, columns.length) };
  const row = rows[active.row];
  const column = columns[active.column];

  const goTo = (cell: Cell, among = rows) => {
    const target = among[held(cell.row, among.length)];
    const key = target === undefined ? undefined : rowKey(target);
    setPlace(before => ({ ...cell, key, visit: key === before.key ? before.visit : before.visit + 1 }));
  };
  const isEditable = (cell: Cell, among: readonly Row[] = rows) =>
    !readOnly && mayEdit(columns[cell.column], among[cell.row]);

  const [startKey, setStartKey] = useState(props.startKey);
  if (startKey !== props.startKey) {
    setStartKey(props.startKey);
    goTo({ ...active, row: 0 });
  }
  const goToRow = (index: number) => {
    const column = columns.findIndex(({ key }) => key === given.activeColumn);
    goTo({ ...active, row: index, ...(column >= 0 && { column }) });
  };
  useFollowedKey(props, given.activeKey, goToRow);
  useFollowedKey(props, given.refusedKey, goToRow);
  const key = row === undefined ? undefined : rowKey(row);
  const tellActive = useEffectEvent(() => onActiveChange?.(row));
  // The screen hears of another row before the next key, which is meant for that row.
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is told of each other row.
  useLayoutEffect(() => tellActive(), [key]);

  const typing = edit !== null && row !== undefined && edit.text !== column?.value(row);
  useUnsavedEdits(typing);
  const tellTyping = useEffectEvent(() => props.onTyping?.(typing));
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is told when this changes.
  useLayoutEffect(() => tellTyping(), [typing]);

  if (addedTo !== null && addedTo !== rows.length) {
    const last = rows.length - 1;
    const first = columns.findIndex((_, index) => isEditable({ row: last, column: index }));
    const [added, column] = [rows[last], columns[first]];
    setAddedTo(null);
    goTo({ row: last, column: Math.max(0, first) });
    if (added !== undefined && column) setEdit({ text: column.value(added), fresh: true, choices: false });
  }

  const [focusAsked, askFocus] = useCount();
  const takeFocus = useEffectEvent(() => {
    // While a cell is edited, its field has taken the focus already.
    if (!edit) element.current?.focus({ preventScroll: true });
  });
  useLayoutEffect(() => {
    if (focusAsked) takeFocus();
  }, [focusAsked]);
  // The screen saves its own rows, and adds to them: a row is added only once they hold the cell just edited.
  const [addAsked, askAdd] = useCount();
  const addRow = useEffectEvent(() => {
    setAddedTo(rows.length);
    onAdd?.();
  });
  // The row is added before the next key, which is meant for it.
  useLayoutEffect(() => {
    if (addAsked) addRow();
  }, [addAsked]);
  const [saveAsked, askSave] = useCount();
  const save = useEffectEvent(() => onSave?.());
  // The save begins before the next key, which then finds the fields of a screen that is being saved.
  useLayoutEffect(() => {
    if (saveAsked) save();
  }, [saveAsked]);

  const cellAfter = (step: 1 | -1, among: readonly Row[]) =>
    nextEditableCell(
      active,
      step,
      among.length,
      columns.length,
      cell => isEditable(cell, among) && !columns[cell.column]?.passedBy,
    );

  const stopEditing = () => {
    setEdit(null);
    setError('');
  };

  /** Puts the edited text into its row; the answer is the rows after it, or null when it was refused. */
  const commit = (): readonly Row[] | null => {
    if (!edit || !column?.set || row === undefined) return rows;
    const outcome = column.set(row, edit.text);
    if (isRefusal(outcome)) {
      setError(outcome.error);
      setEdit({ ...edit, fresh: true });
      return null;
    }
    const changed = rows.with(active.row, outcome);
    onRowsChange?.(changed);
    stopEditing();
    return changed;
  };

  return {
    props,
    element,
    active,
    row,
    column,
    edit,
    error,
    isEditable,
    canEdit: isEditable(active),
    commit,
    move: goTo,
    setHasKeys,
    isLastCell: () => cellAfter(1, rows) === null,
    /** Begins to edit the cell: with this text, or with the cell's own without one. */
    startEditing: (text?: string, choices = false) => {
      if (!isEditable(active) || !column || row === undefined) return;
      setError('');
      goTo(active);
      setEdit({ text: text ?? column.value(row), fresh: text === undefined, choices });
    },
    write: (text: string) => setEdit({ text, fresh: false, choices: false }),
    dropEdit: () => {
      stopEditing();
      askFocus();
    },
    commitAndSave: () => {
      if (!commit()) return;
      askFocus();
      askSave();
    },
    /** Puts the text into its row and goes on to the next cell that may be edited. */
    commitAndStep: (step: 1 | -1) => {
      const after = commit();
      if (!after) return;
      const next = cellAfter(step, after);
      goTo(next ?? active, after);
      const [nextRow, nextColumn] = next ? [after[next.row], columns[next.column]] : [];
      // A screen keyboard would close between two cells, so the next one is edited at once.
      if (isTouchMode() && nextRow !== undefined && nextColumn) {
        setEdit({ text: nextColumn.value(nextRow), fresh: true, choices: false });
      } else askFocus();
    },
    commitAndMove: (step: 1 | -1) => {
      const after = commit();
      if (!after) return;
      goTo({ ...active, row: active.row + step }, after);
      askFocus();
    },
    moveRow: (step: 1 | -1) => {
      const moved = swapRows(rows, active.row, step);
      onRowsChange?.(moved);
      goTo({ ...active, row: active.row + step }, moved);
    },
    add: () => {
      if (!onAdd || readOnly || !commit()) return;
      askFocus();
      askAdd();
    },
  };
}

export function mayEdit<Row>(column: EditGridColumn<Row> | undefined, row: Row | undefined): boolean {
  if (!column?.edit || !column.set || row === undefined) return false;
  return column.editable?.(row) ?? true;
}

/** Moves the cursor to the row that the screen asks for, as soon as that row is there. */
function useFollowedKey<Row>(
  { rows, rowKey }: EditGridProps<Row>,
  activeKey = '',
  goTo: (index: number) => void,
): void {
  const [followed, setFollowed] = useState('');
  if (activeKey === followed) return;
  const index = activeKey ? rows.findIndex(row => rowKey(row) === activeKey) : -1;
  if (activeKey && index < 0) return;
  setFollowed(activeKey);
  if (index >= 0) goTo(index);
}

/** Counts requests that an effect serves once the rows are up to date. */
function useCount(): [number, () => void] {
  const [count, setCount] = useState(0);
  return [count, () => setCount(asked => asked + 1)];
}

function rowAt<Row>({ row, key }: Place, rows: readonly Row[], rowKey: (row: Row) => string): number {
  const index = held(row, rows.length);
  const there = rows[index];
  if (key === undefined || there === undefined || rowKey(there) === key) return index;
  const moved = rows.findIndex(other => rowKey(other) === key);
  return moved < 0 ? index : moved;
}

function held(index: number, count: number): number {
  return Math.max(0, Math.min(index, count - 1));
}
