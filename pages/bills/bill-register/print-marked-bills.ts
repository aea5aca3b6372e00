/*
 * Prints the marked bills in the chosen layout, split into two runs when dealers' bills need other
 * paper than the rest. A bill counts as a dealer's when it has a GSTIN.
 */
import { groupBy } from '@zarvo/values/group-by';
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
  const dealers = new Set(rows.filter(({ gstin }) => gstin).map(({ id }) => id));
  // A printer takes one paper at a time: whole pages for dealers don't fit on the A5 sheets of the others.
  const isMixed = layout.paper === 'a5' && !page_size;
  printMarked({ rows, active, sel, things: 'bills' }, async ids => {
    // Unless `isMixed` holds, all ids fall under false and make one group. Two groups are printed
    // one after the other, since each print is awaited.
    for (const each of groupBy(ids, id => isMixed && dealers.has(id)).values()) {
      await tellWhenSlow('Printing the bills…', printView(printViewUrl(each, layout)));
    }
  });
}
