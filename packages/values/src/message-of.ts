/** What went wrong, as a text: anything can be thrown. */
export function messageOf(error: unknown, otherwise = String(error)): string {
  return (error instanceof Error && error.message) || otherwise;
}
