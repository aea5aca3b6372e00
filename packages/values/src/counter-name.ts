/** Whoever paid at once and told no name. */
export function counterName(name: string): string {
  return ['', 'CASH'].includes(name.trim().toUpperCase()) ? 'Cash / Counter Party' : name;
}
