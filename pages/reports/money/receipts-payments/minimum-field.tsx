import { useState } from 'react';
import { TextField } from '~/kit/fields/text-field';
import { parseMinimum } from './route';

interface MinimumFieldProps {
  min: string;
  onChange: (min: string) => Promise<void>;
}

/** The field for the least amount. It counts once it is left; what is no amount then counts as none. */
export function MinimumField({ min, onChange }: MinimumFieldProps) {
  const [text, setText] = useState<string | null>(null);
  const leave = async () => {
    if (text === null) return;
    await onChange(parseMinimum(text));
    setText(null);
  };
  return (
    <TextField
      id="receipts-payments-min"
      label="Minimum"
      fieldWidth="12rem"
      inputMode="decimal"
      style={{ textAlign: 'right' }}
      placeholder="0.00"
      value={text ?? min}
      onChange={event => setText(event.target.value)}
      onBlur={() => void leave()}
    />
  );
}
