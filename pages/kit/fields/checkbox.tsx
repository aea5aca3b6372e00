/*
 * Draws a native checkbox inside its label, so that a click on the text toggles it too.
 */
import type { ComponentProps, ReactNode } from 'react';
import { classNames } from '../theme/class-names';
import styles from './checkbox.module.css';

interface CheckboxProps extends Omit<ComponentProps<'input'>, 'type'> {
  label: ReactNode;
  onCheckedChange?: (checked: boolean) => void;
}

export function Checkbox({ label, onCheckedChange, onChange, className, ...rest }: CheckboxProps) {
  return (
    <label className={classNames(styles.checkbox, className)}>
      <input
        type="checkbox"
        onChange={event => {
          // The plain checked state is handed over before the event itself, and a caller may
          // listen to both.
          onCheckedChange?.(event.target.checked);
          onChange?.(event);
        }}
        {...rest}
      />
      <span>{label}</span>
    </label>
  );
}
