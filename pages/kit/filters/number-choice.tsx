import { useState } from 'react';
import { TextField } from '../fields/text-field';

interface NumberChoiceProps {
  id: string;
  label: string;
  width: string;
  placeholder?: string;
  /** As the address has it; empty for none. */
  value: string;
  onChange: (typed: string) => void;
}

/**
 * A number among a report's choices. The address keeps only what reads as one, the field what is typed: "2." is on
 * its way to 2.5.
 */
export function NumberChoice({ id, label, width, placeholder, value, onChange }: NumberChoiceProps) {
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <TextField
      id={id}
      label={label}
      fieldWidth={width}
      inputMode="decimal"
      data-enter-advance=""
      placeholder={placeholder}
      value={typed ?? value}
      onChange={({ target }) => {
        const text = target.value.replace(/[^\d.-]/g, '');
        setTyped(text);
        onChange(text);
      }}
      onBlur={() => setTyped(null)}
    />
  );
}
