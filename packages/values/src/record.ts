/** Any object, lists included: what came from outside is read by its names only after this. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null;
}
