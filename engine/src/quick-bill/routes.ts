/*
 * Keeps the set-up of quick billing as one setting and turns it into the address from which a bill
 * is printed. Reading, saving and printing all go through `readSetup`, so they agree on the
 * defaults and on items that have been merged. Printing changes nothing in the books: it answers
 * with a path and a printer.
 */
import {
  getQuickBill,
  NEW_QUICK_BILL,
  printQuickBill,
  type QuickBillSetup,
  quickBillPrintParams,
  saveQuickBill,
} from '@zarvo/native-contract/books/quick-bill/quick-bill';
import { withQuery } from '@zarvo/native-contract/request-address';
import type { BooksDatabase } from '@zarvo/service/database';
import { type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { readInvoice } from '../documents/saved-invoice';
import { readSetting, writeSetting } from '../settings';
import { type WriteRoute, writeRoute } from '../writing/write-route';

const SETTING = 'quick_bill';
const USUAL_COPIES = 2;

export const reads: Route<ReadContext>[] = [
  route(getQuickBill, ({ context }) => readSetup(context.database)),
];

export const writes: WriteRoute[] = [
  writeRoute(
    'changeQuickBill',
    saveQuickBill,
    { asksPin: false },
    ({ body, context: { change, database } }) => {
      // The setting is written through `change`, which also notes it for the log. The read below
      // sees it because both use the same database within the transaction.
      writeSetting(change, SETTING, body);
      return readSetup(database);
    },
  ),
  writeRoute('printQuickBill', printQuickBill, { asksPin: false }, ({ body, context: { database } }) => {
    const { printer, layout, copies } = readSetup(database);
    // A bill that isn't there is refused here, before an address is made for it.
    const { id } = readInvoice(database, body.invoice_id);
    const path = `/api/zarvo/invoice/print-view/${encodeURIComponent(id)}`;
    // 0 copies means that none were chosen and becomes 2, while 3 stays 3.
    const number_of_copies = copies || USUAL_COPIES;
    // The layout `half-a5` with 3 copies gives `page_size=half&paper=a5&number_of_copies=3`.
    return { path: withQuery(path, { ...quickBillPrintParams(layout), number_of_copies }), printer };
  }),
];

/** The items of quick billing, each once: two of them may have been merged into one since they were chosen. */
function readSetup(database: BooksDatabase): QuickBillSetup {
  const setup = readSetting<QuickBillSetup>(database, SETTING) ?? NEW_QUICK_BILL;
  // A set keeps the first place of each item, so b, a, b becomes b, a.
  return { ...setup, items: [...new Set(setup.items)] };
}
