import {
  printQuickBill,
  type QuickBillLayout,
  quickBillPrintParams,
} from '@zarvo/native-contract/books/quick-bill/quick-bill';
import { toast } from '~/kit/toast/toast';
import { printViewUrl } from '~/runtime/bills/print-addresses';
import { errorMessage } from '~/runtime/books/api-error';
import { callBooks } from '~/runtime/books/call-books';
import { halfPaperParams } from '../print-choices';
import { printView } from '../print-view';

const TOAST = 'quick-bill';
const FAILURE_MS = 15_000;

interface SavedQuickBill {
  id: string;
  /** "Bill S-12 saved". */
  message: string;
  layout: QuickBillLayout;
}

/** Whatever goes wrong, the bill stays saved, and the message says so. */
export async function printSavedQuickBill(bill: SavedQuickBill, throughMainDevice: boolean): Promise<void> {
  const { id, message } = bill;
  if (!throughMainDevice) {
    toast.success(message, { id: TOAST });
    return printHere(bill);
  }
  toast.loading(`${message}; sending it to the main device's printer…`, { id: TOAST, durationMs: 0 });
  try {
    const { printed } = await callBooks(printQuickBill, { body: { invoice_id: id }, quiet: true });
    if (!printed) throw new Error('The main device did not print the bill.');
    toast.success(`${message} and printed on the main device`, { id: TOAST });
  } catch (error) {
    toast.error(`${message}. ${errorMessage(error)}`, {
      id: TOAST,
      durationMs: FAILURE_MS,
      action: { label: 'Print here', run: () => void printHere(bill) },
    });
  }
}

async function printHere({ id, layout }: SavedQuickBill): Promise<void> {
  const params = layout ? quickBillPrintParams(layout) : halfPaperParams();
  await printView(printViewUrl([id], params)).catch((error: unknown) => toast.error(errorMessage(error)));
}
