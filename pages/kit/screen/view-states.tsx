/*
 * Renders a placeholder while a record loads, fails to load or isn't found. None of them keeps
 * state: the caller picks one and supplies its words. Loading is announced politely as a status,
 * the other two at once as alerts. A failure can be tried again, whereas a missing record offers
 * only the way home.
 */
import { Link } from '@tanstack/react-router';
import { Button, buttonClass } from '../fields/button';
import styles from './view-states.module.css';

// What a screen shows in place of its record.

export function LoadingState({ label }: { label: string }) {
  // The blocks hold no text, so the label is all that a screen reader can say.
  return (
    <div role="status" aria-label={label} className={styles.loading}>
      <div className={styles.title} />
      <div className={styles.low} />
      <div className={styles.tall} />
    </div>
  );
}

interface ErrorStateProps {
  message: string;
  onRetry: () => void;
  retryLabel?: string;
}

export function ErrorState({ message, onRetry, retryLabel = 'Try again' }: ErrorStateProps) {
  return (
    <div role="alert" className={styles.state}>
      <p className={styles.error}>{message}</p>
      <Button onClick={onRetry}>{retryLabel}</Button>
    </div>
  );
}

/** `what` is a noun such as "bill". */
export function NotFoundState({ what }: { what: string }) {
  return (
    <div role="alert" className={styles.state}>
      <p className={styles.missing}>This {what} does not exist.</p>
      <p className={styles.muted}>It may have been deleted, or the link may be mistyped.</p>
      <Link to="/" className={buttonClass()}>
        Back to home
      </Link>
    </div>
  );
}
