/*
 * Prints one document as a preview in a given font. For each kind of sample it looks up the newest
 * saved document, falls back to a made-up one, and sends it through the same printBills or
 * printSlips as real papers. So a preview shows the layout that printing gives.
 */
import { sampleSavedInvoice, sampleSavedLine } from '@zarvo/bill-model/sample-bill';
import type { PrintSample } from '@zarvo/native-contract/books/print-views/print-views';
import type {
  AccountingVoucher,
  SavedJournalEntry,
  VoucherCode,
} from '@zarvo/native-contract/books/vouchers/vouchers';
import { type BooksDatabase, value } from '@zarvo/service/database';
import { readInvoice } from '../documents/saved-invoice';
import type { PrintFont } from '../print-settings/print-fonts';
import { readVoucher } from '../vouchers/read-voucher';
import { printBills, printSlips } from './print-documents';

const ONE_COPY = { number_of_copies: 1 };

/** The newest document of the kind, or a made-up one while the books have none. */
export function printPreview(database: BooksDatabase, sample: PrintSample, font: PrintFont): string {
  switch (sample) {
    // Both cases show the same bill and differ only in the page size, which is set here so that
    // printBills doesn't choose it by the party's GSTIN.
    case 'bill':
    case 'bill-half': {
      const id = newest(database, 'invoice_master', "invoice_type = 'SIN'");
      const bill = id ? readInvoice(database, id) : sampleSavedInvoice();
      return printBills(
        database,
        [bill],
        { ...ONE_COPY, page_size: sample === 'bill' ? 'full' : 'half' },
        font,
      );
    }
    case 'note': {
      const id = newest(database, 'invoice_master', "invoice_type IN ('SR', 'PR', 'CNI', 'DNI')");
      // The made-up note needs a line that names the bill it corrects. It goes unused when the
      // books have a note.
      const items = [
        sampleSavedLine({ original_invoice_number: 'A44', original_invoice_date: '2025-05-20' }),
      ];
      const note = id ? readInvoice(database, id) : sampleSavedInvoice({ invoice_type: 'SR', items });
      return printBills(database, [note], ONE_COPY, font);
    }
    case 'receipt': {
      // Vouchers tied to an invoice are passed over. Journals have a case of their own, so they
      // are left out here.
      const id = newest(database, 'journal_master', "invoice IS NULL AND voucher_type <> 'JV'");
      return printSlips(database, [id ? readVoucher(database, id) : sampleVoucher('CR')], ONE_COPY, font);
    }
    case 'journal': {
      const id = newest(database, 'journal_master', "invoice IS NULL AND voucher_type = 'JV'");
      return printSlips(database, [id ? readVoucher(database, id) : sampleVoucher('JV')], ONE_COPY, font);
    }
  }
}

/**
 * Gives an empty text when nothing matches, which the callers take as the sign to use a sample.
 * Table and condition become part of the SQL as they are, so they must be fixed texts from the
 * code and not input.
 */
function newest(database: BooksDatabase, table: string, condition: string): string {
  const sql = `SELECT id FROM ${table} WHERE ${condition} ORDER BY entry DESC LIMIT 1`;
  return String(value(database, sql) ?? '');
}

/**
 * A balanced voucher of two entries: 108,000 debited to Cash and the same credited to the party.
 * The code passed in sets the type and, for JV, the mode; the other particulars are the same for
 * each code.
 */
export function sampleVoucher(voucher_type: VoucherCode): AccountingVoucher {
  const entry = (account_name: string, debit: number, credit: number): SavedJournalEntry => ({
    id: account_name,
    account: account_name,
    account_name,
    debit,
    credit,
    narration: '',
    subaccount: '',
    subaccount_name: '',
    category_id: '',
    company_name: '',
  });
  return {
    id: 'voucher',
    voucher_type,
    voucher_number: 'R-45',
    series: 'R-',
    series_number: 45,
    voucher_date: '2025-06-01',
    mode: voucher_type === 'JV' ? 'JV' : 'Cash',
    narration: 'On account',
    adjustment_type: '',
    external_reference: '',
    external_reference_date: '',
    note_description: '',
    cheque_number: '',
    cheque_date: '',
    document_series: '',
    entries: [entry('Cash', 108_000, 0), entry('Sri Rama Traders', 0, 108_000)],
  };
}
