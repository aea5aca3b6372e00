import type { SavedInvoice, SavedInvoiceLine } from '@zarvo/native-contract/books/documents/saved-invoice';
import { BLANK_PARTY } from './bill-draft';
import { type BillLine, type BillTax, blankBillLine, type StockBatch } from './bill-line';
import type { BillItem } from './item-line';
import { recomputeLine } from './line-figures';

// Records for tests and measurements; each takes what matters to the case at hand.

export const SAMPLE_BATCH: StockBatch = {
  id: 'batch',
  number: 'B1',
  manufacturing_date: '2025-01-10',
  expiry_date: '2027-01-09',
  closing_stock: 10,
};

export function sampleItem(fields: Partial<BillItem> = {}): BillItem {
  return {
    id: 'item',
    entry_type: 'ITEM',
    name: 'Urea 45 kg',
    sku: 'UR45',
    hsn: '3102',
    category: 'fertilisers',
    gst_rate: 5,
    pieces_per_case: 0,
    quantity_conversion_factor: 0,
    converted_unit: '',
    sale_price: 266.5,
    alternate_sale_price: null,
    purchase_price: 240,
    purchase_price_tax_basis: 'exclusive',
    batches: [],
    ...fields,
  };
}

/** An item line, computed. */
export function sampleLine(fields: Partial<BillLine>, tax: BillTax): BillLine {
  return recomputeLine({ ...blankBillLine('1'), product_id: 'item', name: 'Urea 45 kg', ...fields }, tax);
}

export function sampleSavedLine(fields: Partial<SavedInvoiceLine> = {}): SavedInvoiceLine {
  return {
    id: 'saved',
    product_id: 'item',
    category_id: 'fertilisers',
    category: '',
    line_type: 'ITEM',
    sku: 'UR45',
    hsn: '3102',
    name: 'Urea 45 kg',
    description: '',
    position: 1,
    quantity: 10,
    cases: 0,
    pieces_per_case: 0,
    conversion_basis: 'units',
    quantity_conversion_factor: 0,
    converted_unit: '',
    conversion_precision: 3,
    price: 100,
    included_unit_price: 118,
    excluded_unit_price: 100,
    agreed_unit_price: 0,
    calculation_mode: 'quantity',
    entered_amount: 0,
    amount_tax_basis: 'exclusive',
    discount_tax_basis: 'exclusive',
    discounts: [],
    discount_percent: 0,
    discount_amount: 0,
    gross_amount: 1000,
    taxable_amount: 1000,
    tax_rate: 18,
    cgst_rate: 9,
    cgst_amount: 90,
    sgst_rate: 9,
    sgst_amount: 90,
    igst_rate: 0,
    igst_amount: 0,
    net_amount: 1180,
    batch_id: '',
    batch_number: '',
    manufactured: '',
    expiry: '',
    delivery_reference: '',
    cost_price_basis: 'billed_amount',
    cost_allocation_kind: '',
    cost_allocation_basis: '',
    cost_allocation_precision: 3,
    allocated_charge_amount: 0,
    allocated_unit_cost: 0,
    goods_allocations: [],
    stock_locations: [],
    original_invoice_number: '',
    original_invoice_date: '',
    account: '',
    cgst_account: '',
    sgst_account: '',
    igst_account: '',
    rate_difference_source: '',
    ...fields,
  };
}

export function sampleSavedInvoice(fields: Partial<SavedInvoice> = {}): SavedInvoice {
  return {
    id: 'bill',
    invoice_type: 'SIN',
    invoice_number: 'A45',
    series: 'A',
    series_number: 45,
    document_series: 'series',
    invoice_date: '2025-06-01',
    posting_date: '2025-06-01',
    due_date: '2025-06-01',
    delivery_date: '2025-06-01',
    payment_mode: 'credit',
    settlement_account: '',
    broker_account: '',
    trade_channel: 'retail',
    transport: '',
    vehicle_number: '',
    debit_account: 'party',
    credit_account: 'sales',
    is_igst: false,
    party_has_gstin: true,
    party_details: {
      ...BLANK_PARTY,
      account_id: 'party',
      name: 'Sri Rama Traders',
      gstin: '37ABCDE1234F1Z5',
      licenses: '',
    },
    ship_to_party_id: '',
    ship_to_party_details: null,
    self_details: null,
    gross_amount: 1000,
    discount_amount: 0,
    taxable_amount: 1000,
    cgst_amount: 90,
    sgst_amount: 90,
    igst_amount: 0,
    other_additions: 0,
    other_deductions: 0,
    round_off: 0,
    net_amount: 1180,
    irn_details: null,
    items: [sampleSavedLine()],
    other_charges: [],
    ...fields,
  };
}
