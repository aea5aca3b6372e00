import type { ReactNode } from 'react';
import styles from './line-bar.module.css';

/** The looks of a label, a warning and a figure that holds, for what isn't a `Fact`. */
export const LINE_BAR_CLASSES = { label: styles.label, warn: styles.warn, fixed: styles.fixed };

/** One line under the grid with all that is known of the line under the focus. */
export function LineBar({ children }: { children: ReactNode }) {
  return (
    <div className={styles.place}>
      <div role="status" aria-label="This line" className={styles.bar}>
        {children}
      </div>
    </div>
  );
}

interface FactProps {
  label?: string;
  warn?: boolean;
  children: ReactNode;
}

export function Fact({ label, warn, children }: FactProps) {
  return (
    <span className={warn ? styles.warn : undefined}>
      {label && <span className={styles.label}>{label} </span>}
      {children}
    </span>
  );
}
