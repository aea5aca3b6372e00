import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import type {
  BillType,
  CalculationMode,
  ConversionBasis,
  CostPriceBasis,
  DiscountStage,
  GoodsAllocation,
  LineType,
  TaxBasis,
} from '@zarvo/native-contract/books/document-fields';
import type { StockLocation } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { PrintedLine } from '@zarvo/native-contract/control/bill-reads';

export type PrintedFigures = Pick<
  PrintedLine,
  'printed_quantity' | 'printed_free' | 'printed_unit' | 'printed_rate'
>;

/** One line of a bill under entry. Changes make a new line; nothing here is ever written in place. */
export interface BillLine {
  /** A whole number as text, unique within the bill. */
  id: string;
  /** The saved line on an edited bill, else empty. */
  invoice_item_id: string;
  position: number;

  /** Empty on the blank line and on charges typed by name. */
  product_id: string;
  line_type: LineType;
  sku: string;
  hsn: string;
  name: string;
  /** Of a line read from a photo, until its item is chosen: they tell the packs of one product apart. */
  printed?: PrintedFigures;
  category_id: string;

  quantity: number;
  case_quantity: number;
  pieces_per_case: number;
  conversion_basis: ConversionBasis;
  quantity_conversion_factor: number;
  converted_unit: string;
  conversion_precision: number;

  /** By quantity and rate, by a typed total that fixes the line, or by an amount without units. */
  calculation_mode: CalculationMode;
  entered_amount: number;
  amount_tax_basis: TaxBasis;
  /** Before GST. */
  unit_price: number;
  included_unit_price: number;
  gst_rate: number;
  /** Including GST, for rate-difference statements. */
  agreed_unit_price: number;
  discounts: DiscountStage[];
  discount_tax_basis: TaxBasis;

  cgst_rate: number;
  sgst_rate: number;
  igst_rate: number;
  cgst_amount: number;
  sgst_amount: number;
  igst_amount: number;
  gross_amount: number;
  discount_percentage: number;
  discount_amount: number;
  /** Why the discounts can't be taken; the line then stands without them. */
  discount_error: string;
  taxable_amount: number;
  net_amount: number;

  goods_allocations: GoodsAllocation[];
  cost_allocation_kind: string;
  cost_allocation_basis: string;
  cost_allocation_precision: number;
  /** The supplier's delivery challan. */
  delivery_reference: string;
  cost_price_basis: CostPriceBasis;

  /** The batches the item can be taken from; none on purchases. */
  batches: StockBatch[];
  batch_id: string;
  batch_number: string;
  manufactured: string;
  expiry: string;

  /** Absent: not chosen; empty: in no godown. */
  stock_location?: string;
  /** The user chose the godown himself; no default did. */
  godown_chosen?: boolean | undefined;
  /** Several godowns of a saved line, which one choice can't express. */
  recorded_godowns?: StockLocation[];

  /** On returns: the earlier bill lines of the item, and which of them comes back. */
  ref_invoices: ReturnBillLine[];
  /** Empty for none, `TYPED_ORIGINAL_KEY` for one typed by hand. */
  ref_key: string;
  original_invoice_number: string;
  original_invoice_date: string;
  /** The last of several lines that bring back one of a bill: both prices together tell the GST that is left for it. */
  takes_gst_left?: boolean | undefined;
}

/** What a line reads of a batch of an item. */
export interface StockBatch {
  id: string;
  /** Empty for the stock without a batch. */
  number: string;
  manufacturing_date: string;
  expiry_date: string;
  closing_stock: number;
}

/** How a bill is taxed and which rates it shows. */
export interface BillTax {
  /** The party has a GSTIN: rates are typed and shown before GST. */
  hasGstin: boolean;
  /** Integrated tax in place of the central and state halves. */
  isIgst: boolean;
}

export const BILL_WORDS: Record<BillType, string> = {
  SIN: 'sale',
  PR: 'purchase return',
  PIN: 'purchase',
  SR: 'sales return',
};

export function isBillType(type: string): type is BillType {
  return Object.hasOwn(BILL_WORDS, type);
}

/** Goods come in, and the party's own bill number is typed. */
export function isInwardType(type: string): boolean {
  return type === 'PIN' || type === 'SR';
}

/** Lines refer to the bills that goods come back from. */
export function isReturnType(type: string): boolean {
  return type === 'PR' || type === 'SR';
}

export function blankBillLine(id = '0'): BillLine {
  return {
    id,
    invoice_item_id: '',
    position: 0,
    product_id: '',
    line_type: 'ITEM',
    sku: '',
    hsn: '',
    name: '',
    category_id: '',
    quantity: 0,
    case_quantity: 0,
    pieces_per_case: 0,
    conversion_basis: 'units',
    quantity_conversion_factor: 0,
    converted_unit: '',
    conversion_precision: 3,
    calculation_mode: 'quantity',
    entered_amount: 0,
    amount_tax_basis: 'exclusive',
    unit_price: 0,
    included_unit_price: 0,
    gst_rate: 0,
    agreed_unit_price: 0,
    discounts: [],
    discount_tax_basis: 'exclusive',
    cgst_rate: 0,
    sgst_rate: 0,
    igst_rate: 0,
    cgst_amount: 0,
    sgst_amount: 0,
    igst_amount: 0,
    gross_amount: 0,
    discount_percentage: 0,
    discount_amount: 0,
    discount_error: '',
    taxable_amount: 0,
    net_amount: 0,
    goods_allocations: [],
    cost_allocation_kind: '',
    cost_allocation_basis: '',
    cost_allocation_precision: 3,
    delivery_reference: '',
    cost_price_basis: 'billed_amount',
    batches: [],
    batch_id: '',
    batch_number: '',
    manufactured: '',
    expiry: '',
    ref_invoices: [],
    ref_key: '',
    original_invoice_number: '',
    original_invoice_date: '',
  };
}

/** The smallest of "1", "2", … that no line uses. */
export function nextLineId(lines: readonly Pick<BillLine, 'id'>[]): string {
  const used = new Set(lines.map(line => line.id));
  let id = 1;
  while (used.has(String(id))) id++;
  return String(id);
}

export function isItemLine(line: BillLine): boolean {
  return line.line_type === 'ITEM' && line.product_id !== '';
}

export function isBlankLine(line: BillLine): boolean {
  return line.line_type === 'ITEM' && line.product_id === '';
}

/** Nothing stands on it. A line read from a photo has its printed name until its item is chosen. */
export function isEmptyLine(line: BillLine): boolean {
  return isBlankLine(line) && line.name === '';
}

export function isChargeLine(line: BillLine): boolean {
  return line.line_type !== 'ITEM';
}

export function isEmptyCharge(line: BillLine): boolean {
  return isChargeLine(line) && !line.product_id && !line.name;
}

/** The units of goods on a line: none on charges and on lines entered as a bare amount. */
export function lineUnits(line: BillLine): number {
  if (!isItemLine(line) || line.calculation_mode === 'amount') return 0;
  const inCases = line.conversion_basis === 'cases' && line.pieces_per_case > 0;
  return inCases ? roundQuantity(line.case_quantity * line.pieces_per_case) : line.quantity;
}

export function unitsOfLines(lines: readonly BillLine[]): number {
  return lines.reduce((sum, line) => roundQuantity(sum + lineUnits(line)), 0);
}

/** The units that came or went before the bill, which doesn't move them again. */
export function linkedUnits({ goods_allocations }: Pick<BillLine, 'goods_allocations'>): number {
  return goods_allocations.reduce((sum, { quantity }) => roundQuantity(sum + quantity), 0);
}

type Prices = Pick<BillLine, 'unit_price' | 'included_unit_price'>;

export function isSamePrice(one: Prices, other: Prices): boolean {
  return one.unit_price === other.unit_price && one.included_unit_price === other.included_unit_price;
}

export function roundQuantity(quantity: number): number {
  return Math.round(quantity * 1000) / 1000;
}
