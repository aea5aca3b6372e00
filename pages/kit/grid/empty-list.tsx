/*
 * Draws one paragraph where rows would be: a spinner while `loading`, whatever `text` says, and
 * otherwise the text.
 */
import type { ReactNode } from 'react';
import { KeyedText } from '../keyboard/key-hint';
import { Spinner } from '../progress/spinner';
import styles from './empty-list.module.css';

interface EmptyListProps {
  loading: boolean;
  text?: ReactNode;
}

/** What stands in place of a list's rows. */
export function EmptyList({ loading, text = 'Nothing to show.' }: EmptyListProps) {
  // A null `text` gets no default and leaves the paragraph empty.
  if (!loading) {
    return <p className={styles.empty}>{typeof text === 'string' ? <KeyedText>{text}</KeyedText> : text}</p>;
  }
  return (
    <p role="status" className={styles.empty}>
      <Spinner /> Loading…
    </p>
  );
}
