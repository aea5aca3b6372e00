/** State code, PAN, entity, the letter Z and a check character. */
export const GSTIN_PATTERN = /^\d{2}[A-Z]{5}\d{4}[A-Z][1-9A-Z]Z[\dA-Z]$/;
const GSTIN_LENGTH = 15;

export function cleanGstin(text: string): string {
  return text.trim().toUpperCase();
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
