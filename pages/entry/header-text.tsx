import { type ChangeEvent, useLayoutEffect, useRef } from 'react';
import { Field } from '~/kit/fields/field';
import { EMPTY_FIELD } from '~/kit/fields/field-control';
import { TextInput } from '~/kit/fields/text-field';
import { writeText } from './write-text';

interface HeaderTextProps {
  id: string;
  label: string;
  width: string;
  value: string;
  onText: (text: string) => void;
  form?: keyof typeof FORMS;
  maxLength?: number;
  disabled?: boolean;
  required?: boolean;
  pattern?: string;
  placeholder?: string;
  /** What is wrong with the text. */
  problem?: string;
  help?: string | undefined;
}

const FORMS = {
  text: (text: string) => text,
  capitals: (text: string) => text.toUpperCase(),
  digits: (text: string) => text.replace(/\D/g, ''),
  phone: (text: string) => text.replace(/[^\d+ ]/g, ''),
};

/** A text of the header; what the field doesn't take is left out as it is typed. */
export function HeaderText(props: HeaderTextProps) {
  const { id, label, width, form = 'text', onText, problem, help, ...rest } = props;
  const input = useRef<HTMLInputElement>(null);
  // Enter stays in an empty field that is required, and the browser would say why in its own words.
  const isMissing = rest.required && !rest.value;
  useLayoutEffect(() => input.current?.setCustomValidity(isMissing ? EMPTY_FIELD : ''), [isMissing]);
  const change = ({ target }: ChangeEvent<HTMLInputElement>) => {
    const caret = FORMS[form](target.value.slice(0, target.selectionStart ?? 0)).length;
    writeText(target, FORMS[form](target.value), caret);
    onText(target.value);
  };
  return (
    <Field label={label} htmlFor={id} width={width} help={help}>
      <TextInput
        {...rest}
        ref={input}
        inputMode={form === 'digits' ? 'numeric' : undefined}
        title={problem || undefined}
        aria-invalid={problem ? true : undefined}
        onChange={change}
      />
    </Field>
  );
}
