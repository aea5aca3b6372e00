/*
 * Turns voucher ids into a print address and hands it to the print view, with a notice when that
 * takes long. A save goes through printSavedSlips, which cuts a long list into batches and keeps a
 * failure from reaching its caller. A direct print calls printSlips, whose promise carries the
 * failure on.
 */
import type { SlipLayout } from '@zarvo/native-contract/books/print-views/print-views';
import { halfPaperParams } from '~/bills/print-choices';
import { printView } from '~/bills/print-view';
import type { PrintRequest } from '~/entry/print-request';
import { tellWhenSlow } from '~/kit/toast/tell-when-slow';
import { toast } from '~/kit/toast/toast';
import { voucherPrintViewUrl } from '~/runtime/bills/print-addresses';

/** How many slips one address may name. */
const MOST_SLIPS = 200;

/** Prints the slips of vouchers that have just been saved. Whatever goes wrong, they stay saved. */
export async function printSavedSlips(
  ids: readonly string[],
  { output, ask = false }: PrintRequest,
): Promise<void> {
  try {
    // Batches wait for each other, so the slips keep the order of the ids: 450 ids go out as 200,
    // 200 and 50, and an empty list prints nothing. A batch that is rejected ends the loop.
    for (let start = 0; start < ids.length; start += MOST_SLIPS) {
      await printSlips(ids.slice(start, start + MOST_SLIPS), halfPaperParams(), { output, ask });
    }
  } catch (error) {
    console.error(error);
    toast.error('Saved, but the print view could not open.');
  }
}

export function printSlips(
  ids: readonly string[],
  layout: Partial<SlipLayout>,
  { output, ask = false }: PrintRequest = { output: 'printer' },
): Promise<void> {
  const word = ids.length > 1 ? 'slips' : 'slip';
  return tellWhenSlow(`Printing the ${word}…`, printView(voucherPrintViewUrl(ids, layout), output, { ask }));
}
