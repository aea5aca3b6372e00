/*
 * Answers print requests with finished HTML pages. The routes for invoices, vouchers and e-way
 * bills read the documents from the database and pass them on with the font chosen for their kind;
 * the preview takes a named sample instead. The resulting markup is wrapped as a reply, while an
 * unknown sample or too long a list ends in a thrown Refusal.
 */
import {
  PRINT_SAMPLES,
  previewPrint,
  printEwayBill,
  printInvoices,
  printVouchers,
} from '@zarvo/native-contract/books/print-views/print-views';
import { textAnswer } from '@zarvo/service/http-message';
import { Refusal } from '@zarvo/service/refusal';
import { Reply, type Route, route } from '@zarvo/service/routes';
import type { ReadContext } from '../area';
import { readInvoice } from '../documents/saved-invoice';
import { chosenFont, findFont } from '../print-settings/chosen-font';
import { readVoucher } from '../vouchers/read-voucher';
import { printPreview } from './preview';
import { printBills, printEway, printSlips } from './print-documents';

const MOST_DOCUMENTS = 500;

export const reads: Route<ReadContext>[] = [
  route(printInvoices, ({ parameters, query, context: { database } }) => {
    // The limit is checked before the first read, so too long a list costs no database work.
    const bills = listed(parameters.ids).map(id => readInvoice(database, id));
    return page(printBills(database, bills, query, chosenFont(database, 'bills')));
  }),
  route(printVouchers, ({ parameters, query, context: { database } }) => {
    const vouchers = listed(parameters.ids).map(id => readVoucher(database, id));
    return page(printSlips(database, vouchers, query, chosenFont(database, 'vouchers')));
  }),
  route(printEwayBill, ({ parameters, context: { database } }) =>
    page(printEway(database, readInvoice(database, parameters.id), chosenFont(database, 'bills'))),
  ),
  route(previewPrint, ({ parameters, query, context: { database } }) => {
    const sample = PRINT_SAMPLES.find(name => name === parameters.sample);
    if (!sample) throw new Refusal(404, 'There is no such sample.');
    const isVoucher = sample === 'receipt' || sample === 'journal';
    // A font named in the query goes before the stored choice, which for the receipt and journal
    // samples is that of vouchers.
    const font = query.font ? findFont(query.font) : chosenFont(database, isVoucher ? 'vouchers' : 'bills');
    return page(printPreview(database, sample, font));
  }),
];

/**
 * Ids are parted by slashes and keep their order and duplicates: 500 pass, 501 are refused, and an
 * empty text still gives one empty id.
 */
function listed(ids: string): string[] {
  const list = ids.split('/');
  if (list.length <= MOST_DOCUMENTS) return list;
  throw new Refusal(400, `At most ${MOST_DOCUMENTS} documents can be printed at once.`);
}

function page(html: string): Reply {
  return new Reply(textAnswer(200, 'text/html; charset=utf-8', html));
}
