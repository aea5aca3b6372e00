import { closeSync, openSync } from 'node:fs';

/** An open shop has three files of its pages open, and some connections. */
const FILES_PER_SHOP = 6;
const MOST_SHOPS = 1000;
/** Windows sets no limit to open files that would matter. */
const WITHOUT_LIMIT = FILES_PER_SHOP * MOST_SHOPS;

/** For how many shops this process may keep files open. */
export function shopsWithOpenFiles(): number {
  const report: { userLimits?: { open_files?: { soft?: number | 'unlimited' } } } =
    process.report.getReport();
  const allowed = Number(report.userLimits?.open_files?.soft) || WITHOUT_LIMIT;
  return Math.min(Math.max(1, Math.floor(allowed / FILES_PER_SHOP)), MOST_SHOPS);
}

const LOOKED_AT_EVERY_MS = 10_000;
const SAID_EVERY_MS = 10 * 60_000;

/**
 * Says on the console when the system gives this process no more files: connections above the limit are then cut off
 * before anybody here hears of them.
 */
export function watchOpenFiles(file: string, everyMs = LOOKED_AT_EVERY_MS): { close(): void } {
  let saidAt = Number.NEGATIVE_INFINITY;
  const looks = setInterval(() => {
    if (canOpen(file) || performance.now() - saidAt < SAID_EVERY_MS) return;
    saidAt = performance.now();
    console.error(
      'This service has as many files and connections open as the system allows, and shops are turned away. Raise the limit (ulimit -n, or LimitNOFILE of its systemd unit) and start it again.',
    );
  }, everyMs);
  looks.unref();
  return { close: () => clearInterval(looks) };
}

function canOpen(file: string): boolean {
  try {
    closeSync(openSync(file, 'r'));
    return true;
  } catch (error) {
    return !(error instanceof Error && 'code' in error && ['EMFILE', 'ENFILE'].includes(String(error.code)));
  }
}
