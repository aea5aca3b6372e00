/** Licences that a shop and its parties have, by the names under which they are kept. */
export const licenceFieldLabels = {
  pesticide_license_number: 'P.L. No.',
  fertilizer_retail_license_number: 'A.G.L. No. (Retail)',
  fertilizer_wholesale_license_number: 'A.G.L. No. (Wholesale)',
  seed_license_number: 'S.L. No.',
  ifms_id: 'iFMS ID',
} as const;

const LABELS: Readonly<Record<string, string>> = {
  ...licenceFieldLabels,
  registration_number: 'Registration No.',
  central_sales_tax_number: 'C.S.T. No.',
  tax_identification_number: 'TIN',
};

export function licenceFieldLabel(key: string): string {
  return LABELS[key] ?? key;
}

/** The rows of a form: the usual licences always, then every other one that has a number. */
export function licenceFields(licenses: Readonly<Record<string, string>>): { key: string; label: string }[] {
  const usual = Object.keys(licenceFieldLabels);
  const others = Object.keys(licenses).filter(key => !usual.includes(key) && licenses[key]);
  return [...usual, ...others].map(key => ({ key, label: licenceFieldLabel(key) }));
}
