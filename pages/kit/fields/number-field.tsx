import { useState } from 'react';
import { TextField, type TextFieldProps } from './text-field';

interface NumberFieldProps
  extends Omit<TextFieldProps, 'value' | 'type' | 'min' | 'max' | 'onChange' | 'onBlur'> {
  value: number;
  /** It is held between 0 and this. */
  max: number;
  /** Nothing stands there for 0. */
  blankZero?: boolean;
  onValueChange: (value: number) => void;
}

/** A number among a report's choices. It counts once the field is left: half of it would ask for another report. */
export function NumberField({ value, max, blankZero = false, onValueChange, ...rest }: NumberFieldProps) {
  const [typed, setTyped] = useState<string | null>(null);
  const leave = () => {
    if (typed === null) return;
    setTyped(null);
    const next = Math.min(max, Math.max(0, Number(typed) || 0));
    if (next !== value) onValueChange(next);
  };
  return (
    <TextField
      type="number"
      min={0}
      max={max}
      step={1}
      {...rest}
      value={typed ?? (blankZero && !value ? '' : value)}
      onFocus={({ target }) => target.select()}
      onChange={({ target }) => setTyped(target.value)}
      onBlur={leave}
    />
  );
}
