/** Where a record was opened from, so that its Back leads to the same filters, sort and cursor. */
let register: { id: string; href: string } | null = null;

/** A register calls this just before it opens the record `id`. */
export function rememberRegister(id: string, href = location.pathname + location.search): void {
  register = { id, href };
}

export function registerHrefFor(id: string): string | undefined {
  return register?.id === id ? register.href : undefined;
}
