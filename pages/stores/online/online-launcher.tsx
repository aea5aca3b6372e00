/*
 * Shows the start page of the online books, steered by the session query: a visitor gets the
 * sign-in form, and a signed-in reader goes to the page that the address asks for or, without one,
 * to his companies. There the year is chosen from the address, the remembered company and today's
 * date, and its latest backup replaces this page. Where that doesn't happen, because the address
 * asks for a choice, the year has no backup or loading failed, buttons and keys lead on to the
 * company dialog and the list of backups.
 */
import { useQuery } from '@tanstack/react-query';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { Button } from '~/kit/fields/button';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { MAIN_CONTENT_ID } from '~/kit/keyboard/page-elements';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { KeyLegend } from '~/kit/legend/key-legend';
import { classNames } from '~/kit/theme/class-names';
import { errorMessage } from '~/runtime/books/api-error';
import { PageTitle } from '~/runtime/page-title';
import styles from '../launcher/launcher.module.css';
import { LauncherBands } from '../launcher/launcher-header';
import { todayIst, yearLabel } from '../years';
import { OnlineCompanyDialog, replaceByLatestBackup } from './company-dialog';
import { OnlineBackupsScreen } from './online-backups';
import { chooseOnlineLedger, pageAskedFor, rememberedOnlineStore } from './online-books';
import {
  getOnlineSession,
  getOnlineVersion,
  isSignedOut,
  onlineSessionKey,
  onlineSignOut,
} from './online-client';
import { OnlineSignIn } from './online-sign-in';
import { useOnlineLedgers, useSignOutElsewhere } from './use-online';

/**
 * The answers never go stale, so returning to the tab doesn't ask again. The session changes
 * through the cache, when `onlineSignIn` or `onlineSignOut` writes to it, or through "Try again".
 */
const ONCE = { retry: false, staleTime: Number.POSITIVE_INFINITY } as const;

/** Signs the reader in and opens the company that he read last. */
export function OnlineLauncher({ appearance }: { appearance: ReactNode }) {
  const session = useQuery({ queryKey: onlineSessionKey, queryFn: getOnlineSession, ...ONCE });
  const build = useQuery({ queryKey: ['online-build'], queryFn: getOnlineVersion, ...ONCE });
  // Empty unless the address names a page of this origin, so `AskedPage` isn't sent to another
  // site.
  const page = pageAskedFor(location);
  // The form is tied to null and not to a missing value: while the check runs or after it has
  // failed, the data is undefined, and nobody should be asked to sign in for that.
  return (
    <LauncherBands
      email={session.data?.email}
      build={build.data}
      onSignOut={() => void onlineSignOut()}
      appearance={appearance}
    >
      <PageTitle title="Zarvo Online" />
      <main id={MAIN_CONTENT_ID} tabIndex={-1} className={styles.main}>
        {session.isPending && <Message text="Checking sign-in…" />}
        {session.isError && (
          <Message text={errorMessage(session.error)} failed>
            <Button look="primary" onClick={() => void session.refetch()}>
              Try again
            </Button>
          </Message>
        )}
        {session.data && (page ? <AskedPage page={page} /> : <Companies />)}
        {session.data === null && <OnlineSignIn reason={signInReason(page)} />}
      </main>
    </LauncherBands>
  );
}

/**
 * Two facts decide the text: whether an earlier sign-in ended and whether a page waits behind this
 * one. With neither, the form needs no reason.
 */
function signInReason(page: string): string {
  const ended = new URLSearchParams(location.search).get('view') === 'signed-out';
  if (!page) return ended ? 'Your sign-in has ended. Sign in again.' : '';
  return ended
    ? 'Your sign-in has ended. Sign in again, and the page that you had open comes back.'
    : 'Sign in, and the page that you asked for opens.';
}

function AskedPage({ page }: { page: string }) {
  // This page is replaced, since the browser's Back would only lead here, and on again.
  useEffect(() => location.replace(page), [page]);
  return <Message text="Opening the page that you asked for…" />;
}

interface MessageProps {
  heading?: string;
  text: string;
  failed?: boolean;
  children?: ReactNode;
}

/**
 * A failure takes the role of an alert, which screen readers announce at once; other texts are
 * announced as a status.
 */
function Message({ heading = 'Zarvo Online', text, failed = false, children }: MessageProps) {
  return (
    <section className={styles.card}>
      <h1>{heading}</h1>
      <p role={failed ? 'alert' : 'status'} className={classNames(styles.status, failed && styles.failure)}>
        {text}
      </p>
      <div className={styles.ways}>{children}</div>
    </section>
  );
}

/** What the address asks for when the page opens. */
function askedFor() {
  const search = new URLSearchParams(location.search);
  const view = search.get('view') ?? '';
  return {
    ledger: search.get('ledger') ?? '',
    view,
    next: view === 'companies' ? (search.get('next') ?? '') : '',
  };
}

function Companies() {
  // The function itself is passed, so the address is read once. `back` later resets the address to
  // "/", and what was asked for must outlast that.
  const [asked] = useState(askedFor);
  // Null means that the list of backups is closed. An empty id still opens it, and the screen then
  // falls back to the first company, so the checks below compare with null.
  const [backupsOf, setBackupsOf] = useState(asked.view === 'backups' ? asked.ledger : null);
  const [picking, setPicking] = useState(asked.view === 'companies');
  // Outlasts renders, so a refetch that brings a new `year` object doesn't start the opening a
  // second time.
  const opened = useRef(false);
  const buttons = useRef<HTMLDivElement>(null);
  const ledgers = useOnlineLedgers();
  useSignOutElsewhere();
  const { data = [], isLoading } = ledgers;
  const error = isSignedOut(ledgers.error) ? null : ledgers.error;
  const choosing = asked.view === 'companies';
  // While the years load, the list is empty and this is null.
  const year = chooseOnlineLedger(data, {
    wanted: asked.ledger,
    remembered: rememberedOnlineStore(),
    today: todayIst(),
  });
  // Derived anew at each render. If the page began with the list of backups, going back makes this
  // true for a year that has a backup, and its latest one opens.
  const opening = !choosing && backupsOf === null && Boolean(year?.latest_backup_id) && !error;
  useEffect(() => {
    if (!opening || !year || opened.current) return;
    opened.current = true;
    replaceByLatestBackup(year);
  }, [opening, year]);
  const waiting = isLoading || opening;
  useEffect(() => {
    // Puts the focus on the first button once there is nothing to wait for, and again when the
    // dialog closes, so that the keyboard has a place to go on from.
    if (!waiting && !picking) buttons.current?.querySelector('button')?.focus({ preventScroll: true });
  }, [waiting, picking]);
  const showBackups = (ledger: string) => {
    // Closes the dialog as well, or it would stand open again after the way back from the list.
    setPicking(false);
    setBackupsOf(ledger);
  };
  // Stands above the early return, since hooks must run in the same order at each render. Both
  // keys are off while the list of backups is open, because that screen sets its own.
  useScreenKeys({
    company: {
      run: () => setPicking(true),
      enabled: backupsOf === null && data.length > 0,
      label: 'Company and year',
    },
    details: {
      run: () => showBackups(year?.ledger_id ?? ''),
      enabled: backupsOf === null && year !== null,
      label: 'Backups',
    },
  });

  if (backupsOf !== null) {
    const back = () => {
      // Clears the request from the address without loading a page, so that a reload doesn't open
      // the list again.
      history.replaceState(null, '', '/');
      setBackupsOf(null);
    };
    return <OnlineBackupsScreen ledgerId={backupsOf} next={asked.next} onBack={back} />;
  }
  // With a choice pending, the year found here is merely a fallback, so its name isn't shown as a
  // heading.
  const heading = year && !choosing ? `${year.store_name} ${yearLabel(year)}` : 'Zarvo Online';
  const text = () => {
    // Comes first, since the year is null during loading and the reader would be told that there
    // are none.
    if (isLoading) return 'Loading your companies…';
    if (error) return errorMessage(error);
    if (choosing) return 'That backup is not available. Choose a company and year.';
    if (!year) return 'No financial years you can view.';
    return year.latest_backup_id ? `Opening ${heading}…` : `${heading} has no verified backup yet.`;
  };
  // A text that remains after the waiting tells why nothing opened, so it is marked as failed even
  // where no request went wrong, as for a year without a backup.
  return (
    <>
      <Message heading={heading} text={text()} failed={!waiting}>
        {!waiting && (
          <div ref={buttons} className={styles.ways}>
            {error ? (
              <Button look="primary" onClick={() => void ledgers.refetch()}>
                Try again
              </Button>
            ) : (
              <Button look="primary" onClick={() => setPicking(true)} {...shortcutProps('company')}>
                Company and year <KeyHint job="company" />
              </Button>
            )}
            {year && (
              <Button onClick={() => showBackups(year.ledger_id)} {...shortcutProps('details')}>
                Backups <KeyHint job="details" />
              </Button>
            )}
          </div>
        )}
      </Message>
      <OnlineCompanyDialog
        open={picking}
        onClose={() => setPicking(false)}
        openLedgerId=""
        onBackups={showBackups}
        next={asked.next}
      />
      <KeyLegend keys={['help']} omit={['company', 'details']} />
    </>
  );
}
