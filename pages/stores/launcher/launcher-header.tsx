/*
 * Frames the launcher's content with a header above it and, on phones, a footer below. The device
 * label, the version and the appearance choices are built once as elements, and the phone layout
 * decides which of the two bands receives them. The e-mail address also controls the sign-out
 * button, so without an address neither of them shows.
 */
import type { NativeBuild } from '@zarvo/native-contract/build-record';
import type { ReactNode } from 'react';
import { Button } from '~/kit/fields/button';
import { usePhoneLayout } from '~/runtime/appearance/input-mode';
import { versionText } from '~/runtime/company/version';
import styles from './launcher.module.css';

interface LauncherBandsProps {
  email: string | undefined;
  deviceLabel?: string;
  build: NativeBuild | null | undefined;
  onSignOut: () => void;
  /** The choices of colours and text size. */
  appearance: ReactNode;
  children: ReactNode;
}

/** The header and, on phones, the footer around the launcher. */
export function LauncherBands(props: LauncherBandsProps) {
  const { email, deviceLabel, build, onSignOut, appearance, children } = props;
  const phone = usePhoneLayout();
  // A missing or empty label leaves a falsy value here, which React renders as nothing in either
  // band.
  const device = deviceLabel && <span className={styles.fact}>This device: {deviceLabel}</span>;
  const choices = <div className={styles.appearance}>{appearance}</div>;
  // While the build is null or undefined, no version is drawn.
  const version = build && <span className={styles.fact}>{versionText(build)}</span>;
  return (
    <div className={styles.window}>
      <header className={styles.header}>
        <span className={styles.brand}>ZARVO</span>
        {email && <span className={styles.email}>{email}</span>}
        {!phone && device}
        <span className={styles.space} />
        {!phone && version}
        {!phone && choices}
        {email && (
          <Button look="quiet" size="small" onClick={onSignOut}>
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
