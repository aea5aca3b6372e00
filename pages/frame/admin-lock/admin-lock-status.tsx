import { useEffect, useState, useSyncExternalStore } from 'react';
import { Button } from '~/kit/fields/button';
import { isOpenKey } from '~/kit/keyboard/key-event';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { adminUnlockFor, onAdminUnlockChange } from '~/runtime/books/admin-unlock';
import { apiBase } from '~/runtime/books/api-base';
import { matchesJob } from '~/runtime/keyboard/key-press';
import { useWindowKey } from '../window-keys';
import { adminLockStatus, lock } from './admin-lock';
import styles from './admin-lock.module.css';

/**
 * How long after an unlock should have ended the page asks the engine, which ends it: by then the answer is certain.
 */
const ASK_AFTER_MS = 1_000;

/** Says in the header that this window may change saved work, and locks it again. */
export function AdminLockStatus() {
  const held = useSyncExternalStore(onAdminUnlockChange, heldUnlock, () => null);
  const [locking, setLocking] = useState(false);

  useEffect(() => {
    if (!held) return;
    const wait = Math.max(0, held.idleUntil + ASK_AFTER_MS - Date.now());
    const timer = setTimeout(() => void adminLockStatus().catch(() => undefined), wait);
    return () => clearTimeout(timer);
  }, [held]);

  const lockNow = () => {
    if (locking) return;
    setLocking(true);
    // The page has forgotten its unlock already. Without an answer from the engine, its own ends by itself.
    void lock()
      .catch(() => undefined)
      .then(() => setLocking(false));
  };
  useWindowKey(event => {
    if (!held || !matchesJob(event, 'adminLock') || !isOpenKey(event) || event.repeat) return;
    event.preventDefault();
    lockNow();
  });

  if (!held) return null;
  return (
    <span className={styles.status}>
      <span>Unlocked</span>
      <Button
        size="small"
        look="quiet"
        disabled={locking}
        data-shortcut-label="Changes and deletes need the admin PIN again"
        onClick={lockNow}
        {...shortcutProps('adminLock')}
      >
        Lock <KeyHint job="adminLock" />
      </Button>
    </span>
  );
}

function heldUnlock() {
  return adminUnlockFor(apiBase());
}
