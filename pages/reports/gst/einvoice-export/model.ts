/*
 * Turns the rows of the books into lines and sums up those that Find shows. The lines are made
 * first, with an id and a mark for missing buyer data, and the view is then built from them for
 * each search text. Bills, value and totals follow Find, while the incomplete bills are counted
 * over all lines given.
 */
import type { EinvoiceExportRow } from '@zarvo/native-contract/books/e-invoice/einvoice-export';
import { roundToPaise } from '@zarvo/values/rounding';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import { summedView } from '~/kit/report/column-sums';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { ReportModelResult } from '~/kit/report/report-view';

export interface EinvoiceLine extends EinvoiceExportRow {
  id: string;
  /** The buyer of the line's bill lacks what the portal asks for. */
  incomplete: boolean;
}

export interface EinvoiceLines extends ReportModelResult<EinvoiceLine> {
  bills: number;
  /** The sum of the bills that the lines are of. */
  invoiceValue: number;
  /** How many bills of the whole period lack something, whatever Find shows. */
  incompleteBills: number;
}

const matcher = rowMatcher(({ invoice_number, buyer, gstin, product, hsn }: EinvoiceLine) => [
  invoice_number,
  buyer,
  gstin,
  product,
  hsn,
]);

export function einvoiceLines(rows: readonly EinvoiceExportRow[]): EinvoiceLine[] {
  // A bill can have several lines, so the id joins both, such as "a:2". Blanks are trimmed first,
  // so a pincode of spaces counts as missing.
  return rows.map(row => ({
    ...row,
    id: `${row.invoice_id}:${row.line_number}`,
    incomplete: !row.pincode.trim() || !row.state_name.trim(),
  }));
}

export function buildEinvoiceExcludedRows(
  lines: readonly EinvoiceLine[],
  q: string,
  table: ColumnTable<EinvoiceLine>,
): EinvoiceLines {
  const found = lines.filter(matcher(q));
  // Each line repeats the total of its bill. The map keeps it once for each bill, so two lines of
  // a bill of 215 add 215 and not 430.
  const bills = new Map(found.map(({ invoice_id, invoice_net }) => [invoice_id, invoice_net]));
  return {
    ...summedView(found, table),
    bills: bills.size,
    invoiceValue: roundToPaise([...bills.values()].reduce((total, net) => total + net, 0)),
    incompleteBills: countBills(lines.filter(({ incomplete }) => incomplete)),
  };
}

export function countBills(lines: readonly Pick<EinvoiceLine, 'invoice_id'>[]): number {
  return new Set(lines.map(({ invoice_id }) => invoice_id)).size;
}
