import { Link } from '@tanstack/react-router';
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

/** Says that debits and credits differ, and leads to what makes them differ. */
export function DifferenceAlert({ children }: { children: ReactNode }) {
  return (
    <>
      <StatusAlert>{children}</StatusAlert>
      <span>
        <Link to="/reports/financial-reports/unbalanced-documents">Find the cause</Link> (8 P)
      </span>
    </>
  );
}
