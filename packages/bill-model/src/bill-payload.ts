import type {
  BillHeaderBody,
  BillItemBody,
  EditedItemBody,
  InwardItemBody,
  OutwardItemBody,
} from '@zarvo/native-contract/books/bills/bills';
import type { BillParty, BillType } from '@zarvo/native-contract/books/document-fields';
import { cleanGstin } from '@zarvo/values/gstin';
import { isCashSale } from './bill-checks';
import { type BillDraft, BLANK_PARTY } from './bill-draft';
import { type BillLine, blankBillLine, isBlankLine, lineUnits } from './bill-line';

export const CASH_PARTY_NAME = 'Cash';

/** What was typed and chosen; the engine works the figures out again with the same code. */
export function itemPayload(line: BillLine): BillItemBody {
  return {
    id: line.product_id,
    line_type: line.line_type,
    name: line.name,
    sku: line.sku,
    hsn: line.hsn,
    tax_rate: line.gst_rate,
    batch_id: line.batch_id,
    category_id: line.category_id,
    quantity: lineUnits(line) || line.quantity,
    case_quantity: line.case_quantity,
    pieces_per_case: line.pieces_per_case,
    conversion_basis: line.conversion_basis,
    quantity_conversion_factor: line.quantity_conversion_factor,
    converted_unit: line.converted_unit,
    conversion_precision: line.conversion_precision,
    included_unit_price: line.included_unit_price,
    excluded_unit_price: line.unit_price,
    agreed_unit_price: line.agreed_unit_price,
    discounts: line.discounts,
    goods_allocations: line.goods_allocations,
    calculation_mode: line.calculation_mode,
    entered_amount: line.entered_amount,
    amount_tax_basis: line.amount_tax_basis,
    discount_tax_basis: line.discount_tax_basis,
    cost_allocation_kind: line.cost_allocation_kind,
    cost_allocation_basis: line.cost_allocation_basis,
    cost_allocation_precision: line.cost_allocation_precision,
    original_invoice_number: line.original_invoice_number.trim(),
    original_invoice_date: line.original_invoice_date.slice(0, 10),
    ...(line.takes_gst_left && { takes_gst_left: true }),
    ...(line.stock_location !== undefined && { stock_location: line.stock_location }),
    ...(line.godown_chosen && { godown_chosen: true }),
  };
}

/** Outward, inward or edited. */
type AnyItemBody = OutwardItemBody &
  Partial<Pick<EditedItemBody, 'invoice_item_id' | 'delivery_reference' | 'cost_price_basis'>>;

/** The line that a payload came from, for the engine to compute. */
export function lineFromPayload(item: AnyItemBody, id: string): BillLine {
  const { id: product_id, tax_rate, excluded_unit_price, stock_location, ...fields } = item;
  const blank = blankBillLine(id);
  return {
    ...blank,
    ...fields,
    id,
    product_id,
    gst_rate: tax_rate,
    unit_price: excluded_unit_price,
    invoice_item_id: item.invoice_item_id ?? '',
    batch_number: item.batch_number ?? '',
    manufactured: item.manufactured ?? '',
    expiry: item.expiry ?? '',
    delivery_reference: item.delivery_reference ?? '',
    cost_price_basis: item.cost_price_basis ?? blank.cost_price_basis,
    ...(stock_location !== undefined && { stock_location }),
  };
}

export function outwardItemsPayload(lines: readonly BillLine[]): OutwardItemBody[] {
  return filledLines(lines).map(line => ({
    ...itemPayload(line),
    ...(!line.batch_id && line.batch_number && typedBatch(line)),
  }));
}

export function inwardItemsPayload(lines: readonly BillLine[]): InwardItemBody[] {
  return filledLines(lines).map(inwardItemPayload);
}

export function editItemsPayload(lines: readonly BillLine[]): EditedItemBody[] {
  return filledLines(lines).map(line => ({
    ...inwardItemPayload(line),
    invoice_item_id: line.invoice_item_id,
  }));
}

function filledLines(lines: readonly BillLine[]): BillLine[] {
  return lines.filter(line => !isBlankLine(line));
}

function inwardItemPayload(line: BillLine): InwardItemBody {
  return {
    ...itemPayload(line),
    ...typedBatch(line),
    delivery_reference: line.delivery_reference,
    cost_price_basis: line.cost_price_basis,
  };
}

function typedBatch({ batch_number, manufactured, expiry }: BillLine) {
  return { batch_number, manufactured, expiry };
}

export function billHeaderPayload(invoice: BillDraft, shipTo: boolean, docType: BillType): BillHeaderBody {
  const { party, ship_to_party: recipient } = invoice;
  const name = party.name.trim() || (isCashSale(invoice, docType) ? CASH_PARTY_NAME : '');
  return {
    self_details_id: invoice.self_details_id,
    invoice_date: invoice.invoice_date,
    due_date: invoice.due_date,
    payment_mode: invoice.payment_mode,
    settlement_account: invoice.settlement_account,
    broker_account: invoice.broker_account,
    trade_channel: invoice.trade_channel,
    transport: invoice.transport,
    vehicle_number: invoice.vehicle_number,
    party: { ...party, gstin: cleanGstin(party.gstin), name },
    ship_to_party: (shipTo && recipient) || noRecipient(),
  };
}

function noRecipient(): BillParty {
  return { ...BLANK_PARTY, state_code: '' };
}
