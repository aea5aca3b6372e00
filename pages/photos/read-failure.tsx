import type { ReactNode } from 'react';
import { WarningIcon } from '~/kit/fields/icons';
import styles from './reading.module.css';

interface ReadFailureProps {
  /** The id by which the page scrolls to the failure and focuses it. */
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
