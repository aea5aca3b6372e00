import type { MoneyBookLine } from '@zarvo/native-contract/books/reports/money/money-book-line';
import { LEDGER_ENTRY } from '../../figures/account-rows';

/** In SQL, over the `row` of the ledger, its `voucher` and its `account`. */
export const moneyBookFields: Record<keyof MoneyBookLine, string> = {
  date: LEDGER_ENTRY.date,
  invoice_no: `iif(voucher.invoice IS NULL, '', ${LEDGER_ENTRY.book_reference})`,
  voucher_number: `iif(voucher.invoice IS NULL, ${LEDGER_ENTRY.book_reference}, '')`,
  voucher_reference: LEDGER_ENTRY.voucher_reference,
  voucher_type: LEDGER_ENTRY.document_type,
  account_name: 'account.display_name',
  account_id: LEDGER_ENTRY.account,
  narration: LEDGER_ENTRY.narration,
  voucher_id: `iif(voucher.invoice IS NULL, voucher.id, '')`,
  invoice_id: "coalesce(voucher.invoice, '')",
};
