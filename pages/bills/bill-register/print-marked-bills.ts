import { printMarked } from '~/kit/report/print-marked';
import { tellWhenSlow } from '~/kit/toast/tell-when-slow';
import { printViewUrl } from '~/runtime/bills/print-addresses';
import { halfPaperParams } from '../print-choices';
import { printView } from '../print-view';
import type { RegisterRow } from './model';
import type { InvoiceRegisterSearch } from './route';

export function printMarkedBills(
  rows: readonly RegisterRow[],
  active: RegisterRow | undefined,
  { sel, page_size }: Pick<InvoiceRegisterSearch, 'sel' | 'page_size'>,
): void {
  const layout = { ...(page_size && { page_size }), ...halfPaperParams() };
  printMarked({ rows, active, sel, things: 'bills' }, ids =>
    tellWhenSlow('Printing the bills…', printView(printViewUrl(ids, layout))),
  );
}
