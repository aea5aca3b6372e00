import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';
import type { ColumnsByDay } from '../columns';
import type { BillType } from '../document-fields';
import type { NoteType } from '../notes/notes';
import { periodQuery } from '../reports/report-query';
import type { VoucherCode } from './vouchers';

/** What a voucher is: a financial note or the posting of a bill goes by that code, any other by its own. */
export type VoucherRegisterKind = VoucherCode | NoteType | BillType;

/** One voucher with what it moves in short. */
export interface VoucherRegisterRow {
  id: string;
  kind: VoucherRegisterKind;
  number: string;
  date: string;
  /** The first account of each side, and how many rows that side has. */
  debit_account: string;
  credit_account: string;
  debit_lines: number;
  credit_lines: number;
  amount: number;
  narration: string;
  note_description: string;
  cheque_number: string;
  external_reference: string;
}

/** By date and order of entry. The postings of notes with GST and of other purchases and sales are none of them. */
export const readVoucherRegister = endpoint('GET', '/api/zarvo/voucher-register', {
  query: z.object({
    ...periodQuery,
    /** Kinds joined by commas; empty for all. */
    types: z._default(z.string(), ''),
  }),
}).answers<{ data: ColumnsByDay<VoucherRegisterRow> }>();
