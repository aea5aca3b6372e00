interface Asked {
  error: Error | null;
  data: unknown;
}

/** Why a screen lacks one of its lists. A list that was read before still serves when reading it again fails. */
export function loadError(queries: readonly Asked[]): Error | null {
  return queries.find(({ error, data }) => error && !data)?.error ?? null;
}
