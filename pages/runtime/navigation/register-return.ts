import type { RouterHistory } from '@tanstack/react-router';

/** Where a record was opened from, so that its Back leads to the same filters, sort and cursor. */
let register: { id: string; href: string; index: number } | null = null;

/** A register calls this just before it opens the record `id`. */
export function rememberRegister(id: string, { location }: RouterHistory): void {
  register = { id, href: location.href, index: location.state.__TSR_index };
}

/** Leads back to the register that the record was opened from, and tells whether there was one. */
export function returnToRegister(id: string, history: RouterHistory): boolean {
  if (register?.id !== id) return false;
  // A further Back then leads to what was before the register, and not to the record again.
  if (history.location.state.__TSR_index === register.index + 1) history.back();
  else history.push(register.href);
  return true;
}
