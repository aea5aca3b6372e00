/*
 * Resumes a kept bill read once the store is ready and shows a band about it outside the photo
 * page. The stored bill alone decides what is drawn: a read in progress shows a running clock, an
 * ended one that is still unseen shows its outcome, and otherwise there is nothing.
 */
import { Link, useRouterState } from '@tanstack/react-router';
import { useEffect } from 'react';
import { Button } from '~/kit/fields/button';
import { CheckIcon, CloseIcon, WarningIcon } from '~/kit/fields/icons';
import { Spinner } from '~/kit/progress/spinner';
import { classNames } from '~/kit/theme/class-names';
import { resumeBillRead } from '~/runtime/photo-bill/bill-read-run';
import { PHOTO_BILL_PATH } from '~/runtime/photo-bill/photo-bill-database';
import { updatePhotoBill, usePhotoBill, usePhotoBillReady } from '~/runtime/photo-bill/photo-bill-store';
import { useElapsedSeconds } from './elapsed';
import styles from './photo-bill-status.module.css';
import { Elapsed } from './read-box';

/** Tells on every other screen how the reading of a bill goes on, and takes up a read that a page left. */
export function PhotoBillStatus() {
  const isReady = usePhotoBillReady();
  const { reading, failed, unseen } = usePhotoBill();
  // Selecting a plain boolean spares a render when the path changes between two other screens.
  const isThere = useRouterState({ select: state => state.location.pathname === PHOTO_BILL_PATH });
  useEffect(() => {
    // Stands before the early return, so a read is resumed on the photo page as well, where no
    // band shows.
    if (isReady) resumeBillRead();
  }, [isReady]);
  if (!isReady || isThere) return null;
  if (reading) return <Reading since={reading.since} />;
  return unseen && <Ended hasFailed={failed !== null} />;
}

/**
 * A component of its own, so the clock's tick renders this band alone.
 */
function Reading({ since }: { since: number }) {
  const seconds = useElapsedSeconds(since);
  return (
    <div role="status" className={styles.band}>
      <Spinner />
      <span>Bill from photos: reading the bill…</span>
      <Elapsed seconds={seconds} />
      <Link to={PHOTO_BILL_PATH}>Open</Link>
    </div>
  );
}

/**
 * Dismissing clears only the unseen mark; the rest of the bill, a failure included, is handed on
 * unchanged.
 */
function Ended({ hasFailed }: { hasFailed: boolean }) {
  return (
    <div role="status" className={classNames(styles.band, hasFailed && styles.failed)}>
      {hasFailed ? <WarningIcon /> : <CheckIcon />}
      <span>Bill from photos: the bill was {hasFailed ? 'not read' : 'read'}</span>
      <Link to={PHOTO_BILL_PATH}>Show</Link>
      <Button
        look="quiet"
        size="icon"
        aria-label="Dismiss"
        onClick={() => updatePhotoBill(bill => ({ ...bill, unseen: false }))}
      >
        <CloseIcon />
      </Button>
    </div>
  );
}
