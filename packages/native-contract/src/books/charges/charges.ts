import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';
import { textUpTo } from '../text-up-to';

/** What a bill adds with or without GST, or takes off. */
export const CHARGE_KINDS = ['ADD', 'ADDG', 'LESS'] as const;

const chargeFields = z.object({
  name: textUpTo(60).check(z.trim(), z.minLength(1, 'Enter the charge name.')),
  kind: z.enum(CHARGE_KINDS),
  /** In percent; 0 for all but an added charge with GST. */
  gst_rate: z
    .number('Enter the GST rate, for example 18.')
    .check(z.gte(0, 'Enter the GST rate, for example 18.'), z.lte(100, 'A GST rate is at most 100%.')),
  hsn: z.string().check(z.regex(/^\d{0,8}$/, 'An HSN or SAC code is up to 8 digits.')),
  /** Empty: the account of the bill's book. */
  posting_account: z.string(),
});
export type ChargeFields = z.infer<typeof chargeFields>;

/** Among the items of the books it is the one with the same id. */
export interface Charge extends ChargeFields {
  id: string;
  posting_account_name: string;
  /** How many saved bill lines use it. */
  lines: number;
}

export const listCharges = endpoint('GET', '/api/zarvo/charges').answers<{ items: Charge[] }>();
export const createCharge = endpoint('POST', '/api/zarvo/charges', { body: chargeFields }).answers<{
  data: string;
}>();
export const updateCharge = endpoint('PUT', '/api/zarvo/charges/:id', { body: chargeFields }).answers();
/** Refused while bill lines use it. */
export const removeCharge = endpoint('DELETE', '/api/zarvo/charges/:id').answers();
