/**
 * Gives the label of a company field, or the bare key when none is listed.
 */
const FIELD_NAMES: Record<string, string> = {
  address_1: 'Address',
  place: 'City',
  pincode: 'Pincode',
  mobile: 'Mobile',
};

export function companyFieldName(key: string): string {
  return FIELD_NAMES[key] ?? key;
}
