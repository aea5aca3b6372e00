import * as z from 'zod/mini';
import { endpoint, type Method } from '../endpoint';

interface PortalPath {
  method: Method;
  path: string;
  /** What may stand in its query. */
  query?: readonly string[];
}

/** All that may be asked of the government's e-invoice and e-way bill portal, by the paths that it has there. */
export const PORTAL_CALLS = {
  makeEinvoice: { method: 'POST', path: 'invoice' },
  findEinvoice: {
    method: 'GET',
    path: 'invoice/irnbydocdetails',
    query: ['doctype', 'docnum', 'docdate'],
  },
  readEinvoice: { method: 'GET', path: 'invoice/irn', query: ['irn'] },
  cancelEinvoice: { method: 'POST', path: 'invoice/cancel' },
  /** For goods on a bill that has its e-invoice. */
  addEwayBill: { method: 'POST', path: 'ewaybill' },
  makeEwayBill: { method: 'POST', path: 'ewayapi?action=GENEWAYBILL' },
  cancelEwayBill: { method: 'POST', path: 'ewayapi?action=CANEWB' },
  /** By its IRN, also once it is cancelled. */
  findEwayBill: { method: 'GET', path: 'ewaybill/irn', query: ['irn'] },
  /** By its number, for a bill without an e-invoice; one that is cancelled isn't told. */
  findBareEwayBill: {
    method: 'GET',
    path: 'ewayapi/GetEwayBillGeneratedByConsigner',
    query: ['docType', 'docNo'],
  },
  readTransporter: { method: 'GET', path: 'GetTransporterDetails', query: ['trn_no'] },
} as const satisfies Record<string, PortalPath>;

export type PortalCall = keyof typeof PORTAL_CALLS;

/** The code of the refusal where the service has no login at the portal for this company. */
export const NO_PORTAL_LOGIN = 'NO_PORTAL_LOGIN';

/** What the portal answers, also when it refuses: then `message` begins with the code of the refusal. */
export interface PortalAnswer {
  success: boolean;
  message: string;
  result: unknown;
  info: unknown;
}

/** How long the service waits for the portal, which may take its time for a long document. */
export const PORTAL_PATIENCE_MS = 60_000;

const question = z.object({
  /** How long the service waits where somebody would rather do without the answer. */
  patience_ms: z.optional(z.int().check(z.gte(1), z.lte(PORTAL_PATIENCE_MS))),
  query: z.optional(z.record(z.string(), z.string())),
  document: z.optional(z.record(z.string(), z.unknown())),
});
export type PortalQuestion = z.infer<typeof question>;

/** A document of 1,000 lines, with room to spare. */
const DOCUMENT_BYTES = 4 * 1024 * 1024;

/** The service adds who asks; what the portal refuses is an answer here, and only one that never came a failure. */
export const askGstPortal = endpoint('POST', '/api/control/stores/:store/gst-portal/:call', {
  body: question,
  maxBodyBytes: DOCUMENT_BYTES,
}).answers<PortalAnswer>();
