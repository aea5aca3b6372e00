import { type ComponentProps, type ReactNode, useState } from 'react';
import { classNames } from '../theme/class-names';
import { Field, fieldInputClass } from './field';
import { useFieldControl } from './field-control';
import styles from './select.module.css';

export interface SelectOption<Value extends string = string> {
  readonly value: Value;
  readonly label: string;
  readonly disabled?: boolean;
  /** The heading over the option and those that follow it with the same one. */
  readonly group?: string;
}

interface SelectProps<Value extends string = string> extends Omit<ComponentProps<'select'>, 'value'> {
  options: readonly SelectOption<Value>[];
  value: Value;
  onValueChange: (value: Value) => void;
}

/**
 * A short list of choices. With `required` the empty value is no choice, and the list opens as soon as Enter
 * reaches the field; otherwise it is one like any other, such as "All".
 */
export function Select<Value extends string>(props: SelectProps<Value>) {
  const { options, value: chosen, onValueChange, className, onChange, onBlur, ...rest } = props;
  const unchosen = options.find(({ value }) => value === '');
  // "Choose" stays among the options until the field is left: the first letter of a name that none has may have chosen
  // one of them, which the user must be able to take back.
  const [left, setLeft] = useState<SelectOption<Value>>();
  const listed = left && !unchosen ? [left, ...options] : options;
  // The browser would show the first option, such as "All", for a choice that the list lacks: one of other books, or one
  // that is still to be read.
  const isUnknown = chosen !== '' && !listed.some(({ value }) => value === chosen);
  const groups = [...new Set(listed.map(({ group }) => group))];
  return (
    <select
      data-enter-advance=""
      value={chosen}
      {...useFieldControl()}
      className={classNames(fieldInputClass, styles.select, className)}
      onChange={event => {
        const next = listed.find(option => option.value === event.target.value);
        if (unchosen) setLeft(unchosen);
        if (next) onValueChange(next.value);
        onChange?.(event);
      }}
      onBlur={event => {
        setLeft(undefined);
        onBlur?.(event);
      }}
      {...rest}
    >
      {isUnknown && (
        <option value={chosen} disabled hidden>
          —
        </option>
      )}
      {groups.map(group => {
        const drawn = listed.filter(option => option.group === group).map(drawOption);
        return group ? (
          <optgroup key={group} label={group}>
            {drawn}
          </optgroup>
        ) : (
          drawn
        );
      })}
    </select>
  );
}

function drawOption({ value, label, disabled }: SelectOption) {
  return (
    <option key={value} value={value} disabled={disabled}>
      {label}
    </option>
  );
}

interface SelectFieldProps<Value extends string = string> extends SelectProps<Value> {
  label: ReactNode;
  /** The width of the whole field, label included. */
  fieldWidth?: string | undefined;
}

/** A labelled `Select`. */
export function SelectField<Value extends string>(props: SelectFieldProps<Value>) {
  const { label, fieldWidth, id, name, ...rest } = props;
  return (
    <Field label={label} htmlFor={id} name={name} width={fieldWidth}>
      <Select {...rest} />
    </Field>
  );
}
