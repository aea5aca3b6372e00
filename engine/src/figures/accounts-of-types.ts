/** SQL for the ids of all accounts of these types; their names come from code alone. */
export function accountsOfTypes(...names: readonly string[]): string {
  const list = names.map(name => `'${name}'`).join(', ');
  return `SELECT accounts_master.id FROM accounts_master JOIN account_types ON account_types.id = account_type
    WHERE account_types.name IN (${list})`;
}
