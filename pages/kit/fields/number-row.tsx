import { useId } from 'react';
import { Field } from './field';
import { NumberInput } from './number-field';
import styles from './number-row.module.css';

interface NumberRowProps<Key extends string> {
  label: string;
  keys: readonly Key[];
  values: Readonly<Record<Key, number>>;
  max: number;
  /** What a screen reader calls the field at this place, from 1. */
  nameOf: (place: number) => string;
  onValueChange: (key: Key, value: number) => void;
}

/** Numbers that belong together, such as the ends of ranges, under one label. */
export function NumberRow<Key extends string>(props: NumberRowProps<Key>) {
  const { label, keys, values, max, nameOf, onValueChange } = props;
  const id = useId();
  return (
    <Field label={label} htmlFor={`${id}-0`}>
      <div className={styles.row}>
        {keys.map((key, place) => (
          <NumberInput
            key={key}
            id={`${id}-${place}`}
            aria-label={nameOf(place + 1)}
            max={max}
            value={values[key]}
            onValueChange={value => onValueChange(key, value)}
          />
        ))}
      </div>
    </Field>
  );
}
