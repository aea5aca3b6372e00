import { roundAmount } from '@zarvo/bill-model/amounts';
import type { BillTax } from '@zarvo/bill-model/bill-line';
import { lineRate } from '@zarvo/bill-model/line-figures';
import type { BooksDatabase } from '@zarvo/service/database';
import { gstAccounts, NO_TAX_ACCOUNTS } from '../documents/gst-accounts';
import { paise, thousandths } from '../figures/amounts';
import { shareCharges } from '../figures/line-cost';
import type { InvoiceType } from '../schema/invoice-type';
import type { CheckedLine } from './check-bill';

export type LineRow = ReturnType<typeof lineRow>;

/** The lines as the books keep them, with the accounts that they post to and, on purchases, their cost. */
export function lineRows(
  database: BooksDatabase,
  type: InvoiceType,
  tax: BillTax,
  ownAccount: string,
  lines: readonly CheckedLine[],
): LineRow[] {
  const accountsOf = gstAccounts(database, type, tax.hasGstin);
  const rows = lines.map(line => {
    const row = lineRow(line, tax, ownAccount);
    return { ...row, ...accountsOf(row) };
  });
  if (type !== 'PIN' && type !== 'PR') return rows;
  const shares = shareCharges(database, rows);
  return rows.map((row, index) => ({ ...row, ...shares[index] }));
}

function lineRow(line: CheckedLine, tax: BillTax, ownAccount: string) {
  return {
    id: line.invoice_item_id,
    line_type: line.line_type,
    product_id: line.product_id || null,
    ...classification(line),
    sku: line.sku,
    name: line.name,
    quantity: thousandths(line.quantity),
    cases: thousandths(line.case_quantity),
    pieces_per_case: line.pieces_per_case,
    conversion_basis: line.conversion_basis,
    quantity_conversion_factor: line.quantity_conversion_factor,
    converted_unit: line.converted_unit,
    conversion_precision: line.conversion_precision,
    price: lineRate(line, tax),
    included_unit_price: line.included_unit_price,
    excluded_unit_price: line.unit_price,
    agreed_unit_price: line.agreed_unit_price,
    calculation_mode: line.calculation_mode,
    entered_amount: paise(roundAmount(line.entered_amount)),
    amount_tax_basis: line.amount_tax_basis,
    discount_tax_basis: line.discount_tax_basis,
    discounts: JSON.stringify(line.discounts),
    discount_percent: line.discount_percentage,
    discount_amount: paise(line.discount_amount),
    gross_amount: paise(line.gross_amount),
    taxable_amount: paise(line.taxable_amount),
    tax_rate: line.gst_rate,
    cgst_rate: line.cgst_rate,
    sgst_rate: line.sgst_rate,
    igst_rate: line.igst_rate,
    cgst_amount: paise(line.cgst_amount),
    sgst_amount: paise(line.sgst_amount),
    igst_amount: paise(line.igst_amount),
    net_amount: paise(line.net_amount),
    batch_id: line.batch_id || null,
    batch_number: line.batch_number,
    manufactured: line.manufactured,
    expiry: line.expiry,
    delivery_reference: line.delivery_reference,
    original_invoice_number: line.original_invoice_number.trim(),
    original_invoice_date: line.original_invoice_date,
    account: line.posting_account ?? ownAccount,
    ...NO_TAX_ACCOUNTS,
    cost_price_basis: line.cost_price_basis,
    cost_allocation_kind: line.cost_allocation_kind,
    cost_allocation_basis: line.cost_allocation_basis,
    cost_allocation_precision: line.cost_allocation_precision,
  };
}

/** A charge without GST comes back from an edit with little more than its amount: what it lacks stays as it was. */
function classification({ line_type, category_id, hsn }: CheckedLine) {
  const isWhole = line_type === 'ITEM' || line_type === 'ADDG';
  return {
    ...((isWhole || category_id) && { category_id: category_id || null }),
    ...((isWhole || hsn) && { hsn }),
  };
}
