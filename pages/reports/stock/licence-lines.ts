/** The company's particulars by key. */
type Particulars = ReadonlyMap<string, string>;

interface HeldLicences {
  pesticide: string;
  /** The licences for wholesale and retail, written once where they are the same. */
  fertiliser: string;
  seed: string;
}

export function heldLicences(company: Particulars): HeldLicences {
  const number = (key: string) => company.get(key)?.trim() ?? '';
  const fertiliser = [
    number('fertilizer_wholesale_license_number'),
    number('fertilizer_retail_license_number'),
  ];
  return {
    pesticide: number('pesticide_license_number'),
    fertiliser: [...new Set(fertiliser)].filter(Boolean).join(', '),
    seed: number('seed_license_number'),
  };
}

export const isPesticideCategory = (name: string) => licenceOfCategory(name) === 'pesticide';
export const isSeedCategory = (name: string) => licenceOfCategory(name) === 'seed';

/** The licence that a category's goods need, by what its name begins with. */
function licenceOfCategory(name: string): keyof HeldLicences | undefined {
  const upper = name.toUpperCase();
  if (upper.startsWith('PEST')) return 'pesticide';
  if (upper.startsWith('FERT')) return 'fertiliser';
  return upper.startsWith('SEED') ? 'seed' : undefined;
}

function labelled(labels: HeldLicences, licences: HeldLicences, which: keyof HeldLicences): string {
  return licences[which] && labels[which] + licences[which];
}

const STATEMENT_LABELS = { pesticide: 'P.L.No. : ', fertiliser: 'A.G.L.No. : ', seed: 'Seed Lic.No. : ' };
const BOARD_LABELS = { pesticide: 'PL No : ', fertiliser: 'AGL No : ', seed: 'SL No : ' };

/** The line of a paper about one category that names its licence; empty without one. */
export function categoryLicenceLine(category: string, company: Particulars): string {
  const needed = licenceOfCategory(category);
  return needed ? labelled(STATEMENT_LABELS, heldLicences(company), needed) : '';
}

/** The line of a paper that names licences: that of its one category, else every licence held. */
export function licenceNumbersLine(categories: readonly string[], company: Particulars): string {
  const [only, second] = categories;
  const licences = heldLicences(company);
  if (only !== undefined && second === undefined) {
    const needed = licenceOfCategory(only);
    return needed ? labelled(BOARD_LABELS, licences, needed) : '';
  }
  const held = (['pesticide', 'fertiliser', 'seed'] as const).map(which =>
    labelled(BOARD_LABELS, licences, which),
  );
  return held.filter(Boolean).join('   ');
}

/**
 * Whether a category counts as fertiliser. Nutrients are sold under the same order, but only some registers take them
 * for such.
 */
export function isFertiliserCategory(name: string, withNutrients: boolean): boolean {
  const upper = name.trim().toUpperCase();
  return upper.startsWith('FERT') || (withNutrients && upper.startsWith('NUTR'));
}
