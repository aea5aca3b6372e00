/*
 * Shows one column of a row as a labelled field, or as plain text when it isn't editable. What is
 * typed stays in local state; on blur, or at once for a select, it goes through `column.set`,
 * which yields either a changed row for `onRow` or a refusal shown under the field. Enter moves
 * the focus on, and the blur this causes commits an input.
 */
import { type KeyboardEvent, useId, useState } from 'react';
import { Field, fieldInputClass } from '../fields/field';
import { Select } from '../fields/select';
import { isPlainEnter } from '../keyboard/key-event';
import { focusAndSelect, LIST_SELECTOR, visibleElements } from '../keyboard/page-elements';
import { classNames } from '../theme/class-names';
import { cellText, type EditGridColumn, isRefusal } from './column';
import styles from './edit-cards.module.css';

interface CardFieldProps<Row> {
  column: EditGridColumn<Row>;
  row: Row;
  editable: boolean;
  changed: boolean;
  onRow: (changed: Row) => void;
}

/** One cell of a card. An input holds its text until it is left. */
export function CardField<Row>({ column, row, editable, changed, onRow }: CardFieldProps<Row>) {
  const id = useId();
  // Null means that nothing was typed since the last accepted text, so the input shows the row's
  // value. A cleared field holds an empty string, which is committed like any other text.
  const [typed, setTyped] = useState<string | null>(null);
  const [error, setError] = useState('');
  const label = column.label ?? column.title;
  if (!editable) {
    return (
      <div>
        <div className={styles.label}>{label}</div>
        <div className={column.cellClass?.(row)}>{cellText(column, row)}</div>
      </div>
    );
  }

  const commit = (text: string | null) => {
    // Leaving an untouched input passes null and so reports no change.
    if (text === null || !column.set) return;
    const outcome = column.set(row, text);
    if (isRefusal(outcome)) {
      // The refused text stays in `typed`, where the user can mend it; the next blur tries it
      // again.
      setError(outcome.error);
      return;
    }
    setTyped(null);
    setError('');
    onRow(outcome);
  };
  const look = classNames(fieldInputClass, changed && styles.changed);
  return (
    <>
      <Field label={label} htmlFor={id}>
        {column.edit === 'select' ? (
          <Select
            id={id}
            className={look}
            value={column.value(row)}
            options={column.options?.(row) ?? []}
            onValueChange={commit}
            onKeyDown={event => isPlainEnter(event) && focusNext(event)}
          />
        ) : (
          <input
            id={id}
            className={look}
            autoComplete="off"
            spellCheck={false}
            inputMode={column.edit === 'number' ? 'decimal' : undefined}
            maxLength={column.maxLength}
            aria-invalid={error !== ''}
            value={typed ?? column.value(row)}
            onChange={event => setTyped(event.target.value)}
            onBlur={() => commit(typed)}
            onKeyDown={event => {
              // Enter in the last field leaves it, which commits its text.
              if (isPlainEnter(event) && !focusNext(event)) event.currentTarget.blur();
            }}
          />
        )}
      </Field>
      {error && (
        <p role="alert" className={styles.error}>
          {error}
        </p>
      )}
    </>
  );
}

/** Goes to the next field of the list, into the next card too. */
function focusNext(event: KeyboardEvent<HTMLElement>): boolean {
  event.preventDefault();
  const list = event.currentTarget.closest(LIST_SELECTOR);
  const fields = list ? visibleElements(list, 'input, select') : [];
  // In the last of 5 fields this reads index 5 and gets undefined, and the false returned tells
  // the caller that the focus hasn't moved. Without a list the array is empty, with the same
  // result.
  const next = fields[fields.indexOf(event.currentTarget) + 1];
  if (next) focusAndSelect(next);
  return next !== undefined;
}
