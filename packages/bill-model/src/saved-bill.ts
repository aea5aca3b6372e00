import type {
  SavedCharge,
  SavedInvoice,
  SavedInvoiceLine,
} from '@zarvo/native-contract/books/documents/saved-invoice';
import { addAmounts, multiplyAmounts } from './amounts';
import { type BillDraft, blankInvoiceForm } from './bill-draft';
import { type BillLine, blankBillLine, isBillType } from './bill-line';
import { discountBeforeGst } from './discounts';
import type { BillItem } from './item-line';
import { amountWithGst } from './line-figures';
import { godownFromSaved } from './line-godowns';
import { withDatesOnce } from './shared-batches';

/** What a saved line still takes from the stock master. */
export type SavedLineMaster = Pick<BillItem, 'category' | 'batches'>;
type Masters = ReadonlyMap<string, SavedLineMaster>;

/** The bill type stays open: entry takes it from the bill book. */
export function billFromSaved(saved: SavedInvoice): BillDraft {
  const billDate = saved.invoice_date.slice(0, 10);
  const recipient = saved.ship_to_party_id ? saved.ship_to_party_details : null;
  return {
    ...blankInvoiceForm(billDate),
    invoice_type: isBillType(saved.invoice_type) ? saved.invoice_type : '',
    posting_date: saved.posting_date.slice(0, 10) || billDate,
    due_date: saved.due_date.slice(0, 10),
    delivery_date: saved.delivery_date.slice(0, 10),
    invoice_number: saved.invoice_number,
    document_series: saved.document_series,
    party: saved.party_details,
    ...(recipient && { ship_to_party: recipient }),
    self_details_id: saved.self_details?.id ?? '',
    payment_mode: saved.payment_mode,
    settlement_account: saved.settlement_account,
    broker_account: saved.broker_account,
    trade_channel: saved.trade_channel,
    transport: saved.transport,
    vehicle_number: saved.vehicle_number,
  };
}

/** The lines keep their saved figures until one changes. */
export function linesFromSaved(saved: SavedInvoice, masters: Masters = new Map()): BillLine[] {
  const items = saved.items.map(item => savedItemLine(item, masters.get(item.product_id)));
  const charges = saved.other_charges.map(charge => savedChargeLine(charge, masters.get(charge.item_id)));
  const lines = [...items, ...charges]
    .map((line, index) => ({ ...line, id: String(index + 1) }))
    .sort((a, b) => a.position - b.position);
  return saved.invoice_type === 'PIN' ? withDatesOnce(lines) : lines;
}

function savedItemLine(item: SavedInvoiceLine, master: SavedLineMaster | undefined): BillLine {
  return {
    ...blankBillLine(),
    invoice_item_id: item.id,
    position: item.position,
    product_id: item.product_id,
    line_type: item.line_type,
    sku: item.sku,
    hsn: item.hsn,
    name: item.name,
    category_id: item.category_id || item.category || (master?.category ?? ''),
    quantity: item.quantity,
    case_quantity: item.cases,
    pieces_per_case: item.pieces_per_case,
    conversion_basis: item.conversion_basis,
    quantity_conversion_factor: item.quantity_conversion_factor,
    converted_unit: item.converted_unit,
    conversion_precision: item.conversion_precision,
    calculation_mode: item.calculation_mode,
    entered_amount: item.entered_amount,
    amount_tax_basis: item.amount_tax_basis,
    unit_price: item.excluded_unit_price,
    included_unit_price: item.included_unit_price,
    gst_rate: item.tax_rate,
    agreed_unit_price: item.agreed_unit_price,
    discounts: item.discounts.map(stage => ({ ...stage })),
    discount_tax_basis: item.discount_tax_basis,
    cgst_rate: item.cgst_rate,
    sgst_rate: item.sgst_rate,
    igst_rate: item.igst_rate,
    cgst_amount: item.cgst_amount,
    sgst_amount: item.sgst_amount,
    igst_amount: item.igst_amount,
    // The saved gross is what was charged; an entry works the GST out of any price with GST.
    gross_amount: addAmounts(item.taxable_amount, discountBeforeGst(item)),
    discount_percentage: item.discount_percent,
    discount_amount: item.discount_amount,
    taxable_amount: item.taxable_amount,
    net_amount: item.net_amount,
    goods_allocations: item.goods_allocations,
    cost_allocation_kind: item.cost_allocation_kind,
    cost_allocation_basis: item.cost_allocation_basis,
    cost_allocation_precision: item.cost_allocation_precision,
    delivery_reference: item.delivery_reference,
    cost_price_basis: item.cost_price_basis,
    batches: master?.batches ?? [],
    batch_id: item.batch_id,
    batch_number: item.batch_number,
    manufactured: item.manufactured,
    expiry: item.expiry,
    ...godownFromSaved(item),
    original_invoice_number: item.original_invoice_number,
    original_invoice_date: item.original_invoice_date,
    ...(tookGstLeft(item) && { takes_gst_left: true }),
  };
}

/** The GST of a saved line is the one that both prices tell together, and not quite what the rate makes of it. */
function tookGstLeft(item: SavedInvoiceLine): boolean {
  const { original_invoice_number, calculation_mode, discounts, taxable_amount, net_amount } = item;
  if (!original_invoice_number || calculation_mode !== 'quantity' || discounts.length) return false;
  return (
    net_amount !== amountWithGst(taxable_amount, item.tax_rate, item.igst_rate > 0) &&
    net_amount === multiplyAmounts(item.included_unit_price, item.quantity) &&
    taxable_amount === multiplyAmounts(item.excluded_unit_price, item.quantity)
  );
}

/** Charges without GST are one amount. */
function savedChargeLine(charge: SavedCharge, master: SavedLineMaster | undefined): BillLine {
  return {
    ...blankBillLine(),
    invoice_item_id: charge.id,
    position: charge.position,
    product_id: charge.item_id,
    line_type: charge.line_type,
    sku: charge.sku,
    name: charge.name,
    category_id: master?.category ?? '',
    quantity: 1,
    unit_price: charge.amount,
    included_unit_price: charge.amount,
    gross_amount: charge.amount,
    net_amount: charge.amount,
    cost_allocation_kind: charge.cost_allocation_kind,
    cost_allocation_basis: charge.cost_allocation_basis,
    cost_allocation_precision: charge.cost_allocation_precision,
  };
}
