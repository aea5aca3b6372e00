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
