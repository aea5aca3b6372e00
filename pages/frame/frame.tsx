import { useNavigate, useRouterState } from '@tanstack/react-router';
import { Fragment, type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { MAIN_CONTENT_ID, mainContent } from '~/kit/keyboard/page-elements';
import { PageKeys } from '~/kit/keyboard/page-keys';
import { RELOAD_ACCOUNTING } from '~/runtime/books/query-cache';
import { SHARED_FILES_EVENT } from '~/runtime/host/shared-files';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { isRouteBlocked, nextRouteWritability } from '~/runtime/session/write-only-routes';
import { BooksStatusBand } from '~/stores/books-status-band';
import { AdminPinDialog } from './admin-lock/admin-pin-dialog';
import styles from './frame.module.css';
import { FrameHeader } from './frame-header';
import { KeyHelpDialog } from './key-help/key-help-dialog';
import { KeyTooltip } from './key-help/key-tooltip';
import { useMoveToHere } from './move-to-here';
import { PrintFontAhead, useOpenYear } from './open-year';
import { ReadOnlyNotice } from './read-only-notice';
import { useTabTitle } from './tab-title';

/** Stands around every screen of the open books. */
export function Frame({ children }: { children: ReactNode }) {
  const readOnly = isReadOnlyRuntime(useRuntime());
  const company = useOpenYear();
  const blocked = useBlockedScreen(readOnly);
  const reloads = useReloads();
  useTabTitle({ company: company?.name ?? '', year: company?.financialYear ?? '' });
  useScreenOfSharedFiles();
  useMoveToHere();
  return (
    <>
      <a href={`#${MAIN_CONTENT_ID}`} className={styles.skip} onClick={() => mainContent()?.focus()}>
        Skip to content
      </a>
      <FrameHeader company={company} readOnly={readOnly} />
      <BooksStatusBand />
      <main id={MAIN_CONTENT_ID} tabIndex={-1}>
        {blocked ? <ReadOnlyNotice /> : <Fragment key={reloads}>{children}</Fragment>}
      </main>
      <PageKeys />
      <KeyHelpDialog />
      <KeyTooltip />
      {!readOnly && <AdminPinDialog />}
      {company && <PrintFontAhead />}
    </>
  );
}

/** Whether the address only changes the books and was opened while nobody may. */
function useBlockedScreen(readOnly: boolean): boolean {
  const path = useRouterState({ select: state => state.location.pathname });
  const [route, setRoute] = useState({ path, writable: !readOnly });
  const next = nextRouteWritability(route, path, readOnly);
  if (next !== route) setRoute(next);
  return isRouteBlocked(next, path, readOnly);
}

/** Counts how often the books were read anew: each time the shown screen starts over. */
function useReloads(): number {
  const [reloads, setReloads] = useState(0);
  useEffect(() => {
    const startOver = () => setReloads(count => count + 1);
    window.addEventListener(RELOAD_ACCOUNTING, startOver);
    return () => window.removeEventListener(RELOAD_ACCOUNTING, startOver);
  }, []);
  return reloads;
}

function useScreenOfSharedFiles(): void {
  const navigate = useNavigate();
  const show = useEffectEvent(() => void navigate({ to: '/shared' }));
  useEffect(() => {
    const listener = () => show();
    window.addEventListener(SHARED_FILES_EVENT, listener);
    return () => window.removeEventListener(SHARED_FILES_EVENT, listener);
  }, []);
}
