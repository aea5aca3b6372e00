import { normalizeStockName } from './item-name';

// A technical name states the active ingredients of a product with their strength and form, as its label does:
// AZOXYSTROBIN 18.2% + DIFENOCONAZOLE 11.4% SC.

/** Letters and digits alone tell two ingredients apart. */
export function activeKey(ingredient: string): string {
  return ingredient.toUpperCase().replace(/[^\p{L}\p{N}]/gu, '');
}

export function joinActives(ingredients: readonly string[]): string {
  return ingredients.join(' + ');
}

/** Ingredients as a user lists them. */
export function splitTechnicalName(typed: string): string[] {
  return distinctActives(typed.split('+').map(normalizeStockName));
}

const FORMULATIONS = `EC SC SL WP WG WDG GR G CS ZC OD FS DS SP SG EW ME SE DF CG TB DP ULV AS WS FC GEL TC TK CR ZW XL
  EO EG WSC WSG GB RB DC PC SOLUTION LIQUID POWDER GRANULES DUST`;
const STRENGTH = /^\d+(?:[.,:]\d+)*$/;
const formulationWords = new Set(['W/W', 'W/V', ...FORMULATIONS.split(/\s+/)]);

/** The ingredients that a technical name states. */
export function parseActives(name: string): string[] {
  return distinctActives(
    normalizeStockName(name)
      .split(/\+|&|,\s| AND /)
      .map(parseActive),
  );
}

function parseActive(part: string): string {
  const words = part
    .replace(/\d+(?:\.\d+)?\s*%.*$/, '')
    .split(' ')
    .filter(Boolean);
  while (words.length > 1 && isFormulation(words.at(-1) ?? '')) words.pop();
  return words
    .join(' ')
    .replace(/\s*-\s*/g, '-')
    .replace(/^[\s\-.,()/]+|[\s\-.,()/]+$/g, '');
}

function isFormulation(word: string): boolean {
  return formulationWords.has(word) || STRENGTH.test(word);
}

/** The first form written stands. */
function distinctActives(ingredients: readonly string[]): string[] {
  const seen = new Set(['']);
  return ingredients.filter(ingredient => {
    const key = activeKey(ingredient);
    if (seen.has(key)) return false;
    seen.add(key);
    return true;
  });
}
