import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';

const chequeStatus = z.enum(['pending', 'cleared', 'cancelled']);
export type ChequeStatus = z.infer<typeof chequeStatus>;

export interface ChequePayment {
  /** Its voucher, which may be one of last year's books. */
  id: string;
  date: string;
  number: string;
  amount: number;
}

/** A cheque that was written out, whether the bank has paid it yet or not. */
export interface IssuedCheque {
  id: string;
  bank_account: string;
  bank_name: string;
  payee_account: string;
  payee_name: string;
  cheque_number: string;
  issued_date: string;
  cheque_date: string;
  amount: number;
  narration: string;
  status: ChequeStatus;
  cleared_date: string;
  cancelled_date: string;
  /** The payment that clearing it made. */
  payment_voucher: string;
}

export interface ListedCheque extends IssuedCheque {
  /** What the books have paid for it, whether clearing it made the payment or somebody entered it. */
  payment: ChequePayment | null;
}

/** By day of issue and number. With a day, only what was issued by then, as it stood at the end of that day. */
export const listIssuedCheques = endpoint('GET', '/api/zarvo/issued-cheques', {
  query: z.object({
    as_of: z.optional(z.iso.date()),
    status: z.optional(chequeStatus),
    /** Accounts. */
    bank: z.optional(z.string()),
    payee: z.optional(z.string()),
    /** Of the cheque, with or without the zeros before it. */
    number: z.optional(z.string()),
  }),
}).answers<{ data: ListedCheque[] }>();
