import { useRouterState } from '@tanstack/react-router';
import { Fragment, type ReactNode, useEffect, useState } from 'react';
import { RELOAD_ACCOUNTING } from '~/runtime/books/query-cache';
import { LaterPart, useLaterPart } from '~/runtime/later-part';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { isRouteBlocked, nextRouteWritability } from '~/runtime/session/write-only-routes';

const readOnlyNotice = new LaterPart(async () => (await import('./read-only-notice')).ReadOnlyNotice);

/** The screen in the frame, or why it isn't to be had. */
export function FrameScreen({ children }: { children: ReactNode }) {
  const blocked = useBlockedScreen(isReadOnlyRuntime(useRuntime()));
  const reloads = useReloads();
  return blocked ? <Blocked /> : <Fragment key={reloads}>{children}</Fragment>;
}

function Blocked() {
  const ReadOnlyNotice = useLaterPart(readOnlyNotice);
  return ReadOnlyNotice && <ReadOnlyNotice />;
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
