/*
 * Wraps a password field so that its owner receives digits only: "12a4" arrives as "124".
 */
import type { ComponentProps } from 'react';
import { TextInput } from '../fields/text-field';

interface PinInputProps extends Omit<ComponentProps<typeof TextInput>, 'value' | 'onChange'> {
  value: string;
  onValueChange: (pin: string) => void;
}

/** Takes up to 8 digits and shows none of them. */
export function PinInput({ onValueChange, ...rest }: PinInputProps) {
  // `rest` is spread last, so what a caller passes wins over the defaults here.
  return (
    <TextInput
      type="password"
      inputMode="numeric"
      autoComplete="off"
      maxLength={8}
      onChange={event => onValueChange(event.target.value.replace(/\D/g, ''))}
      {...rest}
    />
  );
}
