type StartupStep = 'router' | 'bridge' | 'menu-keys' | 'company' | 'menu-ready';

/** Sets the performance mark "zarvo:<step>" once; with menu keys and company there, the menu is ready. */
export function markStartup(step: StartupStep): void {
  if (typeof performance === 'undefined' || !('mark' in performance) || isMarked(step)) return;
  performance.mark(`zarvo:${step}`);
  if (isMarked('menu-keys') && isMarked('company')) markStartup('menu-ready');
}

function isMarked(step: StartupStep): boolean {
  return performance.getEntriesByName(`zarvo:${step}`, 'mark').length > 0;
}

/** When a step was marked, by the page's own clock; null where it didn't come within `patienceMs`. */
export function markedAt(step: StartupStep, patienceMs: number): Promise<number | null> {
  const find = () => performance.getEntriesByName(`zarvo:${step}`, 'mark')[0]?.startTime ?? null;
  return new Promise(resolve => {
    const end = () => {
      clearTimeout(timer);
      watch.disconnect();
      resolve(find());
    };
    const watch = new PerformanceObserver(() => {
      if (find() !== null) end();
    });
    const timer = setTimeout(end, patienceMs);
    watch.observe({ type: 'mark', buffered: true });
  });
}
