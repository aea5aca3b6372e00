/*
 * Lists a period's registered sales in two forms: plain rows, one for each line of a bill, and the
 * portal's worksheet, whose rows are made from the same document that einvoiceDocument builds for
 * a single e-invoice. Both start from registeredSales, so they cover the same bills, and both only
 * read.
 */
import { PINCODE_PATTERN } from '@zarvo/bill-model/irp';
import type {
  EinvoiceExportRow,
  EinvoiceWorksheet,
} from '@zarvo/native-contract/books/e-invoice/einvoice-export';
import type { BooksDatabase } from '@zarvo/service/database';
import { stateName } from '@zarvo/values/states';
import { readCompany } from '../company/particulars';
import { rupees } from '../figures/amounts';
import type { Period } from '../figures/year-bounds';
import { einvoiceDocument } from './einvoice-document';
import { registeredSales } from './filed-bill';
import { partyState } from './portal-texts';
import { WORKSHEET_COLUMNS, worksheetRows } from './worksheet';

/** The sales of a period that need an e-invoice, line by line. */
export function einvoiceExport(database: BooksDatabase, period: Period): EinvoiceExportRow[] {
  // What belongs to the bill repeats on each of its rows: three lines give three rows with the
  // full invoice_net, so that column can't be added up. A pincode that doesn't fit the pattern is
  // left blank.
  return registeredSales(database, period).flatMap(({ id, number, date, net_amount, buyer, lines }) =>
    lines.map(line => ({
      invoice_id: id,
      line_number: line.position,
      invoice_number: number,
      date,
      buyer: buyer.name,
      gstin: buyer.gstin,
      pincode: PINCODE_PATTERN.test(buyer.pincode) ? buyer.pincode : '',
      state_name: stateName(partyState(buyer)),
      product: line.name,
      hsn: line.hsn,
      gst_rate: line.tax_rate,
      taxable: rupees(line.taxable_amount),
      net: rupees(line.net_amount),
      invoice_net: rupees(net_amount),
    })),
  );
}

/** The sheet that the portal takes of them. */
export function einvoiceWorksheet(database: BooksDatabase, period: Period): EinvoiceWorksheet {
  const company = readCompany(database);
  const bills = registeredSales(database, period);
  // No transport is passed, so these documents have no EwbDtls.
  return {
    worksheet_columns: WORKSHEET_COLUMNS,
    worksheet_rows: bills.flatMap(bill => worksheetRows(bill, einvoiceDocument(bill, company))),
  };
}
