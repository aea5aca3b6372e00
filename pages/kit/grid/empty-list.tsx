import type { ReactNode } from 'react';
import styles from './empty-list.module.css';

interface EmptyListProps {
  loading: boolean;
  text?: ReactNode;
}

/** What stands in place of a list's rows. */
export function EmptyList({ loading, text = 'Nothing to show.' }: EmptyListProps) {
  if (!loading) return <p className={styles.empty}>{text}</p>;
  return (
    <p role="status" className={styles.empty}>
      <span className={styles.turning} /> Loading…
    </p>
  );
}
