import { type ComponentProps, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { pressEnter } from '../keyboard/enter-navigation';
import { Field } from './field';
import { TextInput } from './text-field';

interface NumberInputProps
  extends Omit<
    ComponentProps<'input'>,
    'ref' | 'value' | 'type' | 'min' | 'max' | 'step' | 'onChange' | 'onBlur'
  > {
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
  const input = useRef<HTMLInputElement>(null);
  // The number before it may switch the field off when Enter has already reached it.
  useLayoutEffect(() => {
    const field = input.current;
    if (rest.disabled && field && field === document.activeElement) pressEnter(field);
  }, [rest.disabled]);
  const leave = () => {
    if (typed === null) return;
    setTyped(null);
    const next = Math.min(max, Math.max(0, Number(typed) || 0));
    if (next !== value) onValueChange(next);
  };
  return (
    <TextInput
      type="number"
      // With bounds of the browser's own, Enter would be refused where the number is only to be held.
      step="any"
      aria-valuemin={0}
      aria-valuemax={max}
      {...rest}
      ref={input}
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
