import { tellWhenSlow } from '~/kit/toast/tell-when-slow';
import { toast } from '~/kit/toast/toast';
import { printViewUrl } from '~/runtime/bills/print-addresses';
import { errorMessage } from '~/runtime/books/api-error';
import { halfPaperParams } from '../print-choices';
import { printView } from '../print-view';
import type { RegisterRow } from './model';
import type { InvoiceRegisterSearch } from './route';

const BILL_PRINT_LIMIT = 200;

/** Prints the bills themselves: the marked ones, or the current one. */
export function printMarkedBills(
  rows: readonly RegisterRow[],
  active: RegisterRow | undefined,
  { sel, page_size }: Pick<InvoiceRegisterSearch, 'sel' | 'page_size'>,
): void {
  const marks = new Set(sel);
  const marked = rows.filter(({ id }) => marks.has(id));
  const current = active && rows.includes(active) ? [active] : [];
  const bills = marked.length ? marked : current;
  if (!bills.length) {
    toast.info('Mark the bills to print with F2, or move to one.');
    return;
  }
  if (bills.length > BILL_PRINT_LIMIT) {
    toast.warning(`Print at most ${BILL_PRINT_LIMIT} bills at a time; mark fewer.`);
    return;
  }
  const layout = { ...(page_size && { page_size }), ...halfPaperParams() };
  const ids = bills.map(({ id }) => id);
  tellWhenSlow('Printing the bills…', printView(printViewUrl(ids, layout))).catch((error: unknown) => {
    toast.error(errorMessage(error));
  });
}
