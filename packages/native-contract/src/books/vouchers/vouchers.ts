import * as z from 'zod/mini';
import { endpoint, LIST_BYTES } from '../../endpoint';
import { dateOrEmpty } from '../document-fields';
import { lineText, longText } from '../text-up-to';

/** Cash and bank receipt, cash and bank payment, journal. */
const voucherCode = z.enum(['CR', 'BR', 'CP', 'BP', 'JV']);
const voucherMode = z.enum(['Cash', 'Bank', 'JV']);
export type VoucherCode = z.infer<typeof voucherCode>;
export type VoucherMode = z.infer<typeof voucherMode>;

/** One row under entry and as sent; an amount stands on one side only. */
const journalEntry = z.object({
  /** Of a saved row. */
  id: z.optional(lineText),
  account: lineText,
  name: lineText,
  narration: longText,
  debit: z.number(),
  credit: z.number(),
  subaccount: z.optional(lineText),
  subaccount_name: z.optional(lineText),
  category_id: z.optional(lineText),
  company_name: z.optional(lineText),
  cheque_number: z.optional(lineText),
  cheque_date: z.optional(dateOrEmpty),
});
export type JournalEntry = z.infer<typeof journalEntry>;

const accountingVoucher = z.object({
  /** The other side of every row of a receipt or payment; empty for journals and notes. */
  cash_bank_account: lineText,
  transaction_type: voucherCode,
  transaction_type_id: lineText,
  document_series: lineText,
  transaction_date: dateOrEmpty,
  payment_mode: voucherMode,
  narration: longText,
  /** The code of a financial note, which is a journal outside GST. */
  adjustment_type: z.optional(lineText),
  external_reference: z.optional(lineText),
  external_reference_date: z.optional(dateOrEmpty),
  note_description: z.optional(longText),
  journal_entries: z.array(journalEntry),
});
export type AccountingVoucherBody = z.infer<typeof accountingVoucher>;

/** A saved voucher holds both sides: the cash or bank account of a receipt is one of its entries. */
export interface AccountingVoucher {
  id: string;
  voucher_type: VoucherCode;
  voucher_number: string;
  series: string;
  series_number: number;
  voucher_date: string;
  mode: VoucherMode;
  narration: string;
  adjustment_type: string;
  external_reference: string;
  external_reference_date: string;
  note_description: string;
  cheque_number: string;
  cheque_date: string;
  document_series: string;
  entries: SavedJournalEntry[];
}

export interface SavedJournalEntry {
  id: string;
  account: string;
  account_name: string;
  narration: string;
  debit: number;
  credit: number;
  subaccount: string;
  subaccount_name: string;
  category_id: string;
  company_name: string;
}

/** A voucher book. */
export interface AccountingTransactionType {
  id: string;
  description: string;
  voucher_types: VoucherCode[];
  /** The account types whose accounts the book offers as its cash or bank account. */
  cash_account_type: string;
  bank_account_type: string;
}

/** A row of numbers that documents of one book take in turn. */
export interface DocumentSeries {
  id: string;
  series: string;
  /** The next number. */
  current_number: number;
  /** The voucher book or the bill type that numbers by it; the other is empty. */
  accounting_transaction_type: string;
  transaction_type: string;
  /** Names the bills that are made together from one list of lines; empty for none. */
  multi_key: string;
  /** When the list was asked to expand it. */
  expand?: { transaction_type?: { id: string; invoice_type: string } };
}

const voucherBody = { body: accountingVoucher, maxBodyBytes: LIST_BYTES };

/** A receipt or payment makes one voucher of each row, a journal one of all. */
export const createAccountingVoucher = endpoint('POST', '/api/zarvo/accounting-vouchers', {
  ...voucherBody,
  adds: 'voucher',
}).answers<{ data: string[] }>();
export const getAccountingVoucher = endpoint(
  'GET',
  '/api/zarvo/accounting-vouchers/:id',
).answers<AccountingVoucher>();
/** The voucher that holds a posting; empty when it is gone. */
export const findVoucherOfEntry = endpoint('GET', '/api/zarvo/accounting-vouchers/entry/:entry').answers<{
  data: string;
}>();
export const updateAccountingVoucher = endpoint(
  'PUT',
  '/api/zarvo/accounting-vouchers/:id',
  voucherBody,
).answers();
export const removeAccountingVoucher = endpoint('DELETE', '/api/zarvo/accounting-vouchers/:id').answers();
