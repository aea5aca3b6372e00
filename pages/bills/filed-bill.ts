import type { QueryClient } from '@tanstack/react-query';
import { EINVOICE_CANCELLED, einvoiceActive, einvoiceCancelled, ewayBillActive } from '@zarvo/bill-model/irp';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { NO_PORTAL_LOGIN } from '@zarvo/native-contract/control/gst-portal';
import { askQuestion } from '~/kit/question/question';
import { tellWhenSlow } from '~/kit/toast/tell-when-slow';
import { toast } from '~/kit/toast/toast';
import { settleWithPortal } from '~/runtime/bills/portal-actions';
import { ApiError, errorMessage } from '~/runtime/books/api-error';
import { cancelTarget } from './bill/irp/model';
import { savedBillQuery } from './saved-bill-query';

type FiledBill = Pick<SavedInvoice, 'id' | 'irn_details'>;

/** Whether something has to be asked or told before the bill is changed. */
export function isHeld({ irn_details: details }: FiledBill): boolean {
  return (
    Boolean(details?.asked) ||
    einvoiceActive(details) ||
    ewayBillActive(details) ||
    einvoiceCancelled(details)
  );
}

/** Whether the user may change a bill; tells him why not, and asks where that would be of no use. */
export async function mayChange(queries: QueryClient, bill: FiledBill): Promise<boolean> {
  const settled = await settledBill(queries, bill, 'Change the bill all the same?');
  if (!settled || isKept(settled)) return false;
  if (!einvoiceCancelled(settled.irn_details)) return true;
  return askQuestion(`${EINVOICE_CANCELLED} Change this one all the same?`, 'Change it');
}

/** Whether the user may be asked if a bill is to be deleted; tells him why not. */
export async function mayDelete(queries: QueryClient, bill: FiledBill): Promise<boolean> {
  const settled = await settledBill(queries, bill, 'Delete the bill all the same?');
  return settled !== null && !isKept(settled);
}

/** Whether the portal has the bill as it is; then the user is told so. */
function isKept(bill: FiledBill): boolean {
  const reason = filedReason(bill);
  if (reason) sayWhyKept(reason);
  return reason !== '';
}

/** Bills about which the portal is being asked: a second press of the key waits for nothing of its own. */
const settling = new Set<string>();

/**
 * The bill once it is known whether the portal has it: an answer that got lost is asked for again. Null where nobody can
 * tell, and the bill has to stay as it is.
 */
async function settledBill(
  queries: QueryClient,
  bill: FiledBill,
  question: string,
): Promise<FiledBill | null> {
  const { id, irn_details } = bill;
  if (!irn_details?.asked) return bill;
  if (settling.has(id)) return null;
  settling.add(id);
  try {
    if (!(await settle(id, question))) return null;
    return await queries.fetchQuery({ ...savedBillQuery(id), staleTime: 0 });
  } catch (error) {
    sayWhyKept(errorMessage(error));
    return null;
  } finally {
    settling.delete(id);
  }
}

/** A company that has no login at the portal any more decides by itself. */
async function settle(id: string, question: string): Promise<boolean> {
  try {
    await tellWhenSlow('Asking the e-invoice portal…', settleWithPortal(id));
    return true;
  } catch (error) {
    if (!(error instanceof ApiError) || error.errorCode !== NO_PORTAL_LOGIN) throw error;
    if (!(await askQuestion(`${error.message} ${question}`, 'Go on'))) return false;
    await settleWithPortal(id, true);
    return true;
  }
}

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

function sayWhyKept(reason: string): void {
  toast.error(reason, { id: 'filed-bill' });
}
