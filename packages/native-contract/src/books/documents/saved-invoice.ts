import type {
  BillParty,
  BillType,
  CalculationMode,
  ConversionBasis,
  CostPriceBasis,
  DiscountStage,
  GoodsAllocation,
  LineType,
  PaymentMode,
  TaxBasis,
} from '../document-fields';
import type { NoteDocumentType } from '../notes/notes';

/**
 * A bill, note, other purchase or other sale as the books hold it. It carries only what was stored with the
 * document: an edit compares two readings as whole texts to find out whether somebody changed it meanwhile.
 */
export interface SavedInvoice {
  id: string;
  invoice_type: BillType | NoteDocumentType;
  /** The party's own number on documents that the party numbers. */
  invoice_number: string;
  series: string;
  series_number: number;
  document_series: string;
  invoice_date: string;
  /** The day a received document came, on which the books take it. */
  posting_date: string;
  due_date: string;
  delivery_date: string;
  payment_mode: PaymentMode;
  settlement_account: string;
  broker_account: string;
  trade_channel: string;
  transport: string;
  vehicle_number: string;
  debit_account: string;
  credit_account: string;
  is_igst: boolean;
  party_has_gstin: boolean;
  party_details: SavedParty;
  /** Empty when the goods went to the party itself. */
  ship_to_party_id: string;
  ship_to_party_details: SavedParty | null;
  self_details: { id: string } | null;
  gross_amount: number;
  discount_amount: number;
  taxable_amount: number;
  cgst_amount: number;
  sgst_amount: number;
  igst_amount: number;
  other_additions: number;
  other_deductions: number;
  round_off: number;
  net_amount: number;
  irn_details: IrnDetails | null;
  /** Items and charges with GST on bills; every line on notes, other purchases and other sales. */
  items: SavedInvoiceLine[];
  /** Charges without GST on bills. */
  other_charges: SavedCharge[];
}

/** An earlier version of a document that was changed or deleted since. */
export interface AlteredInvoice extends SavedInvoice {
  /** The document as it is now; empty when it was deleted. */
  invoice_id: string;
}

/** The party as it was billed; later changes of its account don't touch it. */
export interface SavedParty extends BillParty {
  licenses: string | Record<string, string>;
}

export interface SavedInvoiceLine {
  id: string;
  product_id: string;
  category_id: string;
  category: string;
  line_type: LineType;
  sku: string;
  hsn: string;
  name: string;
  description: string;
  position: number;
  quantity: number;
  /** Called `case_quantity` on the way to the engine. */
  cases: number;
  pieces_per_case: number;
  conversion_basis: ConversionBasis;
  quantity_conversion_factor: number;
  converted_unit: string;
  conversion_precision: number;
  /** The rate that the document shows: before GST when the party has a GSTIN. */
  price: number;
  included_unit_price: number;
  excluded_unit_price: number;
  agreed_unit_price: number;
  calculation_mode: CalculationMode;
  entered_amount: number;
  amount_tax_basis: TaxBasis;
  discount_tax_basis: TaxBasis;
  discounts: DiscountStage[];
  discount_percent: number;
  discount_amount: number;
  gross_amount: number;
  taxable_amount: number;
  tax_rate: number;
  cgst_rate: number;
  cgst_amount: number;
  sgst_rate: number;
  sgst_amount: number;
  igst_rate: number;
  igst_amount: number;
  net_amount: number;
  batch_id: string;
  batch_number: string;
  manufactured: string;
  expiry: string;
  delivery_reference: string;
  cost_price_basis: CostPriceBasis;
  cost_allocation_kind: string;
  cost_allocation_basis: string;
  cost_allocation_precision: number;
  /** The line's share of charges, and what one unit cost with it. */
  allocated_charge_amount: number;
  allocated_unit_cost: number;
  goods_allocations: GoodsAllocation[];
  stock_locations: StockLocation[];
  original_invoice_number: string;
  original_invoice_date: string;
  account: string;
  cgst_account: string;
  sgst_account: string;
  igst_account: string;
  /** The bill line whose price difference this line credits. */
  rate_difference_source: string;
}

/** How many units of a line lie in one godown, whose name may change while the document stays. */
export interface StockLocation {
  location: string;
  quantity: number;
}

export interface SavedCharge {
  id: string;
  item_id: string;
  position: number;
  line_type: Exclude<LineType, 'ITEM'>;
  sku: string;
  name: string;
  amount: number;
  cost_allocation_kind: string;
  cost_allocation_basis: string;
  cost_allocation_precision: number;
}

/** What the invoice registration portal answered; times are Indian time, YYYY-MM-DD HH:MM:SS. */
export interface IrnDetails {
  irn?: string;
  /** CNL once the e-invoice is cancelled. */
  einvoice_status?: string;
  acknowledgement_number?: string;
  acknowledged_at?: string;
  /** What the code on the printed bill holds, signed by the portal. */
  signed_qr_code?: string;
  eway_bill_number?: string;
  eway_bill_details?: Record<string, unknown>;
  einvoice_cancel_by?: string;
  eway_bill_cancel_by?: string;
  einvoice_cancelled_at?: string;
  einvoice_cancel_reason?: string;
  einvoice_cancel_remark?: string;
  eway_bill_cancelled_at?: string;
  eway_bill_cancel_reason?: string;
  eway_bill_cancel_remark?: string;
  cancelled_eway_bills?: { eway_bill_number: string; cancelled_at: string; reason: string; remark: string }[];
  asked?: AskedOfPortal | undefined;
}

/** What the portal was asked to do and hasn't answered: nobody knows whether it has done it. */
export interface AskedOfPortal {
  call: 'makeEinvoice' | 'addEwayBill' | 'makeEwayBill' | 'cancelEinvoice' | 'cancelEwayBill';
  /** When it was sent first, and last: moments as JSON has them. */
  first_asked_at: string;
  asked_at: string;
}
