/** The types in their saved order, in each the accounts by name. */
export const ACCOUNT_ORDER = 'display_order, account_types.name, display_name COLLATE NOCASE';

/** Where reports read accounts from. */
export const ACCOUNTS_IN_ORDER = `
  FROM accounts_master JOIN account_types ON account_types.id = account_type ORDER BY ${ACCOUNT_ORDER}`;
