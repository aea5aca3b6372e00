import { type FocusEvent, type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import { showSelectList } from '../keyboard/select-list';
import type { EditGridColumn } from './column';
import styles from './edit-table.module.css';
import type { CellEdit } from './use-edit-grid';

interface CellEditorProps<Row> {
  column: EditGridColumn<Row>;
  row: Row;
  edit: CellEdit;
  refused: boolean;
  onWrite: (text: string) => void;
  onLeave: () => void;
  onKeyDown: (event: KeyboardEvent) => void;
}

/** The field in the cell that is edited. */
export function CellEditor<Row>({ column, row, edit, refused, ...actions }: CellEditorProps<Row>) {
  const input = useRef<HTMLInputElement>(null);
  const select = useRef<HTMLSelectElement>(null);
  const opened = useRef(edit);
  useLayoutEffect(() => {
    const { choices, text } = opened.current;
    (input.current ?? select.current)?.focus({ preventScroll: true });
    input.current?.setSelectionRange(text.length, text.length);
    if (choices && select.current) showSelectList(select.current);
  }, []);
  useLayoutEffect(() => {
    // The field may have been left with a text that is refused: it is selected without taking the focus back.
    if (edit.fresh) input.current?.setSelectionRange(0, edit.text.length);
  }, [edit]);

  const common = {
    'aria-label': column.title,
    'aria-invalid': refused,
    className: styles.editor,
    value: edit.text,
    onKeyDown: actions.onKeyDown,
    onBlur: ({ currentTarget }: FocusEvent) => {
      // When another window comes to the front, the field stays the page's focused element: it isn't left.
      if (document.activeElement !== currentTarget) actions.onLeave();
    },
  };
  if (column.edit === 'select') {
    const options = column.options?.(row) ?? [];
    return (
      <select ref={select} {...common} onChange={event => actions.onWrite(event.target.value)}>
        {/* Without this option the browser would show the first choice for a value that is none, and tell nothing
            when that choice is taken. */}
        {!options.some(({ value }) => value === edit.text) && <option hidden disabled value={edit.text} />}
        {options.map(({ value, label }) => (
          <option key={value} value={value}>
            {label}
          </option>
        ))}
      </select>
    );
  }
  return (
    <input
      ref={input}
      {...common}
      autoComplete="off"
      spellCheck={false}
      inputMode={column.edit === 'number' ? 'decimal' : undefined}
      maxLength={column.maxLength}
      onChange={event => actions.onWrite(event.target.value)}
    />
  );
}
