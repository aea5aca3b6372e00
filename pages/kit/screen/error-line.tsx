import { errorMessage } from '~/runtime/books/api-error';
import { Button } from '../fields/button';
import { KeyedText } from '../keyboard/key-hint';
import { focusMainStart } from '../keyboard/screen-start';
import styles from './error-line.module.css';

interface ErrorLineProps {
  error: Error | null | undefined;
  onRetry?: (() => void) | undefined;
}

/** Says above a list why it could not be read. */
export function ErrorLine({ error, onRetry }: ErrorLineProps) {
  if (!error) return null;
  const retry = () => {
    // The button goes with the message, and would take the focus along.
    focusMainStart();
    onRetry?.();
  };
  return (
    <p role="alert" className={styles.error}>
      <KeyedText>{errorMessage(error)}</KeyedText>
      {onRetry && (
        <Button size="small" onClick={retry}>
          Retry
        </Button>
      )}
    </p>
  );
}
