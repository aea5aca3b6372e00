import type { ReactNode } from 'react';
import styles from './phone-line.module.css';

interface PhoneLineProps {
  name: ReactNode;
  /** The main figure. */
  figure?: ReactNode;
  /** What else tells the line apart; what is empty is left out. */
  details: readonly (string | false | undefined)[];
}

/** A line of a dialog's list in a phone's width: what would be columns elsewhere stands below each other. */
export function PhoneLine({ name, figure, details }: PhoneLineProps) {
  return (
    <span className={styles.line}>
      <b className={styles.name}>{name}</b>
      <b className={styles.figure}>{figure}</b>
      <span className={styles.details}>{details.filter(Boolean).join(' · ')}</span>
    </span>
  );
}
