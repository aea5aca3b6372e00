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
  /** The largest number that the field takes; the least is 0. */
  max: number;
  /** The field is empty for 0. */
  blankZero?: boolean;
  onValueChange: (value: number) => void;
}

/** A number among a report's choices. It counts once the field is left: half a number would ask for another report. */
export function NumberInput({ value, max, blankZero = false, onValueChange, ...rest }: NumberInputProps) {
  const [typed, setTyped] = useState<string | null>(null);
  const input = useRef<HTMLInputElement>(null);
  // The field before may switch this one off when Enter has already reached it: the focus then goes on from here.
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
      // The browser isn't told of the bounds: it would refuse Enter for a number that is only to be brought within
      // them.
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
