import {
  cancelEinvoice,
  cancelEwayBill,
  type EwbDetails,
  generateEinvoice,
  generateEwayBill,
  type PortalNotice,
  readTransporterName,
  settleFiled,
} from '@zarvo/native-contract/books/e-invoice/e-invoice';
import { type Properties, track } from '../analytics/events';
import { ApiError, errorMessage } from '../books/api-error';
import { callBooks } from '../books/call-books';
import { controlTokenHeaders } from '../control/control-account';
import { isRequestAlreadyDone } from '../saves/relay-errors';
import { sendRelayed } from '../saves/send-relayed';

// What the books ask of the government's portals on a bill's behalf.

type Headers = Record<string, string>;

interface PortalCancellation {
  reason: 'duplicate' | 'data_entry_mistake' | 'order_cancelled' | 'other';
  remark: string;
}

/**
 * Asks for the e-invoice of a bill. With details of the transport, its e-way bill comes in the same step; `place` is
 * that of a buyer who has no account.
 */
export function generateIrn(
  id: string,
  details?: EwbDetails,
  place: { ToPincode?: string } = {},
): Promise<PortalNotice> {
  const body = details || place.ToPincode ? { ...(details && { EwbDtls: details }), ...place } : undefined;
  return askPortal({ action: details ? 'einvoice_with_eway_bill' : 'einvoice' }, headers =>
    callBooks(generateEinvoice, { parameters: { id }, body, headers }),
  );
}

/** Asks for the e-way bill of a bill; `place` is where the goods go, for a party that lacks it. */
export function generateEwb(
  id: string,
  details: EwbDetails,
  place: { ToPincode?: string; ToPlace?: string } = {},
): Promise<PortalNotice> {
  return askPortal({ action: 'eway_bill' }, headers =>
    callBooks(generateEwayBill, { parameters: { id }, body: { ...details, ...place }, headers }),
  );
}

export function cancelAtIrp(id: string, which: 'irn' | 'ewb', body: PortalCancellation): Promise<void> {
  const action = which === 'irn' ? 'cancel_einvoice' : 'cancel_eway_bill';
  return askPortal({ action, reason: body.reason }, headers =>
    callBooks(which === 'irn' ? cancelEinvoice : cancelEwayBill, { parameters: { id }, body, headers }),
  );
}

/**
 * Asks what became of a request that the portal hasn't answered; `forgets` gives up the question where the company has
 * no login there any more.
 */
export function settleWithPortal(id: string, forgets = false): Promise<void> {
  return askPortal({ action: 'settle' }, headers =>
    callBooks(settleFiled, { parameters: { id }, body: { forgets }, headers }),
  );
}

export async function transporterName(gstin: string): Promise<string> {
  const call = { parameters: { id: gstin }, headers: controlTokenHeaders() };
  return (await callBooks(readTransporterName, call)).name;
}

async function askPortal<Answer>(
  event: Properties,
  send: (headers: Headers) => Promise<Answer>,
): Promise<Answer | undefined> {
  let answer: Answer | undefined;
  try {
    answer = await sendRelayed(headers => send({ ...controlTokenHeaders(), ...headers }));
  } catch (error) {
    if (!isRequestAlreadyDone(error)) {
      track('gst_portal', { ...event, ok: false, ...failureFacts(error) });
      throw error;
    }
  }
  track('gst_portal', { ...event, ok: true });
  return answer;
}

function failureFacts(error: unknown): Properties {
  const isApiError = error instanceof ApiError;
  const reasons = isApiError ? Object.entries(error.data ?? {}) : [];
  return {
    status: isApiError ? error.status : null,
    message: errorMessage(error),
    reasons: reasons.map(([key, reason]) => `${key}: ${reason?.message ?? ''}`),
  };
}
