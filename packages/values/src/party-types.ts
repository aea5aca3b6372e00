// The types of the accounts that a shop trades with. Who both buys and supplies counts on either side.

export const CUSTOMER_TYPES: readonly string[] = ['Customer', 'Customer - Supplier', 'Farmer'];
export const SUPPLIER_TYPES: readonly string[] = ['Supplier', 'Customer - Supplier'];
export const PARTY_TYPES: readonly string[] = ['Customer', 'Customer - Supplier', 'Supplier', 'Farmer'];
