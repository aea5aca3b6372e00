import type { BillLayout } from '@zarvo/native-contract/books/print-views/print-views';
import type { PrintRequest } from '~/entry/print-request';
import { tellWhenSlow } from '~/kit/toast/tell-when-slow';
import { toast } from '~/kit/toast/toast';
import { printViewUrl } from '~/runtime/bills/print-addresses';
import { errorMessage } from '~/runtime/books/api-error';
import { billPrintParams, keptPrinter } from './print-choices';
import { printView } from './print-view';
import { describeBills } from './saved-bill-toast';

const FAILURE_MS = 15_000;

/** Prints bills that have just been saved. Whatever goes wrong, they stay saved. */
export async function printSavedBills(
  ids: readonly string[],
  request: PrintRequest,
  layout: Partial<BillLayout> = billPrintParams(),
): Promise<void> {
  const { output, ask = false } = request;
  const address = printViewUrl(ids, layout);
  try {
    await tellWhenSlow('Printing the bill…', printView(address, output, { ask }));
  } catch (error) {
    console.error(error);
    // The message names the bill, since two more may have been typed by now.
    const detail = await describeBills(ids);
    const isPrinter = output === 'printer' && !ask && keptPrinter() !== undefined;
    if (!isPrinter) {
      toast.error('The bill was saved but the print view could not open.', {
        durationMs: FAILURE_MS,
        detail,
      });
      return;
    }
    const choose = () => void printSavedBills(ids, { output, ask: true }, layout);
    toast.error(`The bill was saved but did not print. ${reasonOf(error)}`, {
      durationMs: FAILURE_MS,
      detail,
      action: { label: 'Choose printer', run: choose },
    });
  }
}

/** The reason without the name of the call, in which the desktop wraps its own errors. */
function reasonOf(error: unknown): string {
  return errorMessage(error)
    .replace(/^Error invoking remote method '[^']*': /, '')
    .replace(/^Error: /, '');
}
