/**
 * Calls `gone` once the process that started this one has ended, in whatever way. On Windows an orphan keeps its
 * parent's id, elsewhere it gets another one, so both are looked at.
 */
export function watchParent(gone: () => void, checkEveryMs = 1000): void {
  const parent = process.ppid;
  const timer = setInterval(() => {
    if (process.ppid === parent && isRunning(parent)) return;
    clearInterval(timer);
    gone();
  }, checkEveryMs);
  timer.unref();
}

function isRunning(id: number): boolean {
  try {
    return process.kill(id, 0);
  } catch (error) {
    // Without the right to signal it, the process is there all the same.
    return error instanceof Error && 'code' in error && error.code === 'EPERM';
  }
}
