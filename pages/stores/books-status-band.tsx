import { useNavigate } from '@tanstack/react-router';
import { Button } from '~/kit/fields/button';
import { classNames } from '~/kit/theme/class-names';
import { type ActiveSession, useActiveSession } from '~/runtime/session/active-session';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { useActionState } from './action-state';
import { booksStatus } from './books-status';
import styles from './books-status-band.module.css';
import { openYear } from './open-year';
import { OperationProgressBar } from './operation-progress-bar';
import { busyMessage } from './operation-text';
import { useStoreDirectory } from './store-directory';

/** One line under the header that says where the open books can be edited, and leads there. */
export function BooksStatusBand() {
  const session = useActiveSession();
  return session ? <SessionBand session={session} /> : null;
}

function SessionBand({ session }: { session: ActiveSession }) {
  const directory = useStoreDirectory();
  const { busy, error, progress } = useActionState();
  const navigate = useNavigate();
  const writable = useRuntime().permissions.includes('accounting.write');
  const store = directory.stores.find(({ store_id }) => store_id === session.storeId);
  if (!store) return null;
  const input = directory.input(store, session.ledgerId);
  const status = booksStatus(session, input, writable);
  if (!status) return null;

  const { tone, before, strong, text, ways } = status;
  const busyText = busyMessage(busy, progress);
  const goHome = () => void navigate({ to: '/' });
  return (
    <section aria-label="Where these books are edited" className={classNames(styles.band, styles[tone])}>
      <p role="status" className={styles.text}>
        {before}
        <strong>{strong}</strong>
        {text}
        {busyText && <span className={styles.busy}> {busyText}</span>}
        {!busyText && error && <span className={styles.failure}> {error}</span>}
      </p>
      {ways.map(({ label, mode }) => (
        <Button
          key={label}
          size="small"
          disabled={busy !== ''}
          onClick={() => void openYear(directory, input, goHome, mode)}
        >
          {label}
        </Button>
      ))}
      {busy && <OperationProgressBar progress={progress} label={busyText} className={styles.progress} />}
    </section>
  );
}
