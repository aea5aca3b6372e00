import type { ReactNode } from 'react';
import styles from './status-alert.module.css';

/** Says below a list that the books don't agree. */
export function StatusAlert({ children }: { children: ReactNode }) {
  return (
    <span role="alert" className={styles.alert}>
      {children}
    </span>
  );
}
