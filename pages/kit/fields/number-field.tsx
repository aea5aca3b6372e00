import { type ComponentProps, type ReactNode, useState } from 'react';
import { Field } from './field';
import { TextInput } from './text-field';

interface NumberInputProps
  extends Omit<ComponentProps<'input'>, 'value' | 'type' | 'min' | 'max' | 'onChange' | 'onBlur'> {
  value: number;
  /** It is held between 0 and this. */
  max: number;
  /** Nothing stands there for 0. */
  blankZero?: boolean;
  onValueChange: (value: number) => void;
}

/** A number among a report's choices. It counts once the field is left: half of it would ask for another report. */
export function NumberInput({ value, max, blankZero = false, onValueChange, ...rest }: NumberInputProps) {
  const [typed, setTyped] = useState<string | null>(null);
  const leave = () => {
    if (typed === null) return;
    setTyped(null);
    const next = Math.min(max, Math.max(0, Number(typed) || 0));
    if (next !== value) onValueChange(next);
  };
  return (
    <TextInput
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

interface NumberFieldProps extends NumberInputProps {
  label: ReactNode;
  /** The width of the whole field, label included. */
  fieldWidth?: string;
}

/** A labelled `NumberInput`. */
export function NumberField({ label, fieldWidth, ...rest }: NumberFieldProps) {
  return (
    <Field label={label} width={fieldWidth}>
      <NumberInput {...rest} />
    </Field>
  );
}
