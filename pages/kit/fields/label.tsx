import type { ComponentProps } from 'react';
import { classNames } from '../theme/class-names';
import styles from './label.module.css';

export function Label({ className, ...rest }: ComponentProps<'label'>) {
  // biome-ignore lint/a11y/noLabelWithoutControl: the control comes with htmlFor or as content.
  return <label data-slot="label" className={classNames(styles.label, className)} {...rest} />;
}
