import type { PortalAnswer } from '@zarvo/native-contract/control/gst-portal';
import { Refusal } from '@zarvo/service/refusal';
import { isRecord } from '@zarvo/values/record';

/** Fields that a refusal names in words. */
const WORDS: readonly (readonly [RegExp, string])[] = [
  [/duplicate irn|document number/i, 'DocDtls.No'],
  [/document date/i, 'DocDtls.Dt'],
  // A distance is one between two pincodes.
  [/distance/i, 'Distance'],
  [/pin ?code/i, 'Pin'],
  [/\bhsn\b/i, 'HsnCd'],
  [/vehicle/i, 'VehNo'],
  [/transporter/i, 'TransId'],
  [/gstin/i, 'Gstin'],
];
/** A field by its own name, such as "BuyerDtls.Pin" or "transDistance". */
const FIELD = /\b(?:[A-Za-z]+\.(?:\d+\.)?[A-Z][A-Za-z]+|[a-z]+[A-Z][A-Za-z]*)\b/;

/** What the portal refused, each under the field that it is about, or else under its code. */
export function portalRefusal(message: string): Refusal {
  const data: Record<string, { message: string }> = {};
  for (const refusal of message.split(/[,;\s]+(?=\d{3,4}\s*:)/)) {
    const sentence = refusal.trim();
    const code = /^\d+/.exec(sentence)?.[0] ?? 'Portal';
    const field = FIELD.exec(sentence)?.[0] ?? WORDS.find(([word]) => word.test(sentence))?.[1] ?? code;
    const known = data[field];
    data[field] = { message: known ? `${known.message} ${sentence}` : sentence };
  }
  return new Refusal(400, "The government's portal has refused this.", undefined, data);
}

/** Codes by which both portals refuse the company's sign-in. */
const SIGN_IN_CODES = [
  [100, 119],
  [1004, 1019],
] as const;

/**
 * Whether a refusal says nothing about what was asked, since nobody has looked at it: it is about the sign-in, or has no
 * code, as whoever stands before the portal answers ("API rate limit exceeded").
 */
export function tellsNothing({ success, message }: PortalAnswer): boolean {
  if (success) return false;
  const code = /^\s*(\d+)\s*:/.exec(message)?.[1];
  return !code || SIGN_IN_CODES.some(([first, last]) => Number(code) >= first && Number(code) <= last);
}

export function hasCode(message: string, code: string): boolean {
  return message.trim().startsWith(`${code}:`);
}

/** An earlier try did it, and its answer was lost. */
export function isCancelledAlready({ message }: PortalAnswer): boolean {
  return /already\s+cancell?ed/i.test(message);
}

/** What the portal adds under a code of information, as texts; empty where it adds nothing. */
export function portalNote(notes: unknown, code: string): string {
  const found = Array.isArray(notes) ? notes.filter(note => isRecord(note) && note.InfCd === code) : [];
  return found.flatMap(({ Desc }) => textsOf(Desc)).join(', ');
}

function textsOf(value: unknown): string[] {
  if (typeof value === 'string' || typeof value === 'number') return [String(value)];
  if (Array.isArray(value)) return value.flatMap(textsOf);
  if (!isRecord(value)) return [];
  const { ErrorCode, ErrorMessage } = value;
  return ErrorMessage ? [[ErrorCode, ErrorMessage].filter(Boolean).join(': ')] : [];
}
