/** Parties without an account are told apart by their names. */
export function partyKey(id: string, name: string): string {
  return id || `name:${name.trim().toUpperCase()}`;
}
