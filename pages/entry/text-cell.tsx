import { classNames } from '~/kit/theme/class-names';
import styles from './grid-cell.module.css';
import { GRID_CELL_CLASS } from './grid-cells';
import { writeText } from './write-text';

export interface TextCellProps {
  cell: string;
  label: string;
  value: string;
  onText: (text: string) => void;
  /** Written in capitals whatever is typed. */
  capitals?: boolean | undefined;
  placeholder?: string | undefined;
  maxLength?: number | undefined;
  /** The keys that a phone offers. */
  inputMode?: 'numeric' | undefined;
  invalid?: boolean | undefined;
}

export function TextCell(props: TextCellProps) {
  const { cell, label, value, onText, capitals, placeholder, maxLength, inputMode, invalid } = props;
  return (
    <input
      type="text"
      autoComplete="off"
      spellCheck={false}
      inputMode={inputMode}
      data-cell={cell}
      aria-label={label}
      aria-invalid={invalid || undefined}
      className={classNames(GRID_CELL_CLASS, capitals && styles.capitals)}
      placeholder={placeholder}
      maxLength={maxLength}
      value={value}
      onChange={({ target }) => {
        if (capitals) writeText(target, target.value.toUpperCase(), target.selectionStart ?? 0);
        onText(target.value);
      }}
    />
  );
}
