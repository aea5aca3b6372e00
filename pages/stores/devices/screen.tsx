import { useNavigate } from '@tanstack/react-router';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { PageTitle } from '~/runtime/page-title';
import { useManagedBooks } from '../managed-books';
import { useStoreDirectory } from '../store-directory';
import styles from './devices.module.css';
import { DevicesAndBackups } from './devices-and-backups';
import { AppSettingsDevicesRoute } from './route';

export function Screen() {
  const managed = useManagedBooks();
  return (
    <>
      <PageTitle title="Devices and backups" />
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
      <WorkbenchHeader title="Devices and backups" />
      <p className={styles.plain}>
        These books are opened from this computer's own server. Devices and backups are in the Zarvo app.
      </p>
    </>
  );
}
