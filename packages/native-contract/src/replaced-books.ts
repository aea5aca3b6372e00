// Beside a year's books lie those of this device that another main device's books have replaced, by the time of that.

export function replacedBooksName(at: Date): string {
  return `replaced-${at.toISOString().replaceAll(/[:.]/g, '-')}.db`;
}

/** The newest of them among a folder's files. */
export function findReplacedBooks(names: readonly string[]): string | undefined {
  return names
    .filter(name => /^replaced-.+\.db$/.test(name))
    .toSorted()
    .at(-1);
}
