/*
 * Builds stock items, read lines, charges and whole reads for tests. Each function returns a fresh
 * object with defaults that agree with each other, and the given fields are spread last so that
 * they win. The spread is shallow: a given list or object replaces the default one whole. A whole
 * read uses the line builder for its default line.
 */
import type {
  BillReadAnswer,
  BillReadResult,
  ReadCharge,
  ReadLine,
} from '@zarvo/native-contract/books/bill-reads/bill-reads';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { sampleItem } from '../sample-bill';

// Read bills for tests; each takes what matters to the case at hand.

export function sampleStockItem(fields: Partial<StockItem> = {}): StockItem {
  // The four fields taken out here are all set again below, so their values from the sample item
  // don't reach the result.
  const {
    batches: _,
    converted_unit: __,
    entry_type: ___,
    purchase_price_tax_basis: ____,
    ...item
  } = sampleItem();
  // By default an ordinary item; a test makes a charge of it by giving entry_type 'ADD' or 'LESS'.
  return {
    ...item,
    entry_type: 'ITEM',
    group: 'urea',
    company_name: '',
    technical_name: '',
    product_name: 'Urea',
    packing_label: '45KG',
    packaging_size: 45,
    packaging_unit: 'kg',
    converted_unit: 'kg',
    quantity_conversion_factor: 45,
    purchase_price_tax_basis: 'exclusive',
    tax_group: '',
    register_page: '',
    price: 0,
    mrp: 0,
    posting_account: '',
    opening_stock: 0,
    quantity_on_hand: 0,
    batches: [],
    ...fields,
  };
}

/**
 * Ten units at 100 make the gross and taxable 1000, with 5% GST on top. The figures aren't worked
 * out from each other, so a test that changes units must also set the amounts it relies on.
 */
export function sampleReadLine(fields: Partial<ReadLine> = {}): ReadLine {
  return {
    description: 'UREA 45KG',
    product_code: '',
    hsn: '3102',
    note: '',
    rate: 100,
    gross: 1000,
    rate_includes_tax: false,
    discounts: [],
    gst_rate: 5,
    taxable: 1000,
    printed_quantity: 10,
    printed_free: 0,
    printed_unit: 'BAG',
    printed_pack: '45KG',
    printed_rate: 100,
    batch: '',
    other_batch: '',
    mfg_date: '',
    expiry_date: '',
    item_id: 'item',
    alternatives: [],
    confidence: 'high',
    units: 10,
    cases: 0,
    ...fields,
  };
}

/**
 * Both ids are empty, so the charge points to nothing in the books until a test gives a charge_id
 * or an item_id.
 */
export function sampleReadCharge(fields: Partial<ReadCharge> = {}): ReadCharge {
  return {
    label: 'FREIGHT',
    kind: 'ADD',
    amount: 50,
    gst_rate: 0,
    note: '',
    charge_id: '',
    item_id: '',
    ...fields,
  };
}

/**
 * The fields go into the result, while the id stays 'read'. The totals stay zero whatever the
 * lines hold, so a test that needs a printed total has to give it.
 */
export function sampleRead(fields: Partial<BillReadResult> = {}): BillReadAnswer {
  return {
    id: 'read',
    result: {
      supplier_gstin: '29ABCDE1234F1ZW',
      supplier_name: 'Kaveri Agro',
      supplier_place: '',
      supplier_phone: '',
      supplier_address: '',
      supplier_pincode: '',
      invoice_number: 'KA/12',
      invoice_date: '2026-04-10',
      buyer_gstin: '',
      lines: [sampleReadLine()],
      charges: [],
      totals: { taxable: 0, cgst: 0, sgst: 0, igst: 0, net: 0 },
      round_off: 0,
      checks: [],
      submissions: 1,
      retake: [],
      notes: '',
      ...fields,
    },
  };
}
