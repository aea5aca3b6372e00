/** State code, PAN, entity, the letter Z and a check character. */
export const GSTIN_PATTERN = /^\d{2}[A-Z]{5}\d{4}[A-Z][1-9A-Z]Z[\dA-Z]$/;
const GSTIN_LENGTH = 15;

export function cleanGstin(text: string): string {
  return text.trim().toUpperCase();
}

/** Whoever has a GSTIN is registered for GST: bills, returns and lists take him apart from all others. */
export function isRegistered(gstin: string): boolean {
  return gstin.trim() !== '';
}

/** The two digits of the state; empty for what is no GSTIN. */
export function gstinStateCode(text: string): string {
  const gstin = cleanGstin(text);
  return GSTIN_PATTERN.test(gstin) ? gstin.slice(0, 2) : '';
}

/** Empty when the GSTIN has the usual form, or there is none. */
export function gstinFormatProblem(text: string): string {
  const gstin = cleanGstin(text);
  if (!gstin || GSTIN_PATTERN.test(gstin)) return '';
  return gstin.length === GSTIN_LENGTH
    ? 'This GSTIN is not in the standard format.'
    : 'A GSTIN has 15 characters.';
}

const DIGITS_AND_LETTERS = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ';

/** The last character of a GSTIN, which follows from the 14 before it: so one misread character is found out. */
export function gstinCheckCharacter(gstin: string): string {
  const sum = [...gstin.slice(0, GSTIN_LENGTH - 1)].reduce((total, character, index) => {
    const product = DIGITS_AND_LETTERS.indexOf(character) * (index % 2 ? 2 : 1);
    return total + Math.floor(product / 36) + (product % 36);
  }, 0);
  return DIGITS_AND_LETTERS.charAt((36 - (sum % 36)) % 36);
}

/** Whether a GSTIN can exist at all: a mistyped one almost never can. */
export function isPossibleGstin(text: string): boolean {
  const gstin = cleanGstin(text);
  return GSTIN_PATTERN.test(gstin) && gstin.endsWith(gstinCheckCharacter(gstin));
}

/** What to tell whoever has typed a GSTIN that can't exist; old books have such ones, which are kept all the same. */
export function gstinDoubt(text: string): string {
  const gstin = cleanGstin(text);
  if (gstin.length !== GSTIN_LENGTH) return '';
  const last = gstinCheckCharacter(gstin);
  if (gstin.endsWith(last)) return '';
  return `${gstin} has a slip: it would end in ${last}. Compare all 15 characters, or save again to keep it.`;
}

/** The permanent account number within a GSTIN, which its owner has in every state; empty for another length. */
export function panOfGstin(text: string): string {
  const gstin = cleanGstin(text);
  return gstin.length === GSTIN_LENGTH ? gstin.slice(2, 12) : '';
}

/** The PAN of somebody whose GSTIN is corrected: the one that the GSTIN had was as wrong. */
export function correctedPan(pan: string, gstins: { before: string; now: string }): string {
  return pan && pan === panOfGstin(gstins.before) ? panOfGstin(gstins.now) || pan : pan;
}
