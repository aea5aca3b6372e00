// The types of the accounts that money lies on. An overdraft is a bank as well.

export const CASH_TYPES: readonly string[] = ['Cash'];
/** The type of a loan or an overdraft at a bank. */
export const BANK_LOAN_TYPE = 'Bank(L)';
/** In the order in which banks are offered. */
export const BANK_TYPES: readonly string[] = ['Bank', BANK_LOAN_TYPE];
