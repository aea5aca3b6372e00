import type { AnyRouter, RouterHistory } from '@tanstack/react-router';

/** Where a record was opened from, so that its Back leads to the same filters, sort and cursor. */
let register: { id: string; href: string; index: number } | null = null;
/** True while the browser goes back, which takes a moment. */
let isReturning = false;

/** A register calls this just before it opens the record `id`. */
export function rememberRegister(router: AnyRouter, id: string): void {
  const history: RouterHistory = router.history;
  const { href, state } = history.location;
  register = { id, href, index: state.__TSR_index };
}

/**
 * Keeps the way back for another record: the one that was opened has turned out to be a part of it, and it is shown
 * instead.
 */
export function passRegisterOn(id: string, shownId: string): void {
  if (register?.id === id) register = { ...register, id: shownId };
}

/** Whether a record was opened from the register at this path. */
export function isOpenedFrom(path: string, id: string): boolean {
  const [opener = ''] = register?.id === id ? register.href.split('?') : [];
  return opener.replace(/\/$/, '').endsWith(path);
}

/**
 * Leads from a record to the register that it was opened from; false where that isn't known. The register stands in the
 * history already: going there leaves the step before it where the user expects it.
 */
export function returnToRegister(router: AnyRouter, id: string): boolean {
  if (register?.id !== id) return false;
  if (isReturning) return true;
  const { href, index } = register;
  const history: RouterHistory = router.history;
  const steps = index - history.location.state.__TSR_index;
  // An address that came from outside the application has no place in its history.
  if (!(steps < 0)) {
    history.push(href);
    return true;
  }
  isReturning = true;
  const stop = history.subscribe(() => {
    stop();
    isReturning = false;
    // Another page may have taken the register's place meanwhile.
    if (history.location.href !== href) history.push(href);
  });
  history.go(steps);
  return true;
}
