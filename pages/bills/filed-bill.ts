import { einvoiceActive, ewayBillActive } from '@zarvo/bill-model/irp';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { toast } from '~/kit/toast/toast';

/** What the portal has of a bill: while it stands, the books keep the bill as it is. */
export function filedThing({ irn_details }: Pick<SavedInvoice, 'irn_details'>): string {
  if (einvoiceActive(irn_details)) return 'e-invoice';
  return ewayBillActive(irn_details) ? 'e-way bill' : '';
}

export function sayWhatIsFiled(thing: string): void {
  toast.error(`Cancel its ${thing} first.`, { id: 'filed-bill' });
}
