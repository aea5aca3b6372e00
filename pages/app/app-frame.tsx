import { Outlet, useNavigate } from '@tanstack/react-router';
import { TextSizeSelect, ThemeSelect } from '~/frame/appearance-selects';
import { Frame } from '~/frame/frame';
import { KeyHelpDialog } from '~/frame/key-help/key-help-dialog';
import { useTabTitle } from '~/frame/tab-title';
import { PageKeys } from '~/kit/keyboard/page-keys';
import { getSharedFiles } from '~/runtime/host/shared-files';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { DesktopLauncher } from '~/stores/desktop-launcher';
import { UnbuiltPage } from './pages/unbuilt-page';

/** The open books in their frame; without any, the page where they are chosen. */
export function AppFrame() {
  const { mode } = useRuntime();
  switch (mode) {
    case 'control_launcher':
      return <Launcher />;
    case 'online_launcher':
      return <UnbuiltPage />;
    default:
      return (
        <Frame>
          <Outlet />
        </Frame>
      );
  }
}

function Launcher() {
  const navigate = useNavigate();
  useTabTitle(null);
  return (
    <>
      <PageKeys />
      <KeyHelpDialog />
      <DesktopLauncher
        onOpened={() => void navigate({ to: getSharedFiles().shared ? '/shared' : '/' })}
        appearance={
          <>
            <ThemeSelect />
            <TextSizeSelect />
          </>
        }
      />
    </>
  );
}
