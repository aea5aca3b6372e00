/** Where reports read accounts from: the types in their saved order, in each the accounts by name. */
export const ACCOUNTS_IN_ORDER = `
  FROM accounts_master JOIN account_types ON account_types.id = account_type
  ORDER BY display_order, account_types.name, display_name COLLATE NOCASE`;
