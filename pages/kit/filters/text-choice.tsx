import { type ComponentProps, useState } from 'react';
import { TextField } from '../fields/text-field';

interface TextChoiceProps extends Omit<ComponentProps<typeof TextField>, 'value' | 'onChange' | 'onBlur'> {
  /** The text as the address has it, or what holds where the address has none. */
  value: string;
  /** What the field takes of what is typed; all of it without this. */
  accepted?: (typed: string) => string;
  onChange: (typed: string) => void;
}

/**
 * A text among a screen's choices. The address follows the keys a moment later, and an emptied one may give way to a
 * usual value: while the user is in the field, it shows what was typed.
 */
export function TextChoice({ value, accepted = typed => typed, onChange, ...rest }: TextChoiceProps) {
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <TextField
      data-enter-advance=""
      {...rest}
      value={typed ?? value}
      onChange={({ target }) => {
        const text = accepted(target.value);
        setTyped(text);
        onChange(text);
      }}
      onBlur={() => setTyped(null)}
    />
  );
}
