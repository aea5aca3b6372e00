/*
 * Checks one field of a company at a time and answers with a sentence for the user, or with the
 * empty text. The trimmed value goes through the pattern listed for its key; a PAN that passes is
 * then compared with the one inside the GSTIN, if that is given in full.
 */
import { ADDRESS_PATTERNS } from './address-patterns';
import { cleanGstin } from './gstin';

interface Rule {
  /**
   * A g or y flag here would make test() carry its position from one call into the next.
   */
  pattern: RegExp;
  problem: string;
}

const PHONE: Rule = {
  pattern: /^\d[\d\s-]{4,14}\d$/,
  problem: 'An office phone is its digits with the STD code, like 08644-223344.',
};

/** What a company's particulars hold if they hold anything; those that aren't named here take any text. */
const RULES: Readonly<Record<string, Rule>> = {
  pincode: { pattern: ADDRESS_PATTERNS.pincode.pattern, problem: 'A pincode has 6 digits.' },
  state_code: {
    pattern: ADDRESS_PATTERNS.state_code.pattern,
    problem: 'The state code is the two-digit GST state code.',
  },
  mobile: { pattern: /^[6-9]\d{9}$/, problem: 'A mobile has 10 digits starting 6 to 9.' },
  office_phone: PHONE,
  other_phone: PHONE,
  email: { pattern: /^[^@\s]+@[^@\s]+\.[^@\s]+$/, problem: 'An e-mail looks like name@example.com.' },
  pan: { pattern: ADDRESS_PATTERNS.pan.pattern, problem: 'A PAN has 10 characters like ABCDE1234F.' },
  udyam_registration_number: {
    pattern: /^UDYAM-[A-Z]{2}-\d{2}-\d{7}$/,
    problem: 'A Udyam number looks like UDYAM-AP-01-0012345.',
  },
  bank_account_number: { pattern: /^\d{9,18}$/, problem: 'A bank account number has 9 to 18 digits.' },
  bank_ifsc: { pattern: /^[A-Z]{4}0[A-Z\d]{6}$/, problem: 'An IFSC has 11 characters like SBIN0001234.' },
};

/** What is wrong with one of the company's particulars; empty when nothing is. */
export function validateAddressField(key: string, text: string, gstin = ''): string {
  const value = text.trim();
  // No field is required here, so an empty one passes before its pattern is asked.
  if (!value) return '';
  const rule = RULES[key];
  if (rule && !rule.pattern.test(value)) return rule.problem;
  const ownGstin = cleanGstin(gstin);
  if (key !== 'pan' || ownGstin.length !== 15) return '';
  // Characters 3 to 12: 37ABCDE1234F1Z5 gives ABCDE1234F.
  const pan = ownGstin.slice(2, 12);
  return value === pan ? '' : `The PAN in the GSTIN is ${pan}.`;
}
