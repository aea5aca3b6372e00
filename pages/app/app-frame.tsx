import { Outlet, useNavigate } from '@tanstack/react-router';
import { lazy, type ReactNode, Suspense, useState } from 'react';
import { TextSizeSelect, ThemeSelect } from '~/frame/appearance-selects';
import { Frame } from '~/frame/frame';
import { FrameScreen } from '~/frame/frame-screen';
import { KeyHelpDialog } from '~/frame/key-help/key-help-dialog';
import { useTabTitle } from '~/frame/tab-title';
import { PageKeys } from '~/kit/keyboard/page-keys';
import { getSharedFiles } from '~/runtime/host/shared-files';
import { isYearOfPage, yearOfPage } from '~/runtime/session/active-session';
import { hasOpenBooks } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { UnbuiltPage } from './pages/unbuilt-page';

/** Most tabs open on their year and never need it. */
const DesktopLauncher = lazy(() =>
  import('~/stores/desktop-launcher').then(module => ({ default: module.DesktopLauncher })),
);

/** The open books in their frame; without any, the page where they are chosen. */
export function AppFrame({ children }: { children: ReactNode }) {
  const config = useRuntime();
  if (hasOpenBooks(config)) return <Frame>{children}</Frame>;
  return (
    <>
      {config.mode === 'control_launcher' ? <Launcher /> : <UnbuiltPage />}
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

function Launcher() {
  const navigate = useNavigate();
  const [yearBefore] = useState(yearOfPage);
  useTabTitle(null);
  const goOn = () => {
    const isBack = yearBefore !== null && isYearOfPage(yearBefore);
    if (getSharedFiles().shared) void navigate({ to: '/shared' });
    else if (!isBack) void navigate({ to: '/' });
  };
  return (
    <>
      <PageKeys />
      <KeyHelpDialog />
      <Suspense>
        <DesktopLauncher
          onOpened={goOn}
          appearance={
            <>
              <ThemeSelect />
              <TextSizeSelect />
            </>
          }
        />
      </Suspense>
    </>
  );
}
