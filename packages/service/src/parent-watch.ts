import { isRunning } from './processes.mjs';

const STARTER = 'ZARVO_STARTED_BY';

/** Goes into the environment of a process that is to end with this one. */
export function startedByThis(): NodeJS.ProcessEnv {
  return { [STARTER]: String(process.pid) };
}

/**
 * Calls `gone` once the process that started this one has ended, in whatever way. On Windows an orphan keeps its
 * parent's id, elsewhere it gets another one, so both are looked at. Who started it is told by the environment: that
 * process may have ended before this one could look, and an orphan that stays would keep its folder from the next start.
 */
export function watchParent(gone: () => void, checkEveryMs = 1000): void {
  const parent = process.ppid;
  const starter = Number(process.env[STARTER]) || parent;
  const timer = setInterval(() => {
    if (process.ppid === parent && isRunning(starter)) return;
    clearInterval(timer);
    gone();
  }, checkEveryMs);
  timer.unref();
}
