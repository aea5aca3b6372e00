import type { IrnDetails, SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { EwbDetails } from '@zarvo/native-contract/books/e-invoice/e-invoice';
import { isRegistered } from '@zarvo/values/gstin';

// What a document owes the government's invoice registration portal, the IRP, and what that has answered.

export const EINVOICE_TYPES: readonly string[] = ['SIN', 'CNI', 'DNI', 'SR'];
const EWAY_BILL_TYPES: readonly string[] = ['SIN', 'PR'];
/** Up to this many rupees, goods for a buyer without GSTIN travel without an e-way bill. */
const EWAY_BILL_ABOVE = 50_000;

export const PINCODE_PATTERN = /^[1-9]\d{5}$/;

export const IRP_CANCEL_REASONS = {
  duplicate: 'Duplicate',
  data_entry_mistake: 'Data entry mistake',
  order_cancelled: 'Order cancelled',
  other: 'Others',
} as const;
export type IrpCancelReason = keyof typeof IRP_CANCEL_REASONS;

export const EINVOICE_CANCELLED =
  "Its e-invoice is cancelled, and its number can't be used again. Enter the sale as a new bill.";

/** Characters. */
export const IRP_REMARK_LIMITS = { irn: 100, ewb: 50 } as const;

type MaybeIrn = IrnDetails | null | undefined;

function hasIrn(details: MaybeIrn): details is IrnDetails {
  return Boolean(details?.irn?.trim());
}

export function einvoiceActive(details: MaybeIrn): boolean {
  return hasIrn(details) && details.einvoice_status !== 'CNL';
}

export function einvoiceCancelled(details: MaybeIrn): boolean {
  return hasIrn(details) && details.einvoice_status === 'CNL';
}

export function ewayBillActive(details: MaybeIrn): boolean {
  return Boolean(details?.eway_bill_number?.trim()) && !details?.eway_bill_cancelled_at;
}

export function ewayBillCancelled(details: MaybeIrn): boolean {
  return Boolean(details?.eway_bill_number?.trim() && details.eway_bill_cancelled_at);
}

/** "2026-08-14 19:29:00" is shown as 14/08/2026 19:29. */
export function formatIrpTime(text = ''): string {
  const [, year, month, day, time] = /^(\d{4})-(\d\d)-(\d\d)[ T](\d\d:\d\d)/.exec(text) ?? [];
  return year ? `${day}/${month}/${year} ${time}` : text;
}

export interface IrpDuties {
  eInvoice: boolean;
  ewayBill: boolean;
  /** Something of it is still to be got. */
  pending: boolean;
}

export function irpDuties(
  bill: Pick<SavedInvoice, 'invoice_type' | 'net_amount' | 'irn_details'>,
  gstin: string,
  hasGoods: boolean,
): IrpDuties {
  const { invoice_type, net_amount, irn_details } = bill;
  const registered = isRegistered(gstin);
  const eInvoice = registered && EINVOICE_TYPES.includes(invoice_type);
  const ewayBill =
    hasGoods && EWAY_BILL_TYPES.includes(invoice_type) && (registered || net_amount > EWAY_BILL_ABOVE);
  const lacksEinvoice = eInvoice && !hasIrn(irn_details);
  const lacksEwayBill = ewayBill && !ewayBillActive(irn_details);
  return {
    eInvoice,
    ewayBill,
    pending: !einvoiceCancelled(irn_details) && (lacksEinvoice || lacksEwayBill),
  };
}

/** Where the goods of a bill go. */
export interface DeliveryPlace {
  pincode: string;
  place: string;
}

/** What a place lacks, as a sentence; it has only what the form asked for, since the bill doesn't say it. */
export function placeProblem({ pincode, place }: Partial<DeliveryPlace>): string {
  if (pincode !== undefined && !PINCODE_PATTERN.test(pincode.trim())) {
    return 'Enter the delivery PIN code: six digits.';
  }
  return place !== undefined && !place.trim() ? 'Enter the delivery place.' : '';
}

/** What the transport details lack, as a sentence. */
export function transportProblem(details: EwbDetails, delivery: Partial<DeliveryPlace> = {}): string {
  const { TransId, TransName, VehNo, VehType, TransMode } = details;
  const problem = placeProblem(delivery);
  if (problem) return problem;
  const [hasId, hasVehicle] = [TransId, VehNo].map(text => Boolean(text?.trim()));
  if (!hasId && !hasVehicle) return 'Transporter ID or Vehicle Number is required.';
  if (hasId && !TransName?.trim()) return 'Transporter Name is required.';
  if (hasVehicle && !(VehType && TransMode)) return 'Transport Mode and Vehicle Type are required.';
  if (!hasVehicle && (VehType || TransMode)) return 'Vehicle Number is required.';
  return '';
}
