/*
 * Turns a set of shared files into the photos of a purchase bill when its button is pressed, then
 * goes to the screen for bills from photos. The pages are read in full before the present bill is
 * reset, and the shared files are dropped only after the new bill holds the pages. The parent
 * keeps the text on progress, which also locks the button while it isn't empty.
 */
import { useNavigate } from '@tanstack/react-router';
import type { SharedFileSet } from '@zarvo/native-contract/bridge';
import { useEffect, useRef, useState } from 'react';
import { Progress } from '~/kit/progress/progress';
import { toast } from '~/kit/toast/toast';
import { errorMessage } from '~/runtime/books/api-error';
import { dropSharedFiles, sharedFileAsFile } from '~/runtime/host/shared-files';
import { PHOTO_BILL_PATH } from '~/runtime/photo-bill/photo-bill-database';
import {
  resetPhotoBill,
  updatePhotoBill,
  usePhotoBill,
  usePhotoBillReady,
} from '~/runtime/photo-bill/photo-bill-store';
import { useActiveSession } from '~/runtime/session/active-session';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { readSharedPages } from './read-shared-pages';
import styles from './shared-files.module.css';

interface ReadAsBillProps {
  shared: SharedFileSet;
  /** The books that the files are for are open. */
  isOpen: boolean;
  /** A text on what is being done to read the files; empty while nothing is read. */
  doing: string;
  onDoing: (doing: string) => void;
}

/** Asks what the shared files are, and makes them the photos of a purchase bill. */
export function ReadAsBill({ shared, isOpen, doing, onDoing }: ReadAsBillProps) {
  const navigate = useNavigate();
  const button = useRef<HTMLButtonElement>(null);
  const session = useActiveSession();
  const mayWrite = useRuntime().permissions.includes('accounting.write');
  const isReady = usePhotoBillReady();
  const { header, photos, draft } = usePhotoBill();
  const [failure, setFailure] = useState('');
  // Being offline matters in this mode only; in the others `mayWrite` and `isOpen` decide.
  const isOffline = session?.mode === 'managed_primary' && session.offline === true;
  const isAllowed = isOpen && isReady && mayWrite && !isOffline;
  // A disabled button can't take focus, so it is focused when it becomes allowed, which may be
  // long after the first render.
  useEffect(() => {
    if (isAllowed) button.current?.focus();
  }, [isAllowed]);

  const read = async () => {
    onDoing('Reading the shared files…');
    setFailure('');
    try {
      // Functions instead of files, so that each file is fetched only when `readSharedPages` comes
      // to it.
      const files = shared.files.map((_, index) => () => sharedFileAsFile(shared, index));
      const pages = await readSharedPages(files, onDoing);
      // From here on the bill under way is replaced. A failure in reading ends before this line
      // and leaves both that bill and the shared files as they were, so the user can try again.
      resetPhotoBill();
      updatePhotoBill(bill => ({ ...bill, qr: pages.qr, photos: pages.photos }));
      dropSharedFiles(shared.id);
      if (pages.leftOut) toast.warning(leftOutPages(pages.photos.length, pages.leftOut));
      await navigate({ to: PHOTO_BILL_PATH });
    } catch (error) {
      setFailure(errorMessage(error) || 'The shared files could not be read.');
    }
    // Reached after a failure as well, since the `catch` doesn't throw again. Without it the
    // buttons that wait for an empty text would stay disabled.
    onDoing('');
  };

  // Either a header or a photo counts as a bill under way, and the button then says what becomes
  // of it.
  const isUnderWay = header !== null || photos.length > 0;
  return (
    <section aria-labelledby="shared-kind">
      <h2 id="shared-kind" className={styles.heading}>
        What is it?
      </h2>
      <button
        ref={button}
        type="button"
        className={styles.kind}
        disabled={!isAllowed || doing !== ''}
        onClick={() => void read()}
      >
        <b>Purchase bill</b>
        <span>A supplier's bill: supplier, bill no., items and GST read into a purchase bill</span>
        {isUnderWay && (
          <span>
            {draft
              ? 'The bill from photos under way stays in Drafts.'
              : 'It takes the place of the bill from photos under way.'}
          </span>
        )}
      </button>
      {doing && (
        <div role="status" className={styles.doing}>
          {doing}
          <Progress value={null} label={doing} />
        </div>
      )}
      {failure && (
        <p role="alert" className={styles.failure}>
          {failure}
        </p>
      )}
    </section>
  );
}

/**
 * For example, 6 taken and 1 left out gives "The first 6 pages are read; 1 more is left out."
 */
function leftOutPages(taken: number, leftOut: number): string {
  return `The first ${taken} pages are read; ${leftOut} more ${leftOut === 1 ? 'is' : 'are'} left out.`;
}
