import { isRecord } from '@zarvo/values/record';

/** The JSON text of a value with the names of every object in one order: equal texts mean equal documents. */
export function stableStringify(value: unknown): string {
  // Undefined has no JSON text.
  return (
    JSON.stringify(value, (_, part: unknown) =>
      isRecord(part) && !Array.isArray(part) ? sorted(part) : part,
    ) ?? ''
  );
}

function sorted(record: Record<string, unknown>): Record<string, unknown> {
  return Object.fromEntries(Object.entries(record).sort(([a], [b]) => a.localeCompare(b)));
}
