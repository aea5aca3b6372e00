import * as z from 'zod/mini';
import { lineText } from './text-up-to';

// What bills, notes and vouchers have in common on their way to and from the engine.

export const dateOrEmpty = z.union([z.literal(''), z.iso.date()]);

export const BILL_TYPES = ['SIN', 'PR', 'PIN', 'SR'] as const;
export const lineType = z.enum(['ITEM', 'ADD', 'ADDG', 'LESS']);
export const paymentMode = z.enum(['cash', 'credit', 'card', 'wallet']);
export const conversionBasis = z.enum(['units', 'cases']);
export const calculationMode = z.enum(['quantity', 'line_total', 'amount']);
export const taxBasis = z.enum(['exclusive', 'inclusive']);
export const costPriceBasis = z.enum(['billed_amount', 'quoted_price']);
/** How many decimals a converted quantity is rounded to. */
export const decimals = z.int().check(z.gte(0), z.lte(6));

export type BillType = (typeof BILL_TYPES)[number];
export type LineType = z.infer<typeof lineType>;
export type PaymentMode = z.infer<typeof paymentMode>;
export type ConversionBasis = z.infer<typeof conversionBasis>;
export type CalculationMode = z.infer<typeof calculationMode>;
export type TaxBasis = z.infer<typeof taxBasis>;
export type CostPriceBasis = z.infer<typeof costPriceBasis>;

/** Whether the money goes into an account that the bill names, such as a bank's: it is neither cash nor credit. */
export function isPaidIntoAccount(mode: PaymentMode): boolean {
  return mode !== 'cash' && mode !== 'credit';
}

export const billParty = z.object({
  id: lineText,
  /** Empty for a party typed by name. */
  account_id: lineText,
  address_id: lineText,
  name: lineText,
  legal_name: lineText,
  address_1: lineText,
  address_2: lineText,
  state_name: lineText,
  mandal: lineText,
  district: lineText,
  place: lineText,
  gstin: lineText,
  state_code: lineText,
  pincode: lineText,
  aadhaar: lineText,
  pan: lineText,
  phone: lineText,
  email: lineText,
});
export type BillParty = z.infer<typeof billParty>;

export const discountStage = z.object({
  basis: z.enum(['percent', 'per_converted_unit', 'amount']),
  value: z.number(),
  /** The rupees that the stage took; absent until the line was computed with it. */
  applied_amount: z.optional(z.number()),
});
export type DiscountStage = z.infer<typeof discountStage>;

/** Goods that came or went earlier and that the line bills, so that they don't move twice. */
export const goodsAllocation = z.object({
  movement_id: lineText,
  quantity: z.number(),
  reference: lineText,
  movement_date: lineText,
});
export type GoodsAllocation = z.infer<typeof goodsAllocation>;
