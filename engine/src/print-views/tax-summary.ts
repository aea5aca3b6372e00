/*
 * Builds the GST table of a printed bill and can take the tax out of a bill beforehand. Lines are
 * grouped and added up in whole paise, and turned back into rupees only when the cells are
 * written. A caller that wants no tax shown must pass the bill through withoutTax first, since the
 * table takes the amounts as it finds them.
 */
import { addAmounts } from '@zarvo/bill-model/amounts';
import { count, money } from '@zarvo/bill-model/document-text';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { compareCodeOrder } from '@zarvo/values/text-order';
import { type GridColumn, type TextTable, textTable } from './text-grid';

interface TaxedPart {
  hsn: string;
  rate: number;
  taxable_amount: number;
  cgst_amount: number;
  sgst_amount: number;
  igst_amount: number;
}

const AMOUNTS = ['taxable_amount', 'cgst_amount', 'sgst_amount', 'igst_amount'] as const;

/** The taxed lines together by HSN and rate of GST; in paise, since they are added up. */
function taxSummary({ items }: SavedInvoice): TaxedPart[] {
  const parts = new Map<string, TaxedPart>();
  for (const line of items) {
    if (line.line_type === 'ADD' || line.line_type === 'LESS') continue;
    // The rate is part of the key: one HSN at 5 and at 12 gives two rows, while two of its lines
    // at 12 share one.
    const key = `${line.hsn} ${line.tax_rate}`;
    const blank = { taxable_amount: 0, cgst_amount: 0, sgst_amount: 0, igst_amount: 0 };
    const part = parts.get(key) ?? { hsn: line.hsn, rate: line.tax_rate, ...blank };
    // Rounding repairs the product: 1.15 * 100 is 114.99999999999999 and becomes 115.
    for (const amount of AMOUNTS) part[amount] += Math.round(line[amount] * 100);
    parts.set(key, part);
  }
  return [...parts.values()].sort((a, b) => a.rate - b.rate || compareCodeOrder(a.hsn, b.hsn));
}

/**
 * A bill with CGST on it keeps the CGST and SGST columns even if toOtherState is true; with no tax
 * at all, that flag alone picks the IGST column.
 */
export function summaryTable(saved: SavedInvoice, toOtherState: boolean, width: number): TextTable {
  // Whatever was taxed decides, and the state only where nothing was.
  const isIgst = saved.igst_amount !== 0 || (toOtherState && saved.cgst_amount === 0);
  const taxes = isIgst ? ['IGST'] : ['CGST', 'SGST'];
  const columns: GridColumn[] = [
    { title: 'HSN', fill: true },
    { title: 'GST %', numeric: true },
    { title: 'Taxable value', numeric: true },
    ...taxes.map(title => ({ title, numeric: true })),
  ];
  const rows = taxSummary(saved).map(part => {
    const taxed = isIgst ? [part.igst_amount] : [part.cgst_amount, part.sgst_amount];
    return [
      part.hsn || '-',
      count(part.rate) || '0',
      ...[part.taxable_amount, ...taxed].map(paise => money(paise / 100) || '0.00'),
    ];
  });
  return textTable(columns, rows, width);
}

const NO_TAX = { cgst_amount: 0, sgst_amount: 0, igst_amount: 0 };

/** What a supplier without a GSTIN gets back had no tax in it, whatever was worked out of its price. */
export function withoutTax(saved: SavedInvoice): SavedInvoice {
  // The tax moves into the value and the stored bill stays untouched: 100 with 9 CGST and 9 SGST
  // becomes a taxable amount of 118 with no tax.
  const { taxable_amount, cgst_amount, sgst_amount, igst_amount } = saved;
  return {
    ...saved,
    ...NO_TAX,
    taxable_amount: [cgst_amount, sgst_amount, igst_amount].reduce(addAmounts, taxable_amount),
    items: saved.items.map(line => {
      // The rates must go as well, since the summary groups by them and the bill's title depends
      // on them: lines of one HSN at 5 and 12 now share a row at 0.
      const rates = { tax_rate: 0, cgst_rate: 0, sgst_rate: 0, igst_rate: 0 };
      return { ...line, ...NO_TAX, ...rates, taxable_amount: line.net_amount };
    }),
  };
}
