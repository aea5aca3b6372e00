import { countsCases, countsDozens } from '@zarvo/bill-model/bill-read/count-packs';
import { VOLUME_UNITS, WEIGHT_UNITS } from '@zarvo/bill-model/bill-read/measures';

/** Also as a part of longer patterns. */
export const PACK =
  '(?:bags?|nos?|pcs?|pieces?|pkts?|pouch(?:es)?|packets?|packs?|btls?|bottles?|tins?|cans?|drums?|jars?|box(?:es)?)';
const PACKS = new RegExp(`^${PACK}$`, 'i');
/** One column for liquids and powders: "Ltr/Kg", also where its stroke was lost or read as a letter. */
const EITHER =
  /\b(l|lt|ltrs?|lit(re|er)s?)\W*[il1]?\W*(kgs?)\b|\b(kgs?)\W*[il1]?\W*(l|lt|ltrs?|lit(re|er)s?)\b/i;

export function isUnit(word: string): boolean {
  const letters = word.toUpperCase().replace(/[^A-Z]/g, '');
  return PACKS.test(letters) || countsOthers(letters);
}

/** Whether it counts something else than packs. "Gross" is said of amounts, too. */
export function countsOthers(unit: string): boolean {
  const letters = unit.toUpperCase().replace(/[^A-Z]/g, '');
  const isMeasure = letters in VOLUME_UNITS || letters in WEIGHT_UNITS;
  return isMeasure || countsCases(letters) || (countsDozens(letters) && letters !== 'GROSS');
}

/** "Qty (MT)", "Rate per Case"; empty where a heading names none, or several. */
export function unitInHeading(heading: string): string {
  if (EITHER.test(heading)) return 'L/KG';
  const words = heading.replace(/\b([a-z])\.(?=[a-z]\b)/gi, '$1').match(/[a-z]+/gi) ?? [];
  // "No. of Bags" counts bags.
  const units = new Set(words.filter(word => isUnit(word) && !/^no$/i.test(word)));
  const [only] = units.size === 1 ? units : [];
  return only ?? '';
}
