import type { ReactNode } from 'react';
import { WarningIcon } from '~/kit/fields/icons';
import styles from './reading.module.css';

interface ReadFailureProps {
  /** For scrolling to it and giving it the focus. */
  id: string;
  title: string;
  children: ReactNode;
}

export function ReadFailure({ id, title, children }: ReadFailureProps) {
  return (
    <div id={id} role="alert" tabIndex={-1} className={styles.failure}>
      <WarningIcon />
      <div>
        <b>{title}</b>
        <div>{children}</div>
      </div>
    </div>
  );
}
