import type { AccountFields } from '@zarvo/native-contract/books/accounts/accounts';
import { singleSpaced } from '@zarvo/values/format';
import { builtLedgerName, normalizePlace } from '@zarvo/values/ledger-name';
import type { WithOwnChanges } from '~/runtime/books/own-changes';

export const blankAccount: AccountFields = {
  salutation: '',
  legal_name: '',
  trade_name: '',
  display_name: '',
  alias: '',
  city: '',
  area: '',
  phone: '',
  email: '',
  pan: '',
  account_type: '',
  account_group: '',
  representative: '',
  financial_statement: '',
  opening_balance: 0,
  opening_balance_type: 'credit',
};

/**
 * Changes an account. Its ledger name and its area follow what they are built from until the user types another form.
 * Emptied, they follow again.
 */
export function applyAccountPatch<Fields extends AccountFields>(
  before: Fields,
  patch: Partial<AccountFields>,
): Fields {
  const after = { ...before, ...patch };
  if (patch.display_name === undefined && isNameBuilt(before)) after.display_name = builtLedgerName(after);
  if (patch.area === undefined && patch.city !== undefined) {
    const area = normalizePlace(before.area);
    if (!area || area === normalizePlace(before.city)) after.area = normalizePlace(patch.city);
  }
  return after;
}

/**
 * The newest account with what the user has typed into it. Its name and its town may have been changed by two people.
 */
export function withAccountChanges<Fields extends AccountFields>(
  newest: Fields,
  typed: Fields,
  opened: Fields,
  withOwnChanges: WithOwnChanges,
): Fields {
  if (typed.display_name === opened.display_name || !isNameBuilt(typed)) {
    return withOwnChanges(newest, typed, opened);
  }
  const account = withOwnChanges(newest, { ...typed, display_name: opened.display_name }, opened);
  return { ...account, display_name: builtLedgerName(account) };
}

function isNameBuilt(account: AccountFields): boolean {
  const name = singleSpaced(account.display_name).toLowerCase();
  return !name || name === builtLedgerName(account).toLowerCase();
}
