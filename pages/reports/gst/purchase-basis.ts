/** By which date purchases count. */
export const gstr3bBasisOptions = [
  { value: 'posting', label: 'Received date' },
  { value: 'invoice', label: 'Invoice date' },
] as const;

export type PurchaseBasis = (typeof gstr3bBasisOptions)[number]['value'];

/** "Purchases by received date" */
export function basisNote(basis: PurchaseBasis): string {
  const label = gstr3bBasisOptions.find(({ value }) => value === basis)?.label ?? '';
  return `Purchases by ${label.toLowerCase()}`;
}
