/*
 * Turns the choices of the interest report into the engine's query, or into null while they are
 * incomplete. Numbers are sent as text and the picked accounts as a JSON list.
 */
import { EVERY_TYPE, type InterestReportSearch } from './route';

type Choices = Omit<InterestReportSearch, 'q' | 'sort' | 'hide' | 'sel' | 'fold' | 'at'>;

export function hasChosenAccounts({ mode, account, type, accounts }: Choices): boolean {
  // For many accounts, either a type or at least one picked account is enough.
  return Boolean(mode === 'multiple' ? type || accounts.length : account);
}

/** The query that the engine is asked; nothing as long as the account, the choice of many or a date is missing. */
export function interestReportQuery(search: Choices, start: string, end: string) {
  const { mode, account, type, accounts, side, credit_days } = search;
  if (!start || !end || !hasChosenAccounts(search)) return null;
  const common = {
    start_date: start,
    end_date: end,
    method: mode,
    debit_rate: String(search.debit_rate),
    debit_basis: String(search.debit_basis),
  };
  if (mode === 'multiple') {
    // Picked accounts win over the type, which is then not sent. The choice of all types is sent
    // as an empty type.
    return accounts.length
      ? { ...common, accounts: JSON.stringify(accounts) }
      : { ...common, account_type: type === EVERY_TYPE ? '' : type };
  }
  const one = {
    ...common,
    account,
    side,
    credit_rate: String(search.credit_rate),
    credit_basis: String(search.credit_basis),
  };
  return mode === 'bill-wise' ? { ...one, credit_days: String(credit_days) } : one;
}
