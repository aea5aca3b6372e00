import type { AnyRouter } from '@tanstack/react-router';
import { isOpenedFrom, returnToRegister } from './register-return';

declare module '@tanstack/react-router' {
  interface HistoryState {
    /** True of a document's form when the step before it is the saved document. */
    isOverDocument?: boolean;
  }
}

/**
 * Shows a document that was changed, in place of its form: one step back then leads to where it was opened from, and
 * not into the form again.
 */
export async function showChanged(router: AnyRouter, document: string): Promise<void> {
  if (router.history.location.state.isOverDocument) {
    await arrivalAfter(router, () => router.history.back({ ignoreBlocker: true }));
    if (router.latestLocation.pathname.replace(/\/$/, '') === document) return;
  }
  await router.navigate({ href: document, replace: true });
}

/**
 * Leaves a document that was deleted for the register of its kind: as it was, if the document was opened from there,
 * and else by `openRegister`, which puts it in place of the document, so that one step back leads to where that was
 * opened from.
 */
export async function leaveDeleted(
  router: AnyRouter,
  id: string,
  registerPath: string,
  openRegister: () => Promise<void>,
): Promise<void> {
  if (isOpenedFrom(registerPath, id)) await arrivalAfter(router, () => returnToRegister(router, id));
  else await openRegister();
}

/** Takes a step in the history and waits until it has led somewhere, which nobody tells by itself. */
function arrivalAfter(router: AnyRouter, step: () => void): Promise<void> {
  return new Promise(resolve => {
    const stop = router.subscribe('onResolved', () => {
      stop();
      resolve();
    });
    step();
  });
}
