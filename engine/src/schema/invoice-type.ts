import type { INVOICE_TYPES } from './document-tables';

/** All kinds of document in `invoice_master`: bills, returns, notes, other purchases and other sales. */
export type InvoiceType = (typeof INVOICE_TYPES)[number];

const PARTY_DEBITED: ReadonlySet<InvoiceType> = new Set(['SIN', 'DNI', 'OSL', 'PR', 'CNR']);
const OUTPUT_TAX: ReadonlySet<InvoiceType> = new Set(['SIN', 'DNI', 'OSL', 'SR', 'CNI']);
const RECEIVED: ReadonlySet<InvoiceType> = new Set(['PIN', 'SR', 'CNR', 'DNR', 'OPN']);

/** The party stands on one side of a document's posting and all else on the other. */
export function partyIsDebited(type: InvoiceType): boolean {
  return PARTY_DEBITED.has(type);
}

/** The books take a document that came from the party on the day it came, and keep the party's own number. */
export function isReceived(type: InvoiceType): boolean {
  return RECEIVED.has(type);
}

/** The tax is the shop's own to pay, or less of it; other documents carry tax that a supplier charged. */
export function hasOutputTax(type: InvoiceType): boolean {
  return OUTPUT_TAX.has(type);
}
