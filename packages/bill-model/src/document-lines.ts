import type { LineType } from '@zarvo/native-contract/books/document-fields';
import type {
  SavedCharge,
  SavedInvoice,
  SavedInvoiceLine,
} from '@zarvo/native-contract/books/documents/saved-invoice';
import { addAmounts, subtractAmounts } from './amounts';
import { CHARGE_TYPE_LABELS, docKind, isCharged } from './document-types';

/** A line of a saved document in the order of the view. */
export type DocLine = { id: string; position: number } & (
  | { kind: 'item'; line: SavedInvoiceLine }
  | { kind: 'charge'; line: SavedCharge }
);

/** The shop's own number, also of a document that goes by the party's. */
export function bookNumber({ series, series_number }: SavedInvoice): string {
  return `${series}${series_number}`;
}

export interface DocTotal {
  label: string;
  /** Signed. */
  amount: number;
  /** Only restates others, so it is shown muted. */
  info?: boolean;
}

/** Charges without a place of their own follow the items. */
const FIRST_CHARGE = 10_000;

/** Stored flags of bills can be wrong while they are entered for a party whose state was unknown. */
export function invoiceIsIgst(saved: SavedInvoice, companyState: string): boolean {
  if (docKind(saved.invoice_type) !== 'bill') return saved.is_igst;
  if (saved.igst_amount !== 0) return true;
  const partyState = saved.party_details.state_code;
  return companyState && partyState ? companyState !== partyState : saved.is_igst;
}

export function invoiceLines(saved: SavedInvoice): DocLine[] {
  const items = saved.items.map((line, index): DocLine => {
    return { kind: 'item', id: line.id || `item-${index}`, position: line.position || index + 1, line };
  });
  const charges = saved.other_charges.map((line, index): DocLine => {
    const position = line.position || FIRST_CHARGE + index;
    return { kind: 'charge', id: line.id || `charge-${index}`, position, line };
  });
  return [...items, ...charges].sort((a, b) => a.position - b.position);
}

export interface LineTax {
  /** The taxes that the line carries. */
  fields: ('cgst' | 'sgst' | 'igst')[];
  /** Integrated tax beside the central and state halves. */
  mixed: boolean;
  rate: number | null;
  amount: number;
}

export function lineTax(line: SavedInvoiceLine): LineTax {
  const fields = (['cgst', 'sgst', 'igst'] as const).filter(
    tax => line[`${tax}_rate`] !== 0 || line[`${tax}_amount`] !== 0,
  );
  const mixed = fields.includes('igst') && fields.length > 1;
  const rate = line.tax_rate || line.cgst_rate + line.sgst_rate + line.igst_rate;
  const amount = addAmounts(addAmounts(line.cgst_amount, line.sgst_amount), line.igst_amount);
  return { fields, mixed, rate: mixed || !rate ? null : rate, amount };
}

export function lineAmount({ kind, line }: DocLine): number {
  return signed(line.line_type, kind === 'charge' ? line.amount : line.net_amount);
}

function signed(type: LineType, amount: number): number {
  return type === 'LESS' ? -Math.abs(amount) : amount;
}

/** The totals as the saved bill and its print tell them, each with its label. */
export function labelledTotals(saved: SavedInvoice, isIgst: boolean, ratesBeforeGst = true): DocTotal[] {
  const { gross_amount: gross, taxable_amount: taxable, discount_amount: discount } = saved;
  const { cgst_amount: cgst, sgst_amount: sgst, igst_amount: igst, other_charges: charges } = saved;
  const included = ratesBeforeGst ? '' : ' incl.';
  const billed = isCharged(saved.invoice_type, saved.party_has_gstin)
    ? taxable
    : [cgst, sgst, igst].reduce(addAmounts, taxable);
  const hasCharge = (...types: LineType[]) => charges.some(({ line_type }) => types.includes(line_type));

  const hasGross = discount !== 0 || differ(gross, billed || gross);
  // The gross of a supplier without a GSTIN is his whole price, and has them already.
  const restated = hasGross && billed !== taxable && { info: true };
  const totals: (DocTotal | false)[] = [
    ...(hasGross
      ? [
          { label: 'Gross', amount: gross },
          discount !== 0 && { label: 'Discount', amount: subtractAmounts(billed, gross) },
          { label: 'Taxable', amount: taxable, info: true },
        ]
      : [{ label: 'Taxable', amount: taxable || gross }]),
    (isIgst || igst !== 0) && { label: `IGST${included}`, amount: igst, ...restated },
    ...(!isIgst || cgst !== 0 || sgst !== 0
      ? [
          { label: `CGST${included}`, amount: cgst, ...restated },
          { label: `SGST${included}`, amount: sgst, ...restated },
        ]
      : []),
    ...charges.map(({ name, line_type, amount }) => ({
      label: name || CHARGE_TYPE_LABELS[line_type],
      amount: signed(line_type, amount),
    })),
    saved.other_additions !== 0 &&
      !hasCharge('ADD', 'ADDG') && { label: 'Other additions', amount: saved.other_additions },
    saved.other_deductions !== 0 &&
      !hasCharge('LESS') && { label: 'Other deductions', amount: -Math.abs(saved.other_deductions) },
    saved.round_off !== 0 && { label: 'Round off', amount: saved.round_off },
  ];
  return totals.filter(total => total !== false);
}

export function invoiceCounts(saved: SavedInvoice): { lines: number; units: number } {
  const items = saved.items.filter(({ line_type }) => line_type === 'ITEM');
  const units = items.map(line => (line.calculation_mode === 'amount' ? 0 : line.quantity));
  return { lines: items.length, units: units.reduce((sum, quantity) => sum + quantity, 0) };
}

/** By more than rounding. */
export function differ(a: number, b: number): boolean {
  return Math.abs(a - b) > 0.005;
}
