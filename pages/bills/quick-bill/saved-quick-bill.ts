import { getInvoice } from '@zarvo/native-contract/books/bills/bills';
import {
  printQuickBill,
  type QuickBillLayout,
  quickBillPrintParams,
} from '@zarvo/native-contract/books/quick-bill/quick-bill';
import { formatMoney } from '@zarvo/values/format';
import { toast } from '~/kit/toast/toast';
import { errorMessage } from '~/runtime/books/api-error';
import { callBooks } from '~/runtime/books/call-books';
import { halfPaperParams } from '../print-choices';
import { printSavedBills } from '../print-saved-bills';

const FAILURE_MS = 15_000;

interface SavedQuickBill {
  id: string;
  layout: QuickBillLayout;
  /** What else the user should know of the bill; may be empty. */
  warning: string;
}

/**
 * Says at once that a bill is saved, and a moment later under which number. Where it is to be printed, too, it goes to
 * the printer of this device or of the main one. Whatever goes wrong there, the bill stays saved, and the message says so.
 */
export async function tellSavedQuickBill(
  bill: SavedQuickBill,
  printer: 'own' | 'main' | undefined,
): Promise<void> {
  const shown = toast.success('Bill saved', { detail: bill.warning });
  if (!bill.id) return;
  if (printer === 'own') void printHere(bill);
  const saved = await callBooks(getInvoice, { parameters: { id: bill.id } }).catch(() => null);
  const message = saved ? `Bill ${saved.invoice_number} saved` : 'Bill saved';
  const detail = [saved && formatMoney(saved.net_amount), bill.warning].filter(Boolean).join(' · ');
  const told = { id: shown, detail };
  if (printer === 'main') void printOnMainDevice(bill, message, told);
  else toast.success(message, told);
}

async function printOnMainDevice(
  bill: SavedQuickBill,
  message: string,
  told: { id: string; detail: string },
): Promise<void> {
  toast.loading(`${message}; sending it to the main device's printer…`, { ...told, durationMs: 0 });
  const doubtful = {
    ...told,
    durationMs: FAILURE_MS,
    action: { label: 'Print here', run: () => void printHere(bill) },
  };
  try {
    const { printed } = await callBooks(printQuickBill, { body: { invoice_id: bill.id }, quiet: true });
    if (printed) toast.success(`${message} and printed on the main device`, told);
    else
      toast.info(
        `${message}. The main device is still printing it: see there whether it comes out.`,
        doubtful,
      );
  } catch (error) {
    toast.error(`${message}. ${errorMessage(error)}`, doubtful);
  }
}

function printHere({ id, layout }: SavedQuickBill): Promise<void> {
  const params = layout ? quickBillPrintParams(layout) : halfPaperParams();
  return printSavedBills([id], { output: 'printer' }, params);
}
