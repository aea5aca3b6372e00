const collator = new Intl.Collator('en-IN', { numeric: true, sensitivity: 'base' });

/** The one order of names everywhere: case and accents don't count, runs of digits compare as numbers. */
export function compareText(a: string, b: string): number {
  return collator.compare(a, b);
}
