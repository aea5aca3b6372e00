import type { Ref } from 'react';
import { TextField } from '~/kit/fields/text-field';
import { saveOnEnter } from '~/kit/form/entry-form';

interface PasswordFieldProps {
  value: string;
  onValueChange: (password: string) => void;
  minLength?: number;
  ref?: Ref<HTMLInputElement>;
}

/** A field for the password of an account that there is already: Enter signs in. */
export function PasswordField({ value, onValueChange, ...rest }: PasswordFieldProps) {
  return (
    <TextField
      name="password"
      label="Password"
      type="password"
      autoComplete="current-password"
      required
      maxLength={256}
      value={value}
      onChange={event => onValueChange(event.target.value)}
      onKeyDown={saveOnEnter}
      {...rest}
    />
  );
}
