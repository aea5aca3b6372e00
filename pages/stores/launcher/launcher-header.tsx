import type { ReactNode } from 'react';
import { Button } from '~/kit/fields/button';
import { usePhoneLayout } from '~/runtime/appearance/input-mode';
import { versionText } from '~/runtime/company/version';
import { signOut } from '../sign-in/sign-in-actions';
import type { StoreDirectory } from '../store-directory';
import styles from './launcher.module.css';

interface LauncherBandsProps {
  directory: StoreDirectory;
  /** The choices of colours and text size. */
  appearance: ReactNode;
  children: ReactNode;
}

/** The header and, on phones, the footer around the launcher. */
export function LauncherBands({ directory, appearance, children }: LauncherBandsProps) {
  const { session, deviceLabel, build, bridge } = directory;
  const phone = usePhoneLayout();
  const device = deviceLabel && <span className={styles.fact}>This device: {deviceLabel}</span>;
  const choices = <div className={styles.appearance}>{appearance}</div>;
  const version = build && <span className={styles.fact}>{versionText(build)}</span>;
  return (
    <div className={styles.window}>
      <header className={styles.header}>
        <span className={styles.brand}>ZARVO</span>
        {session && <span className={styles.email}>{session.email}</span>}
        {!phone && device}
        <span className={styles.space} />
        {!phone && version}
        {!phone && choices}
        {session && (
          <Button look="quiet" size="small" onClick={() => void signOut(bridge)}>
            Sign out
          </Button>
        )}
      </header>
      {children}
      {phone && (
        <footer className={styles.footer}>
          {device}
          {version}
          {choices}
        </footer>
      )}
    </div>
  );
}
