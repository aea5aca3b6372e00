/**
 * Takes exactly 4, 6 or 8 digits; blanks around them fail.
 */
export function isHsnCode(text: string): boolean {
  return /^(\d{4}|\d{6}|\d{8})$/.test(text);
}
