import { capitalised } from '@zarvo/values/format';

/** What the book of an account says where there is none yet. */
export function missingAccountText(type: 'bank' | 'cash'): string {
  return `These books have no ${type} account. An account of type ${capitalised(type)} in Head of Accounts (2 A) has a ${type} book.`;
}
