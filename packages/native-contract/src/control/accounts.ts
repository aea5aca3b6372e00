import * as z from 'zod/mini';
import { anyGstin } from '../any-gstin';
import { endpoint, STRANGERS_BYTES } from '../endpoint';
import { calendarDate, shortText } from './checks';

export const newEmail = z
  .string()
  .check(z.trim(), z.maxLength(254), z.regex(/^[^\s@]+@[^\s@]+$/, 'Enter an e-mail address.'));

export const newPassword = z
  .string()
  .check(z.minLength(12, 'at least 12 characters'), z.maxLength(256, 'at most 256 characters'));

/** The code of the refusal by which a page learns that the account has a company with this GSTIN already. */
export const GSTIN_KNOWN = 'GSTIN_KNOWN';

/** Makes the account, its company and the company's first year; the `Idempotency-Key` header makes it safe to repeat. */
export const signUp = endpoint('POST', '/api/control/signup', {
  maxBodyBytes: STRANGERS_BYTES,
  body: z.object({
    email: newEmail,
    password: newPassword,
    name: shortText(200),
    store: z.object({
      gstin: anyGstin,
      trade_name: shortText(200),
      legal_name: shortText(200),
      place: shortText(200),
    }),
    financial_year: z.object({ start: calendarDate, end: calendarDate }),
    /** Given by a page that can ask its user whether he means a second company with a GSTIN that he has already. */
    asks_about_gstin: z.optional(z.boolean()),
  }),
}).answers<SignedUp>();

export type NewAccount = z.infer<NonNullable<typeof signUp.body>>;

export interface SignedUp {
  store_id: string;
  ledger_id: string;
  /** That of the year's first backup. */
  verification_status: string;
}

export interface SignedIn {
  /** Three parts joined by dots; the middle one is Base64 (URL alphabet) of JSON with `exp` in seconds. */
  token: string;
  record: { id: string; email: string };
}

export const signInWithPassword = endpoint('POST', '/api/collections/users/auth-with-password', {
  maxBodyBytes: STRANGERS_BYTES,
  body: z.object({
    identity: z.string().check(z.trim(), z.maxLength(254)),
    password: z.string().check(z.maxLength(256)),
  }),
}).answers<SignedIn>();

export const renewSignIn = endpoint('POST', '/api/collections/users/auth-refresh').answers<SignedIn>();
