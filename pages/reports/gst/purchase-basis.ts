/** The dates by which purchases can count. */
export const gstr3bBasisOptions = [
  { value: 'posting', label: 'Received date' },
  { value: 'invoice', label: 'Invoice date' },
] as const;

export type PurchaseBasis = (typeof gstr3bBasisOptions)[number]['value'];

/** What paper says of the chosen date: "Purchases by received date". */
export function basisNote(basis: PurchaseBasis): string {
  const label = gstr3bBasisOptions.find(({ value }) => value === basis)?.label ?? '';
  return `Purchases by ${label.toLowerCase()}`;
}
