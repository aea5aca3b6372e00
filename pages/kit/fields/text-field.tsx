import type { ComponentProps, ReactNode } from 'react';
import { classNames } from '../theme/class-names';
import { Field } from './field';
import { useFieldControl } from './field-control';

/** An entry input for a `Field` that holds more than one. */
export function TextInput({ className, ...rest }: ComponentProps<'input'>) {
  const field = useFieldControl();
  return (
    <input
      type="text"
      autoComplete="off"
      spellCheck={false}
      {...field}
      className={classNames(field.className, className)}
      {...rest}
    />
  );
}

export interface TextFieldProps extends ComponentProps<'input'> {
  label: ReactNode;
  /** The width of the whole field, label included. */
  fieldWidth?: string | undefined;
  help?: ReactNode;
}

/** A labelled entry input. */
export function TextField({ label, fieldWidth, help, id, name, ...rest }: TextFieldProps) {
  return (
    <Field label={label} htmlFor={id} name={name} width={fieldWidth} help={help}>
      <TextInput {...rest} />
    </Field>
  );
}
