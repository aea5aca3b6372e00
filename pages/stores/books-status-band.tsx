/*
 * Draws the band that tells where the open books can be edited. The active session, the store
 * directory and the right to write go into `booksStatus`, whose answer gives the text, the tone
 * and the buttons; a `null` answer leaves no band. A need to sign in takes the place of all that.
 * The state of the running action is shared with other screens, so its progress or error appears
 * here too, wherever it was started.
 */
import { useEffect } from 'react';
import { Button } from '~/kit/fields/button';
import { classNames } from '~/kit/theme/class-names';
import { LaterPart, useLaterPart } from '~/runtime/later-part';
import { type ActiveSession, useActiveSession } from '~/runtime/session/active-session';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { clearActionOutcome, useActionState } from './action-state';
import { booksStatus } from './books-status';
import styles from './books-status-band.module.css';
import { openYear } from './open-year';
import { OperationProgressBar } from './operation-progress-bar';
import { busyMessage } from './operation-text';
import { useReplacedWarning } from './replaced-warning';
import { SIGN_IN_NEEDS, type SignInNeed } from './sign-in-need';
import { type StoreDirectory, useStoreDirectory } from './store-directory';

/**
 * The dynamic import keeps the sign-in form out of the code loaded at first; it is created once at
 * module level, so renders share one load.
 */
const signInAgain = new LaterPart(async () => (await import('./sign-in/sign-in-again')).SignInAgain);

const LABEL = 'Where these books are edited';

/** One line under the header that says where the open books can be edited, and leads there. */
export function BooksStatusBand() {
  const session = useActiveSession();
  // The hooks of `SessionBand` need a session, so the check sits in a component of its own and
  // they run only when there is one.
  return session ? <SessionBand session={session} /> : null;
}

function SessionBand({ session }: { session: ActiveSession }) {
  const directory = useStoreDirectory();
  const { busy, error, progress } = useActionState();
  const writable = useRuntime().permissions.includes('accounting.write');
  const store = directory.stores.find(({ store_id }) => store_id === session.storeId);
  // Without the store in the directory there is no input, and so no status and no band. The
  // warning hook below still has to be called and takes the `null`.
  const input = store ? directory.input(store, session.ledgerId) : null;
  useReplacedWarning(directory, input);
  useEffect(() => {
    // A failure from the time when nothing could be edited no longer matters.
    if (writable) clearActionOutcome();
  }, [writable]);
  // Comes after the hooks, since React needs them to run in the same order at each render, and
  // before the status, which a missing sign-in overrules.
  if (directory.signInNeed) return <SignInBand directory={directory} need={directory.signInNeed} />;
  const status = input && booksStatus(session, input, writable);
  if (!status) return null;

  const { tone, before, strong, text, ways } = status;
  // Text of the running action; while it is there, an earlier error is held back.
  const busyText = busyMessage(busy, progress);
  // The same year is opened with another right: its screen and what is typed there stay.
  const stayHere = () => undefined;
  // Any running action disables the buttons, not just one started here. Labels serve as keys, so
  // the ways of one status must differ in their labels.
  return (
    <section aria-label={LABEL} className={classNames(styles.band, styles[tone])}>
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
          onClick={() => void openYear(directory, input, stayHere, mode)}
        >
          {label}
        </Button>
      ))}
      {busy && <OperationProgressBar progress={progress} label={busyText} className={styles.progress} />}
    </section>
  );
}

function SignInBand({ directory, need }: { directory: StoreDirectory; need: SignInNeed }) {
  const { strong, text } = SIGN_IN_NEEDS[need];
  // Empty until the import has arrived; the message is shown at once and the form joins it later.
  const SignInAgain = useLaterPart(signInAgain);
  return (
    <section aria-label={LABEL} className={classNames(styles.band, styles.error)}>
      <p role="status" className={styles.text}>
        <strong>{strong}</strong>
        {text}
      </p>
      {SignInAgain && <SignInAgain directory={directory} />}
    </section>
  );
}
