import { isTypeAmong } from './party-types';

/** The types of the accounts that mostly begin a year in credit: what the shop owes, and what it earns. */
const CREDIT_TYPES: readonly string[] = [
  'Supplier',
  'Customer - Supplier',
  'Bank(L)',
  'Capital',
  'Liabilities',
  'Sales',
  'Purchase Returns',
  'Income',
];

/** On which side the opening balance of an account of this type mostly stands. */
export function usualOpeningSide(typeName: string): 'debit' | 'credit' {
  return isTypeAmong(CREDIT_TYPES, typeName) ? 'credit' : 'debit';
}
