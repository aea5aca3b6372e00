import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';
import { dateOrEmpty } from '../document-fields';
import { lineText, longText } from '../text-up-to';

const issuedChequeForm = z.object({
  bank_account: lineText,
  payee_account: lineText,
  cheque_number: lineText,
  issued_date: z.iso.date(),
  cheque_date: dateOrEmpty,
  amount: z.number(),
  narration: longText,
});
export type IssuedChequeForm = z.infer<typeof issuedChequeForm>;

export const issueCheque = endpoint('POST', '/api/zarvo/issued-cheques', {
  body: issuedChequeForm,
}).answers();
/** Only while the bank hasn't paid it. */
export const editCheque = endpoint('PUT', '/api/zarvo/issued-cheques/:id', {
  body: issuedChequeForm,
}).answers();

const chequeClearance = z.object({
  cleared_date: z.iso.date(),
  post_payment: z.boolean(),
  document_series: lineText,
});
export type ChequeClearance = z.infer<typeof chequeClearance>;

/** The bank has paid it; on request the payment is posted in the same step, in the series. */
export const clearCheque = endpoint('POST', '/api/zarvo/issued-cheques/:id/clear', {
  body: chequeClearance,
}).answers();
export const cancelCheque = endpoint('POST', '/api/zarvo/issued-cheques/:id/cancel', {
  body: z.object({ cancelled_date: z.iso.date() }),
}).answers();
/** Takes a clearance back, with the payment that it posted. */
export const reopenCheque = endpoint('POST', '/api/zarvo/issued-cheques/:id/reopen').answers();
