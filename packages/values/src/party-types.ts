// The types of the accounts that a shop trades with. Who both buys and supplies counts on either side.

const FARMER = 'Farmer';

/** The customers that are no farmers. */
export const DEALER_TYPES: readonly string[] = ['Customer', 'Customer - Supplier'];
export const CUSTOMER_TYPES: readonly string[] = [...DEALER_TYPES, FARMER];
export const SUPPLIER_TYPES: readonly string[] = ['Supplier', 'Customer - Supplier'];
/** The parties that the books keep apart from farmers, as sundry debtors and creditors. */
export const SUNDRY_TYPES: readonly string[] = [...DEALER_TYPES, 'Supplier'];
export const PARTY_TYPES: readonly string[] = [...SUNDRY_TYPES, FARMER];

/** However the name of an account's type is written. */
export function isTypeAmong(types: readonly string[], name: string): boolean {
  const wanted = name.trim().toLowerCase();
  return types.some(type => type.toLowerCase() === wanted);
}
