import { einvoiceActive, ewayBillActive } from '@zarvo/bill-model/irp';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { toast } from '~/kit/toast/toast';
import { cancelTarget } from './bill/irp/model';

/** Why the books keep a bill as it is: the portal has it. Empty where it may be changed. */
export function filedReason(
  { irn_details: details }: Pick<SavedInvoice, 'irn_details'>,
  now = new Date(),
): string {
  const filed = einvoiceActive(details) ? 'e-invoice' : ewayBillActive(details) ? 'e-way bill' : '';
  if (!filed) return '';
  const target = cancelTarget(details, now);
  if (target) return `Cancel its ${target.thing} first.`;
  return `Its ${filed} can no longer be cancelled. Correct the bill by a credit or debit note.`;
}

export function sayWhyKept(reason: string): void {
  toast.error(reason, { id: 'filed-bill' });
}
