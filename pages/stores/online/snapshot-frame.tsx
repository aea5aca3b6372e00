/*
 * Holds back its children until the server reports the backup as ready. The hook below sends
 * openSnapshot once for each try and then polls with getSnapshot. A failed state is the server's
 * verdict and ends the polling, whereas a failure text comes from a request that went wrong and
 * may clear by itself at the next answer.
 */
import type { SnapshotState } from '@zarvo/native-contract/online/online';
import { type ReactNode, useEffect, useState } from 'react';
import { Button, buttonClass } from '~/kit/fields/button';
import { MAIN_CONTENT_ID } from '~/kit/keyboard/page-elements';
import { classNames } from '~/kit/theme/class-names';
import { ApiError, errorMessage } from '~/runtime/books/api-error';
import { PageTitle } from '~/runtime/page-title';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { signInAgain } from '~/runtime/session/sign-in-again';
import styles from '../launcher/launcher.module.css';
import {
  mergeSnapshotInfo,
  onlineCompaniesPath,
  onlineHomePath,
  snapshotBannerParts,
  snapshotInnerPath,
  snapshotOpeningText,
} from './online-books';
import { getSnapshot, isSignedOut, openSnapshot } from './online-client';
import { useSignOutElsewhere } from './use-online';

/**
 * Counted from the end of one request to the start of the next, so a slow answer never leads to
 * overlapping polls within a try.
 */
const ASK_EVERY_MS = 1_000;

/** Shows the books once the server has opened the backup, and how far it is until then. */
export function SnapshotFrame({ children }: { children: ReactNode }) {
  const runtime = useRuntime();
  const { backupId = '', ledgerId = '', businessName = '', gstin = '' } = runtime;
  const { fyStart = '', fyEnd = '', capturedAt = '', kind = '', source = '' } = runtime;
  const { state, failure, retry } = useOpenSnapshot(backupId);
  // Has to stay above the early return: React needs the same hooks at every render, and a sign-out
  // in another tab must also count while the books are shown.
  useSignOutElsewhere();
  if (state?.state === 'ready') return children;

  const info = { businessName, gstin, fyStart, fyEnd, capturedAt, kind, source };
  const failed = state?.state === 'failed';
  // The server's verdict comes first. Otherwise a request error takes the place of the progress
  // text until an answer clears it.
  const text = failed ? snapshotOpeningText(state) : failure || snapshotOpeningText(state);
  return (
    <main id={MAIN_CONTENT_ID} tabIndex={-1} className={styles.main}>
      <PageTitle title="Opening backup" />
      <section className={styles.card}>
        <h1>Opening backup</h1>
        <p role={failed ? 'alert' : 'status'} className={classNames(styles.status, failed && styles.failure)}>
          {[...snapshotBannerParts(mergeSnapshotInfo(info, state)), text].join(' · ')}
        </p>
        <div className={styles.ways}>
          {(failed || failure) && (
            <>
              <Button look="primary" autoFocus onClick={retry}>
                Retry
              </Button>
              <a
                href={onlineHomePath(state?.ledger_id || ledgerId, 'backups')}
                className={buttonClass('outline')}
              >
                Other backups
              </a>
            </>
          )}
        </div>
      </section>
    </main>
  );
}

function useOpenSnapshot(backupId: string) {
  const [state, setState] = useState<SnapshotState | null>(null);
  const [failure, setFailure] = useState('');
  const [tries, setTries] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each try begins anew.
  useEffect(() => {
    // Turns false when the backup or the try changes or the frame unmounts. An answer that is
    // still under way then neither sets state nor starts another timer.
    let isWanted = true;
    let timer: ReturnType<typeof setTimeout>;
    const ask = async (request: typeof getSnapshot) => {
      // Stays false when the request throws, so an ordinary error is followed by another poll. The
      // returns in the catch leave before the timer is set.
      let isSettled = false;
      try {
        const next = await request(backupId);
        if (!isWanted) return;
        setState(next);
        setFailure('');
        isSettled = next.state === 'ready' || next.state === 'failed';
      } catch (error) {
        if (!isWanted) return;
        if (isSignedOut(error)) return signInAgain();
        if (error instanceof ApiError && error.status === 404) {
          // Replaces the history entry, so that Back does not lead to a backup the server answers
          // with 404.
          return location.replace(onlineCompaniesPath(snapshotInnerPath(location, backupId)));
        }
        setFailure(errorMessage(error));
      }
      if (!isSettled) timer = setTimeout(() => void ask(getSnapshot), ASK_EVERY_MS);
    };
    void ask(openSnapshot);
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [backupId, tries]);
  // The new count reruns the effect, whose cleanup stops any pending poll before openSnapshot is
  // sent again.
  const retry = () => {
    setState(null);
    setFailure('');
    setTries(tries + 1);
  };
  return { state, failure, retry };
}
