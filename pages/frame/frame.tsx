/*
 * Puts the header, status bands, key handling and prompts around the screen given as `children`,
 * and starts the listeners that last as long as the frame does. The runtime decides which parts
 * appear: read-only books get no PIN prompt, snapshots get a status line, and the phone app gets
 * pull to refresh. `useOpenYear` supplies the company, which the title, the header and the early
 * loading of the print font wait for.
 */
import { useNavigate } from '@tanstack/react-router';
import { type ReactNode, useEffect, useEffectEvent } from 'react';
import { keepFocusInSight } from '~/kit/keyboard/focus-in-sight';
import { MAIN_CONTENT_ID, mainContent } from '~/kit/keyboard/page-elements';
import { PageKeys } from '~/kit/keyboard/page-keys';
import { LeaveGuard } from '~/kit/question/leave-guard';
import { refreshAfterPauses } from '~/runtime/books/query-cache';
import { isNativeApp } from '~/runtime/host/phone-app';
import { SHARED_FILES_EVENT } from '~/runtime/host/shared-files';
import { LaterPart, useLaterPart } from '~/runtime/later-part';
import { isReadOnlyRuntime, isSnapshotReadonly } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { BooksStatusBand } from '~/stores/books-status-band';
import { AdminPinPrompt } from './admin-lock/admin-pin-prompt';
import { useForwardedSaves } from './forwarded-saves';
import styles from './frame.module.css';
import { FrameHeader } from './frame-header';
import { KeyHelp } from './key-help/key-help';
import { KeyTooltip } from './key-help/key-tooltip';
import { useMoveToHere } from './move-to-here';
import { PrintFontAhead, useOpenYear } from './open-year';
import { useTabTitle } from './tab-title';
import { useYearBack } from './year-back';

/**
 * Loaded only when the component that uses it is rendered, so other kinds of books don't fetch
 * this code.
 */
const snapshotLine = new LaterPart(async () => (await import('~/stores/online/snapshot-line')).SnapshotLine);
const pullToRefresh = new LaterPart(
  async () => (await import('./pull-to-refresh/pull-to-refresh')).PullToRefresh,
);

/** Stands around every screen of the open books. */
export function Frame({ children }: { children: ReactNode }) {
  const runtime = useRuntime();
  const readOnly = isReadOnlyRuntime(runtime);
  const company = useOpenYear();
  // Empty strings stand in until the company is known, so the hook is called on every render with
  // the same shape.
  useTabTitle({ company: company?.name ?? '', year: company?.financialYear ?? '' });
  useScreenOfSharedFiles();
  useMoveToHere();
  useYearBack();
  useForwardedSaves();
  // The function is itself the effect: what it returns, if anything, is run as the cleanup. The
  // empty list starts it once per mounted frame, and the same holds for the next line.
  useEffect(refreshAfterPauses, []);
  useEffect(keepFocusInSight, []);
  return (
    <>
      <a href={`#${MAIN_CONTENT_ID}`} className={styles.skip} onClick={() => mainContent()?.focus()}>
        Skip to content
      </a>
      <FrameHeader company={company} readOnly={readOnly} />
      <BooksStatusBand />
      {isSnapshotReadonly(runtime) && <SnapshotStatus />}
      <main id={MAIN_CONTENT_ID} tabIndex={-1}>
        {children}
      </main>
      <PageKeys />
      <LeaveGuard />
      <KeyHelp />
      <KeyTooltip />
      {isNativeApp() && <Pulling />}
      {!readOnly && <AdminPinPrompt />}
      {company && <PrintFontAhead />}
    </>
  );
}

/**
 * A component of its own, so that `useLaterPart` is called only where the line is wanted; a hook
 * can't be called conditionally inside `Frame`. It shows nothing until the part has loaded.
 */
function SnapshotStatus() {
  const SnapshotLine = useLaterPart(snapshotLine);
  return SnapshotLine && <SnapshotLine />;
}

function Pulling() {
  const PullToRefresh = useLaterPart(pullToRefresh);
  return PullToRefresh && <PullToRefresh />;
}

/**
 * Moves to the shared files page whenever the window announces shared files, whichever screen is
 * open.
 */
function useScreenOfSharedFiles(): void {
  const navigate = useNavigate();
  // An effect event sees the latest `navigate`, so the listener below can be added once and
  // needn't be replaced on each render.
  const show = useEffectEvent(() => void navigate({ to: '/shared' }));
  useEffect(() => {
    // Kept in a constant because removing a listener needs the very function that was added.
    const listener = () => show();
    window.addEventListener(SHARED_FILES_EVENT, listener);
    return () => window.removeEventListener(SHARED_FILES_EVENT, listener);
  }, []);
}
