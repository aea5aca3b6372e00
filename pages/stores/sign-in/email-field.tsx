/*
 * Draws the email input that the sign-in and create forms share, keeping no state: the text comes
 * from the caller, and each edit goes back to it untrimmed.
 */
import { TextField } from '~/kit/fields/text-field';

interface EmailFieldProps {
  value: string;
  onValueChange: (email: string) => void;
  /** The form begins at this field. */
  first?: boolean;
}

export function EmailField({ value, onValueChange, first = false }: EmailFieldProps) {
  return (
    <TextField
      name="email"
      label="Email"
      type="email"
      autoComplete="username"
      autoCapitalize="none"
      autoCorrect="off"
      required
      data-autofocus={first ? '' : undefined}
      value={value}
      onChange={event => onValueChange(event.target.value)}
    />
  );
}
