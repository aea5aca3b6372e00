// The types of the accounts that money lies on. An overdraft is a bank as well.

export const CASH_TYPES: readonly string[] = ['Cash'];
/** In the order in which banks are offered. */
export const BANK_TYPES: readonly string[] = ['Bank', 'Bank(L)'];
