import type { AccountingTransactionType } from '@zarvo/native-contract/books/vouchers/vouchers';

/** A voucher book for cash receipts, whose accounts have the type "c". */
export const RECEIPT_BOOK: AccountingTransactionType = {
  id: 'R',
  description: 'Receipts',
  voucher_types: ['CR'],
  cash_account_type: 'c',
  bank_account_type: 'b',
};
