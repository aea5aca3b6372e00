/*
 * Asks the sessions at a fixed interval how the backups stand and puts the resulting warning on
 * the tabs, which are told of it only when its text has changed.
 */
import type { DesktopSessions } from '../sessions/desktop-sessions';
import type { DesktopTabs } from '../window/desktop-tabs';
import { backupWarning, yearNames } from './backup-warning';

const CHECK_EVERY_MS = 15_000;

/** Keeps the warning under the tabs true, also for years that no tab shows. */
export function watchBackups(tabs: DesktopTabs, sessions: DesktopSessions): void {
  // A check that takes longer than the interval makes the next ones skip instead of overlap.
  let isChecking = false;
  const check = async (): Promise<void> => {
    if (tabs.isEnding || isChecking) return;
    isChecking = true;
    try {
      const warning = backupWarning(await sessions.backups(), yearNames(tabs.workspace));
      if (warning?.text === tabs.backupWarning?.text) return;
      tabs.backupWarning = warning;
      tabs.changed();
    } finally {
      isChecking = false;
    }
  };
  setInterval(() => void check(), CHECK_EVERY_MS);
}
