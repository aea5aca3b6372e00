import { fieldInputClass } from '~/kit/fields/field';
import { classNames } from '~/kit/theme/class-names';
import styles from './grid-cell.module.css';
import { GRID_CELL_CLASS } from './grid-cells';
import { writeText } from './write-text';

export interface TextCellProps {
  id?: string | undefined;
  cell: string;
  label: string;
  value: string;
  onText: (text: string) => void;
  onLeave?: ((text: string) => void) | undefined;
  /** The text is written in capitals whatever is typed. */
  capitals?: boolean | undefined;
  placeholder?: string | undefined;
  maxLength?: number | undefined;
  /** The keys that a phone offers. */
  inputMode?: 'numeric' | undefined;
  invalid?: boolean | undefined;
  /** The field stands in a form instead of a grid, and looks like its other inputs. */
  inField?: boolean | undefined;
}

export function TextCell(props: TextCellProps) {
  const { id, cell, label, value, onText, onLeave, capitals } = props;
  const { placeholder, maxLength, inputMode, invalid, inField } = props;
  return (
    <input
      id={id}
      type="text"
      autoComplete="off"
      spellCheck={false}
      inputMode={inputMode}
      data-cell={cell}
      aria-label={label}
      aria-invalid={invalid || undefined}
      className={classNames(inField ? fieldInputClass : GRID_CELL_CLASS, capitals && styles.capitals)}
      placeholder={placeholder}
      maxLength={maxLength}
      value={value}
      onChange={({ target }) => {
        if (capitals) writeText(target, target.value.toUpperCase(), target.selectionStart ?? 0);
        onText(target.value);
      }}
      onBlur={onLeave && (({ target }) => onLeave(target.value))}
    />
  );
}
