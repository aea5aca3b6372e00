import type { SavedInvoice, SavedInvoiceLine } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { NoteDocument, NoteLine } from '@zarvo/native-contract/books/notes/notes';
import type { RateDifferenceRow } from '@zarvo/native-contract/books/reports/goods/rate-difference';
import { addAmounts } from './amounts';
import { blankNoteLine, lineFromInclusiveTotal } from './note';

/** A billed line whose price turned out too high. */
export interface LineToCredit extends RateDifferenceRow {
  /** For one unit, with GST. */
  difference_rate: number;
  difference: number;
  /** What the customer gets for it: a return takes it back. */
  net_difference: number;
}

const MOST_LINES = 15;
/** Six decimals of a price, and the tail of binary fractions. */
const SAME_PRICE = 1e-5;

/** Why these lines make no credit note together; empty when they do. */
export function uncreditable(rows: readonly LineToCredit[]): string {
  if (!rows.length || rows.length > MOST_LINES) return 'Select between 1 and 15 rate-difference lines.';
  if (rows.some(({ kind, agreed_rate }) => (kind !== 'SIN' && kind !== 'SR') || !agreed_rate)) {
    return 'Credit-note drafts require sales or sales-return lines with agreed prices.';
  }
  if (rows.reduce((sum, row) => addAmounts(sum, row.net_difference), 0) <= 0) {
    return 'The selected sales and return adjustments must have a positive net credit-note amount.';
  }
  const [account, ...others] = new Set(rows.map(row => row.account_id));
  if (!account || others.length) return 'Select lines belonging to one customer account.';
  return rows.some(row => row.credited_note_id)
    ? 'A selected line already has a rate-difference credit note. Refresh the report.'
    : '';
}

export type PreparedNote = { note: NoteDocument } | { problem: string };

/** The credit note for these lines, out of their bills as they are now; nothing of it is saved yet. */
export function rateDifferenceNote(
  rows: readonly LineToCredit[],
  bills: readonly SavedInvoice[],
  date: string,
): PreparedNote {
  const found = new Map(bills.map(bill => [bill.id, bill]));
  const first = found.get(rows[0]?.invoice_id ?? '');
  const isParty = ({ invoice_type, party_details }: SavedInvoice) =>
    party_details.account_id === rows[0]?.account_id && (invoice_type === 'SIN' || invoice_type === 'SR');
  if (!first || !bills.every(isParty)) {
    return { problem: 'A selected invoice party or type changed. Refresh the report.' };
  }
  if (bills.some(bill => bill.is_igst !== first.is_igst)) {
    return { problem: 'Select invoices using the same GST tax mode.' };
  }
  const items: NoteLine[] = [];
  for (const row of rows) {
    const bill = found.get(row.invoice_id);
    const line = bill?.items.find(({ id }) => id === row.line_id);
    if (!bill || !line) {
      return { problem: 'A selected invoice line changed. Refresh the report and select it again.' };
    }
    if (!isAsReported(line, row)) {
      return {
        problem: 'A selected price or quantity changed. Refresh the report before preparing the note.',
      };
    }
    items.push(noteLine(row, line, bill, first.is_igst));
  }
  const note: NoteDocument = {
    invoice_type: 'CNI',
    invoice_number: '',
    document_series: '',
    invoice_date: date,
    due_date: date,
    delivery_date: date,
    payment_mode: 'credit',
    settlement_account: '',
    credit_account: first.party_details.account_id,
    debit_account: '',
    party: { ...first.party_details },
    self_details_id: first.self_details?.id ?? '',
    is_igst: first.is_igst,
    items,
  };
  return { note };
}

function isAsReported(line: SavedInvoiceLine, row: LineToCredit): boolean {
  return (
    line.quantity === row.quantity &&
    line.agreed_unit_price === row.agreed_rate &&
    Math.abs(line.allocated_unit_cost - row.billed_rate) <= SAME_PRICE
  );
}

function noteLine(row: LineToCredit, line: SavedInvoiceLine, bill: SavedInvoice, isIgst: boolean): NoteLine {
  const { product_id, sku, hsn, account, cgst_account, sgst_account, igst_account } = line;
  const blank: NoteLine = {
    ...blankNoteLine(),
    product_id,
    sku,
    hsn,
    account,
    cgst_account,
    sgst_account,
    igst_account,
    rate_difference_source: line.id,
    name: `Rate difference: ${line.name}`,
    description: `Agreed price ${row.agreed_rate}; billed rate ${row.billed_rate}; quantity ${row.quantity}`,
    price: row.difference_rate,
    tax_rate: line.tax_rate || line.cgst_rate + line.sgst_rate + line.igst_rate,
    original_invoice_number: bill.invoice_number,
    original_invoice_date: bill.invoice_date.slice(0, 10),
  };
  const split = lineFromInclusiveTotal(blank, row.net_difference, isIgst);
  return { ...split, entered_amount: split.taxable_amount };
}
