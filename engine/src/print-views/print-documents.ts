/*
 * Turns saved bills, vouchers and e-way bills into one printable page of HTML. Each document is
 * laid out by its own function, cut into pages by documentPages, and the pages of a whole job are
 * gathered in order for printPage. The company is read once per job and shared by its documents.
 */
import { printsAsBill } from '@zarvo/bill-model/document-types';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { BillLayout, SlipLayout } from '@zarvo/native-contract/books/print-views/print-views';
import type { AccountingVoucher } from '@zarvo/native-contract/books/vouchers/vouchers';
import { type BooksDatabase, values } from '@zarvo/service/database';
import { readCompany } from '../company/particulars';
import type { PrintFont } from '../print-settings/print-fonts';
import { printedBill } from './printed-bill';
import { printedEwayBill } from './printed-eway-bill';
import { printedVoucher } from './printed-voucher';
import { documentPages, printPage } from './sheet';

/** As the GST rules name them. Further copies have no name. */
const COPIES = ['Original for recipient', 'Duplicate for transporter', 'Triplicate for supplier'];

/**
 * Pages come bill by bill, within a bill copy by copy, and within a copy page by page. Two copies
 * of a bill of two pages thus give Original, Original, Duplicate, Duplicate, and each copy can be
 * handed over as it lies.
 */
export function printBills(
  database: BooksDatabase,
  bills: readonly SavedInvoice[],
  layout: BillLayout,
  font: PrintFont,
): string {
  const company = readCompany(database);
  // At least one copy is printed, also when 0 is asked for. Five copies get the three names and
  // then two empty ones.
  const copies = Array.from(
    { length: Math.max(1, layout.number_of_copies) },
    (_, place) => COPIES[place] ?? '',
  );
  const pages = bills.flatMap(bill => {
    // Decided for each bill when the layout names no size, so one job can mix full and half pages.
    const size = layout.page_size ?? (bill.party_has_gstin ? 'full' : 'half');
    const footer = footerLines(database, bill.document_series);
    // A paper that the party wrote has no copies to tell apart.
    return copies.flatMap(name =>
      documentPages(
        printedBill(bill, { size, company, footer, copy: printsAsBill(bill.invoice_type) ? name : '' }),
      ),
    );
  });
  return printPage(bills.map(bill => bill.invoice_number).join(', '), pages, layout.paper, font);
}

export function printSlips(
  database: BooksDatabase,
  vouchers: readonly AccountingVoucher[],
  layout: SlipLayout,
  font: PrintFont,
): string {
  const company = readCompany(database);
  // Each copy is an array of pages, so flat() joins the copies of a voucher before flatMap joins
  // the vouchers. Without it, printPage would get arrays in place of pages.
  const pages = vouchers.flatMap(voucher =>
    Array.from({ length: Math.max(1, layout.number_of_copies) }, () =>
      documentPages(printedVoucher(voucher, company)),
    ).flat(),
  );
  return printPage(vouchers.map(voucher => voucher.voucher_number).join(', '), pages, layout.paper, font);
}

/**
 * One e-way bill on A4, without copy names or footer messages.
 */
export function printEway(database: BooksDatabase, bill: SavedInvoice, font: PrintFont): string {
  const paper = { company: readCompany(database), footer: [] };
  return printPage(
    `E-way bill ${bill.invoice_number}`,
    documentPages(printedEwayBill(bill, paper)),
    'a4',
    font,
  );
}

/**
 * The messages chosen for this document series. Equal sort orders fall back to the id, which keeps
 * the lines in the same order on each print.
 */
function footerLines(database: BooksDatabase, series: string): string[] {
  return values<string>(
    database,
    `SELECT line.message FROM footer_messages line JOIN footer_message_series chosen ON chosen.message = line.id
     WHERE chosen.series = ? ORDER BY line.sort_order, line.id`,
    series,
  );
}
