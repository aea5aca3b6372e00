/*
 * Turns the lines of a note into rows for the books. Each line is first checked for size, then its
 * amounts are converted to paise, and from those converted figures its GST accounts are chosen.
 * Its code and its account are added last. The callers get the rows back and store them.
 */
import { roundAmount } from '@zarvo/bill-model/amounts';
import { noteLineTotal, noteOwnSide } from '@zarvo/bill-model/note';
import type { NoteDocument, NoteLine } from '@zarvo/native-contract/books/notes/notes';
import type { BooksDatabase } from '@zarvo/service/database';
import { gstAccounts } from '../documents/gst-accounts';
import type { LineToSave } from '../documents/invoice-lines';
import { paise, thousandths } from '../figures/amounts';
import { refuseTooLarge } from '../figures/compute-bill';
import { codeOfLine } from './settled-code';

export type NoteRow = ReturnType<typeof figures> & LineToSave;

/** The lines as the books keep them: figures as typed, since a tax is entered as it stands on the party's paper. */
export function noteRows(database: BooksDatabase, note: NoteDocument): NoteRow[] {
  // The name of a field of the note, not an account: note[ownSide] below gives the account of a
  // line that names none.
  const ownSide = noteOwnSide(note.invoice_type);
  // Whoever types a tax reads it from the party's paper, even where the party's GSTIN isn't in the books.
  const accountsOf = gstAccounts(database, note.invoice_type, true);
  return note.items.map((line, index) => {
    // Comes before figures, so that a line refused here never reaches the conversion.
    refuseTooLarge(line, index);
    const row = figures(line);
    const hsn = codeOfLine(database, note, line);
    return { ...texts(line), ...row, ...accountsOf(row), hsn, account: line.account || note[ownSide] };
  });
}

/** An addition or deduction is one amount without GST; the others are worth their taxable value and taxes. */
function figures(line: NoteLine) {
  // On these two types whatever was typed as gross, discount, taxable value or tax is stored as 0;
  // only net_amount carries the worth.
  const isPlain = line.line_type === 'ADD' || line.line_type === 'LESS';
  const amount = (figure: number) => (isPlain ? 0 : paise(roundAmount(figure)));
  const row = {
    line_type: line.line_type,
    gross_amount: amount(line.gross_amount),
    discount_amount: amount(line.discount_amount),
    taxable_amount: amount(line.taxable_amount),
    cgst_amount: amount(line.cgst_amount),
    sgst_amount: amount(line.sgst_amount),
    igst_amount: amount(line.igst_amount),
  };
  // Adds whole paise, so nothing is rounded again: 100 with taxes of 9.01 and 9 gives 10,000 + 901
  // + 900 = 11,801.
  const taxed = row.taxable_amount + row.cgst_amount + row.sgst_amount + row.igst_amount;
  // The sign is dropped, so a deduction is stored as a positive amount and has to be told from an
  // addition by its line_type.
  return { ...row, net_amount: isPlain ? paise(Math.abs(noteLineTotal(line))) : taxed };
}

/**
 * Copies what figures leaves out. Empty references to a product, a batch or a credited line become
 * null, and quantities become thousandths, while the price and the rates stay as typed.
 */
function texts(line: NoteLine): LineToSave {
  const { line_type, sku, name, description, conversion_basis, converted_unit } = line;
  const { calculation_mode, amount_tax_basis, batch_number, manufactured, expiry } = line;
  return {
    line_type,
    sku,
    name,
    description,
    conversion_basis,
    converted_unit,
    calculation_mode,
    amount_tax_basis,
    batch_number,
    manufactured,
    expiry,
    id: line.id,
    product_id: line.product_id || null,
    batch_id: line.batch_id || null,
    quantity: thousandths(line.quantity),
    cases: thousandths(line.cases),
    pieces_per_case: line.pieces_per_case,
    quantity_conversion_factor: line.quantity_conversion_factor,
    conversion_precision: line.conversion_precision,
    price: line.price,
    entered_amount: paise(roundAmount(line.entered_amount)),
    discount_percent: line.discount_percent,
    tax_rate: line.tax_rate,
    cgst_rate: line.cgst_rate,
    sgst_rate: line.sgst_rate,
    igst_rate: line.igst_rate,
    original_invoice_number: line.original_invoice_number.trim(),
    original_invoice_date: line.original_invoice_date,
    rate_difference_source: line.rate_difference_source || null,
  };
}
