import { Outlet } from '@tanstack/react-router';
import { lazy, type ReactNode, Suspense } from 'react';
import { Frame } from '~/frame/frame';
import { FrameScreen } from '~/frame/frame-screen';
import { hasOpenBooks } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { Opening } from './gate/opening';

/**
 * The page on which books are chosen is loaded only when it is shown: most tabs open on their year and never need it.
 */
const Launcher = lazy(async () => ({ default: (await import('./launcher')).Launcher }));
const OnlineStart = lazy(async () => ({ default: (await import('./launcher')).OnlineStart }));
const SnapshotFrame = lazy(async () => ({
  default: (await import('~/stores/online/snapshot-frame')).SnapshotFrame,
}));

/** The open books in their frame; without any, the page where they are chosen. */
export function AppFrame({ children }: { children: ReactNode }) {
  const config = useRuntime();
  if (config.mode === 'snapshot_readonly' && config.backupId) {
    return (
      <Suspense fallback={<Opening />}>
        <SnapshotFrame>
          <Frame>{children}</Frame>
        </SnapshotFrame>
      </Suspense>
    );
  }
  if (hasOpenBooks(config)) return <Frame>{children}</Frame>;
  return (
    <>
      <Suspense fallback={<Opening />}>
        {config.mode === 'online_launcher' ? <OnlineStart /> : <Launcher />}
      </Suspense>
      {/* The router follows the address also while no books are open. */}
      <div hidden>{children}</div>
    </>
  );
}

/** What the address shows of the open books. */
export function OpenScreen() {
  return (
    hasOpenBooks(useRuntime()) && (
      <FrameScreen>
        <Outlet />
      </FrameScreen>
    )
  );
}
