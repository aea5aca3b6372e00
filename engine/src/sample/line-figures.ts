import type { SampleBatch, SampleItem } from './masters';

export interface DraftLine {
  line_type: 'ITEM' | 'ADD' | 'ADDG' | 'LESS';
  name: string;
  item?: SampleItem | undefined;
  batch?: SampleBatch | undefined;
  /** Of a charge. */
  account?: string;
  /** In thousandths. */
  quantity: number;
  /** Rupees before tax. */
  price: number;
  discountPercent: number;
  tax_rate: number;
  /** Goods that came or went earlier and are billed now. */
  taken?: { movement: string; quantity: number }[];
}

/** What a line comes to, in paise. */
export interface LineFigures {
  gross_amount: number;
  discount_amount: number;
  taxable_amount: number;
  cgst_amount: number;
  sgst_amount: number;
  igst_amount: number;
  net_amount: number;
}

/** Prices are before tax here; central and state tax are equal halves. */
export function lineFigures(line: DraftLine, isIgst: boolean): LineFigures {
  const gross_amount = Math.round((line.price * line.quantity) / 10);
  const discount_amount = Math.round((gross_amount * line.discountPercent) / 100);
  const taxable_amount = gross_amount - discount_amount;
  const half = isIgst ? 0 : Math.round((taxable_amount * line.tax_rate) / 200);
  const igst_amount = isIgst ? Math.round((taxable_amount * line.tax_rate) / 100) : 0;
  return {
    gross_amount,
    discount_amount,
    taxable_amount,
    cgst_amount: half,
    sgst_amount: half,
    igst_amount,
    net_amount: taxable_amount + half + half + igst_amount,
  };
}
