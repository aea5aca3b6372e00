/*
 * Ties the read contracts of the GST reports to the functions that work them out. A handler takes
 * the database from its context, turns the query into a period or a choice, and mostly returns
 * `data` for the router to answer with. The two GSTR-1 downloads go through `fileReply` instead,
 * and the tax summary and the transaction details pass on JSON that is already written.
 */
import {
  type AskedReturn,
  getGstReturnRegister,
  getReturnLines,
} from '@zarvo/native-contract/books/reports/gst/gst-return-register';
import { getGstTaxSummary } from '@zarvo/native-contract/books/reports/gst/gst-tax-summary';
import { getGstTransactionDetails } from '@zarvo/native-contract/books/reports/gst/gst-transaction-details';
import {
  downloadGstr1,
  downloadGstr1Workbook,
  getFilingRemarks,
} from '@zarvo/native-contract/books/reports/gst/gstr-1';
import { getHsnStock } from '@zarvo/native-contract/books/reports/gst/hsn-stock';
import { getInvoiceSeriesStatus } from '@zarvo/native-contract/books/reports/gst/invoice-series-status';
import { getTdsTcs } from '@zarvo/native-contract/books/reports/gst/tds-tcs';
import { bytesAnswer, type HttpAnswer, jsonAnswer, textAnswer } from '@zarvo/service/http-message';
import { Reply, type Route, route } from '@zarvo/service/routes';
import writeExcelFile from 'write-excel-file/universal';
import type { ReadContext } from '../../area';
import { writtenReply } from '../../figures/written-json';
import { askedPeriod } from '../../figures/year-bounds';
import { filingRemarks } from './filing-remarks';
import { gstr1 } from './gstr-1';
import { gstr1Json, gstr1Sheets } from './gstr-1-layout';
import { hsnStock } from './hsn-stock';
import { returnLines, returnRegister } from './return-register';
import { invoiceSeriesStatus } from './series-numbers';
import { taxSummary } from './tax-summary';
import { tdsTcs } from './tds-tcs';
import { transactionDetails } from './transaction-details';

const WORKBOOK = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

/**
 * In the register's choice, the query gives the grouping and the exclusions, and `returnChoice`
 * adds the period and direction that the query has only in its own terms.
 */
export const reads: Route<ReadContext>[] = [
  route(getGstReturnRegister, ({ context, query }) => ({
    data: returnRegister(context.database, { ...query, ...returnChoice(query) }),
  })),
  route(getReturnLines, ({ context, query }) => ({
    data: { rows: returnLines(context.database, returnChoice(query)) },
  })),
  route(downloadGstr1, ({ context, query: { month, year } }) => {
    // Month and year are joined as they come: '2025' and '07' give '2025-07', and nothing here
    // pads a month. The file is named by what `gstr1` gives back, not by the query.
    const made = gstr1(context.database, `${year}-${month}`);
    return fileReply(jsonAnswer(200, gstr1Json(made)), `${made.gstin} GSTR-1 ${made.month}.json`);
  }),
  route(downloadGstr1Workbook, async ({ context, query: { month, year } }) => {
    // Built by the same `gstr1` as the JSON download, so that the two differ only in layout.
    const made = gstr1(context.database, `${year}-${month}`);
    const workbook = await writeExcelFile(gstr1Sheets(made)).toBlob();
    const bytes = new Uint8Array(await workbook.arrayBuffer());
    return fileReply(bytesAnswer(bytes, WORKBOOK), `${made.gstin} GSTR-1 ${made.month}.xlsx`);
  }),
  route(getFilingRemarks, ({ context: { database }, query: { month, year } }) => ({
    data: filingRemarks(database, gstr1(database, `${year}-${month}`)),
  })),
  route(getGstTaxSummary, ({ context, query }) => {
    // No direction is set, since the summary tells input and output tax side by side. Bills are
    // included when `without_details` is absent, as `!undefined` is true.
    const choice = { period: askedPeriod(query), purchaseDate: query.purchase_date_basis };
    const summary = taxSummary(context.database, choice, { withBills: !query.without_details });
    // `summary` is JSON text already, so it is put into the envelope as it is. Passing it through
    // a JSON writer again would make `data` one long quoted string.
    return new Reply(textAnswer(200, 'application/json; charset=utf-8', `{"data":${summary}}`));
  }),
  route(getHsnStock, ({ context, query }) => ({ data: hsnStock(context.database, askedPeriod(query)) })),
  route(getGstTransactionDetails, ({ context, query }) =>
    writtenReply(transactionDetails(context.database, askedPeriod(query), query)),
  ),
  route(getTdsTcs, ({ context, query }) => ({
    data: tdsTcs(context.database, askedPeriod(query), query.direction),
  })),
  route(getInvoiceSeriesStatus, ({ context, query }) => ({
    data: { entries: invoiceSeriesStatus(context.database, askedPeriod(query)) },
  })),
];

/**
 * Any return but `gstr1` is read from the input side. What remains of the query after the three
 * named fields goes to `askedPeriod`. `as const` keeps `direction` as 'output' or 'input' instead
 * of widening it to a string.
 */
function returnChoice({ return_type, purchase_date_basis, order_by, ...period }: AskedReturn) {
  return {
    period: askedPeriod(period),
    direction: return_type === 'gstr1' ? 'output' : 'input',
    purchaseDate: purchase_date_basis,
    order_by,
  } as const;
}

/**
 * Spreads the answer's headers first, so that its content type stays beside the added file name.
 */
function fileReply(answer: HttpAnswer, name: string): Reply {
  return new Reply({
    ...answer,
    headers: { ...answer.headers, 'content-disposition': `attachment; filename="${name}"` },
  });
}
