import type { ComponentProps } from 'react';
import { useFieldControl } from '~/kit/fields/field-control';
import { classNames } from '~/kit/theme/class-names';
import styles from './growing-text.module.css';

/** A field for one line of text that becomes higher when its text needs it; Enter goes on all the same. */
export function GrowingText(props: ComponentProps<'textarea'>) {
  const field = useFieldControl();
  return (
    <textarea
      rows={1}
      autoComplete="off"
      spellCheck={false}
      data-enter-advance=""
      {...field}
      className={classNames(field.className, styles.text)}
      {...props}
    />
  );
}
