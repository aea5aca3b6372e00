import type { ComponentProps } from 'react';
import { classNames } from '../theme/class-names';
import styles from './input.module.css';

/** The boxed look of a text input. */
const inputClass = styles.input ?? '';

export function Input({ className, ...rest }: ComponentProps<'input'>) {
  return <input className={classNames(inputClass, className)} {...rest} />;
}
