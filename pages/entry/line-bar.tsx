import type { ReactNode } from 'react';
import { classNames } from '~/kit/theme/class-names';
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

/** Facts that stay together: where the bar has two lines, each row has one. */
export function FactRow({ children }: { children: ReactNode }) {
  return <div className={styles.row}>{children}</div>;
}

interface FactProps {
  label?: string;
  warn?: boolean;
  /** Keeps the room of a usual text, so that those after it stand still. */
  steady?: boolean;
  children: ReactNode;
}

export function Fact({ label, warn, steady, children }: FactProps) {
  return (
    <span className={classNames(warn && styles.warn, steady && styles.steady)}>
      {label && <span className={styles.label}>{label} </span>}
      {children}
    </span>
  );
}
