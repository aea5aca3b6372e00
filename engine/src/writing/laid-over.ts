/**
 * What becomes of a saved entry: `typed` counts where it differs from the entry that the page knew, and all else stays
 * as it is by now. Here, in the step that saves it, no other save can come in between.
 */
export function laidOver<Entry extends object>(saved: Entry, typed: Entry, known: Entry | undefined): Entry {
  if (!known) return typed;
  const now = new Map(Object.entries(saved));
  const before = new Map(Object.entries(known));
  const fields = Object.entries(typed).map(([field, value]) => [
    field,
    value === before.get(field) ? now.get(field) : value,
  ]);
  return { ...typed, ...Object.fromEntries(fields) };
}
