/** The keys in front of a title: "1BN" of "1BN Receipts: New Entries". */
export function menuCodeOf(title: string): string {
  return /^\d[\dA-Z]{0,2}(?= )/.exec(title)?.[0] ?? '';
}
