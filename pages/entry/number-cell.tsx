import { type ChangeEvent, useRef, useState } from 'react';
import { fieldInputClass } from '~/kit/fields/field';
import { classNames } from '~/kit/theme/class-names';
import { keepFigure } from './figure-keys';
import { GRID_NUMBER_CLASS } from './grid-cells';
import { formatGridAmount } from './grid-formats';
import { writeText } from './write-text';

interface NumberCellBase {
  id?: string | undefined;
  value: number;
  format?: ((value: number) => string) | undefined;
  /** The tag by which the grid's keys find the field. */
  cell?: string | undefined;
  label: string;
  disabled?: boolean | undefined;
  /** A minus sign may be typed. */
  signed?: boolean | undefined;
  /** The field stands in a `Field` instead of a grid, and looks like its other inputs. */
  inField?: boolean | undefined;
  className?: string | undefined;
  /** What is wrong with the number. */
  problem?: string | undefined;
  /** What is worth knowing of a number that may stay as it is. */
  title?: string | undefined;
}

export type NumberCellProps = NumberCellBase &
  (
    | { emptyIsNull: true; onValue: (value: number | null) => void }
    | { emptyIsNull?: false; onValue: (value: number) => void }
  );

const DECIMAL = /^-?(\d+\.?\d*|\.\d+)$/;

/** A field for a number, which is written as it stands while it is typed, and in its format before and after. */
export function NumberCell(props: NumberCellProps) {
  const {
    id,
    value,
    format = formatGridAmount,
    cell,
    label,
    disabled,
    signed,
    inField,
    className,
    problem,
    title,
  } = props;
  const [typed, setTyped] = useState<string | null>(null);
  const pressed = useRef(false);
  const shown = typed ?? format(value);

  const tell = (text: string) => {
    const number = Number(text);
    if (text === '' && props.emptyIsNull) props.onValue(null);
    else if (text === '' || text === '-') props.onValue(0);
    else if (DECIMAL.test(text) && Number.isFinite(number)) props.onValue(number);
  };
  const change = ({ target }: ChangeEvent<HTMLInputElement>) => {
    const caret = target.selectionStart ?? target.value.length;
    const text = numberText(target.value, signed);
    // What was pasted or composed may be a word, and a figure only gives way to a figure.
    const isWord = text === '' && target.value.trim() !== '';
    if (isWord || text.split('.').length > 2) {
      writeText(target, shown, caret - (target.value.length - shown.length));
      return;
    }
    writeText(target, text, numberText(target.value.slice(0, caret), signed).length);
    setTyped(text);
    tell(text);
  };

  return (
    <input
      id={id}
      type="text"
      inputMode="decimal"
      autoComplete="off"
      data-cell={cell}
      aria-label={label}
      aria-invalid={problem ? true : undefined}
      title={problem || title}
      disabled={disabled}
      className={classNames(inField ? fieldInputClass : GRID_NUMBER_CLASS, className)}
      value={shown}
      onChange={change}
      onKeyDown={event => keepFigure(event, signed ? '-−' : '')}
      onFocus={event => event.target.select()}
      onBlur={() => setTyped(null)}
      onMouseDown={event => {
        pressed.current = document.activeElement !== event.currentTarget;
      }}
      onMouseUp={event => {
        // The end of a press would put the caret there: the press that brought the focus selects the whole number.
        if (pressed.current) event.preventDefault();
        pressed.current = false;
      }}
    />
  );
}

/** What of a text belongs to a number: digits and points, and a minus sign before them where there may be one. */
function numberText(text: string, signed = false): string {
  const minus = signed && /^\s*[-−]/.test(text) ? '-' : '';
  return minus + text.replace(/[^\d.]/g, '');
}
