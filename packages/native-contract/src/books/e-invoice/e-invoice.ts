import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';

// Calls that the engine hands on to the government's portals.

const textOrNull = z.nullable(z.string());

const ewbFields = {
  Irn: z.nullable(z.string()),
  TransId: textOrNull,
  TransName: textOrNull,
  TransMode: textOrNull,
  Distance: z.number(),
  TransDocNo: textOrNull,
  TransDocDt: textOrNull,
  VehNo: textOrNull,
  VehType: textOrNull,
};

/** How the goods travel; what was never typed is null. */
const ewbDetails = z.object(ewbFields);
export type EwbDetails = z.infer<typeof ewbDetails>;

function cancellation(longestRemark: number) {
  return {
    body: z.object({
      reason: z.enum(['duplicate', 'data_entry_mistake', 'order_cancelled', 'other']),
      remark: z.string().check(z.trim(), z.maxLength(longestRemark, `at most ${longestRemark} characters`)),
    }),
  };
}

/** What the user has to know of a document that an earlier try had got already; nothing where all is as asked for. */
export type PortalNotice = { notice: string } | undefined;

/** With transport details, the e-way bill comes in the same step; the pincode is that of a buyer without an account. */
export const generateEinvoice = endpoint('POST', '/api/zarvo/invoice/:id/generate-irn', {
  body: z.optional(z.object({ EwbDtls: z.optional(ewbDetails), ToPincode: z.optional(z.string()) })),
}).answers<PortalNotice>();

export const generateEwayBill = endpoint('POST', '/api/zarvo/invoice/:id/generate-ewb', {
  body: z.object({ ...ewbFields, ToPincode: z.optional(z.string()), ToPlace: z.optional(z.string()) }),
}).answers<PortalNotice>();

/**
 * Asks what became of a request that the portal hasn't answered, before the bill is changed or deleted. `forgets` gives
 * up the question where the company has no login there any more.
 */
export const settleFiled = endpoint('POST', '/api/zarvo/invoice/:id/settle-filed', {
  body: z.object({ forgets: z.boolean() }),
}).answers();

export const cancelEinvoice = endpoint(
  'POST',
  '/api/zarvo/invoice/:id/cancel-irn',
  cancellation(100),
).answers();
export const cancelEwayBill = endpoint(
  'POST',
  '/api/zarvo/invoice/:id/cancel-ewb',
  cancellation(50),
).answers();

export const readTransporterName = endpoint('GET', '/api/zarvo/ewb/transporters/:id/name', {
  asksWriter: true,
}).answers<{
  name: string;
}>();
