import type { ReactNode } from 'react';
import styles from './devices.module.css';

interface FactProps {
  label: string;
  className?: string | undefined;
  children: ReactNode;
}

/** A fact beside others in a line; on a phone its label goes to the next line with it. */
export function Fact({ label, className, children }: FactProps) {
  return (
    <div className={styles.fact}>
      <dt>{label}</dt>
      <dd className={className}>{children}</dd>
    </div>
  );
}
