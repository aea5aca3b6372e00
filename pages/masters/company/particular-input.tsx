/*
 * Renders one text box of the company form without keeping its text: the value comes from the
 * caller, and each keystroke goes back to it already stripped or capitalised as the field asks.
 * The caller's problem text also becomes the input's custom validity, so the browser's own form
 * validation counts the box as invalid.
 */
import { useLayoutEffect, useRef } from 'react';
import { TextInput } from '~/kit/fields/text-field';
import styles from './company.module.css';
import type { ParticularField } from './model';

const MAX_LENGTH = 200;

interface ParticularInputProps {
  field: ParticularField;
  value: string;
  /** What is wrong with the value; the form then isn't saved. */
  problem: string | undefined;
  /** The field is empty, and bills can't do without it. */
  needed: boolean;
  begins: boolean;
  onChange: (text: string) => void;
}

export function ParticularInput(props: ParticularInputProps) {
  const { field, value, problem = '', needed, begins, onChange } = props;
  const { capitals, digits, maxLength = MAX_LENGTH, inputMode, type, placeholder } = field;
  const input = useRef<HTMLInputElement>(null);
  // Only an empty string makes the input valid again, hence the default of '' for a missing
  // problem.
  useLayoutEffect(() => input.current?.setCustomValidity(problem), [problem]);
  return (
    <TextInput
      ref={input}
      maxLength={maxLength}
      inputMode={inputMode}
      type={type}
      placeholder={placeholder}
      {...(problem && { 'aria-invalid': true, title: problem })}
      aria-required={needed || undefined}
      className={needed ? styles.needed : undefined}
      data-autofocus={begins ? '' : undefined}
      value={value}
      onChange={({ target }) => {
        // With digits set, '98-49 0' goes up as '98490'.
        const text = digits ? target.value.replace(/\D/g, '') : target.value;
        onChange(capitals ? text.toUpperCase() : text);
      }}
    />
  );
}
