/** What the GST portal takes as the number of a bill or note: letters, digits, "-" and "/". */
const LONGEST = 16;
const TAKEN_SIGNS = /^[A-Z\d/-]*$/i;
/** A year's bills of a busy counter. */
const DIGITS_OF_A_SERIES = 5;

export function isPortalNumber(number: string): boolean {
  return number !== '' && number.length <= LONGEST && TAKEN_SIGNS.test(number);
}

/** Why a number that somebody types can't be filed; empty where it can. */
export function numberProblem(number: string): string {
  if (isPortalNumber(number)) return '';
  return `The GST portal refuses the number ${number}: it takes at most ${LONGEST} letters, digits, "-" and "/".`;
}

/** Why documents that the shop numbers itself can't have a series; empty where they can. */
export function seriesProblem(series: string): string {
  if (!TAKEN_SIGNS.test(series)) {
    return `The GST portal takes only letters, digits, "-" and "/" in a number, not those of "${series}".`;
  }
  if (/^[0/-]/.test(series)) {
    return `The e-invoice portal takes no number that begins with 0, "/" or "-", as those of "${series}" would.`;
  }
  const most = LONGEST - DIGITS_OF_A_SERIES;
  if (series.length <= most) return '';
  return `The GST portal takes numbers of ${LONGEST} characters. With room for ${DIGITS_OF_A_SERIES} digits a series has at most ${most}, and "${series}" has ${series.length}.`;
}

/** What to tell of the number that a series gives next: that the portal refuses it, or will soon; empty as a rule. */
export function nextNumberWarning(series: string, next: number): string {
  const problem = numberProblem(`${series}${next}`);
  if (problem) return `${problem} Give the book another series (8 C).`;
  const last = 10 ** (LONGEST - series.length) - 1;
  if (next <= last * 0.9) return '';
  return `The GST portal takes no number after ${series}${last}: give the book a shorter series before (8 C).`;
}
