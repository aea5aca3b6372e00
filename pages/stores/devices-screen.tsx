/*
 * Chooses what the devices page shows from the runtime's mode and from whether the books are
 * managed. A read-only snapshot gets the online list of backups, managed books get the full
 * devices view, and the rest get a sentence that says where to look instead.
 */
import { useNavigate } from '@tanstack/react-router';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { PageTitle } from '~/runtime/page-title';
import { useRuntime } from '~/runtime/session/runtime-provider';
import styles from './devices/devices.module.css';
import { DevicesAndBackups } from './devices/devices-and-backups';
import { AppSettingsDevicesRoute } from './devices/route';
import { useManagedBooks } from './managed-books';
import { OnlineBackupsScreen } from './online/online-backups';
import { useStoreDirectory } from './store-directory';

export function Screen() {
  const managed = useManagedBooks();
  const { backupId = '', ledgerId = '', mode } = useRuntime();
  // A ledger in the address comes before the runtime's own. It is also the key of the backups
  // screen, so another ledger starts that screen afresh.
  const { ledger } = AppSettingsDevicesRoute.useSearch();
  // Tested before `managed`, so a snapshot shows its backups in either case.
  if (mode === 'snapshot_readonly') {
    return (
      <>
        <PageTitle title="Backups" />
        <OnlineBackupsScreen key={ledger} ledgerId={ledger || ledgerId} shownId={backupId} />
      </>
    );
  }
  return (
    <>
      <PageTitle title="Devices and Backups" />
      {managed ? <ManagedDevices /> : <OwnServer />}
    </>
  );
}

function ManagedDevices() {
  const { store } = AppSettingsDevicesRoute.useSearch();
  const navigate = useNavigate();
  const account = useStoreDirectory();
  return <DevicesAndBackups account={account} storeId={store} onOpened={() => void navigate({ to: '/' })} />;
}

function OwnServer() {
  return (
    <>
      <WorkbenchHeader title="Devices and Backups" />
      <p className={styles.plain}>
        These books are opened from this computer's own server. Devices and backups are in the Zarvo app.
      </p>
    </>
  );
}
