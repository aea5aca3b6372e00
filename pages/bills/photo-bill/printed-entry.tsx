import type { ReactNode } from 'react';
import { Button } from '~/kit/fields/button';
import { classNames } from '~/kit/theme/class-names';
import { toggleSkipped } from './change-bill';
import styles from './read-lines.module.css';

interface PrintedEntryProps {
  id: string;
  skipped: boolean;
  /** Nobody has said yet what the line is in the books. */
  isOpen: boolean;
  mark?: string;
  /** The name as it is printed. */
  name: string;
  facts: readonly string[];
  note: string;
  tag?: ReactNode;
  /** What the line becomes on the bill. */
  children: ReactNode;
}

/** A line or charge as the bill prints it, over what it becomes; or the word that it is left out. */
export function PrintedEntry(props: PrintedEntryProps) {
  const { id, skipped, isOpen, mark, name, facts, note, tag, children } = props;
  return (
    <li
      data-line={id}
      className={classNames(styles.entry, skipped && styles.skipped, isOpen && !skipped && styles.open)}
    >
      <div className={styles.printed}>
        <span className={styles.mark}>{mark}</span>
        <span className={styles.text}>
          <b>{name}</b>
          {facts.map(fact => ` · ${fact}`)}
          {note && <span className={styles.note}>{note}</span>}
        </span>
        <span className={styles.state}>
          {!skipped && tag}
          <Button
            size="small"
            look="quiet"
            data-enter-skip=""
            aria-pressed={skipped}
            onClick={() => toggleSkipped(id)}
          >
            {skipped ? 'Put back' : 'Leave out'}
          </Button>
        </span>
      </div>
      {!skipped && children}
    </li>
  );
}
