import type { BillReadCheck } from '@zarvo/bill-model/bill-read/read-checks';
import styles from './photo-bill.module.css';

interface ChecksListProps {
  checks: readonly BillReadCheck[];
  /** The remarks on the bill of whoever read it. */
  notes: string;
}

export function ChecksList({ checks, notes }: ChecksListProps) {
  const remark = notes.trim();
  if (!checks.length && !remark) return null;
  return (
    <section aria-label="Checks" className={styles.checks}>
      <h2>Checks</h2>
      <ul>
        {checks.map(({ level, text }) => (
          <li key={text} className={level === 'stop' ? styles.stop : styles.check}>
            {text}
          </li>
        ))}
        {remark && <li className={styles.quiet}>{remark}</li>}
      </ul>
    </section>
  );
}
