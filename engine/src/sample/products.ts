/*
 * Supplies made-up farm shop products from fixed lists of substances, brands and companies.
 * makeProduct takes the substance and the name from the index alone and just the company from the
 * Random passed in, so an index gives the same name whatever was drawn before. Lists are read
 * through at, which wraps round their end, so a shop can hold more products than there are
 * substances. packSize turns pack labels into litres or kilograms, the units that prices are given
 * in.
 */
import type { Random } from './random';

export type PackingLabel =
  | '100ML'
  | '250ML'
  | '500ML'
  | '1LTR'
  | '5LTR'
  | '100GM'
  | '250GM'
  | '500GM'
  | '1KG'
  | '5KG'
  | '25KG'
  | '45KG'
  | '50KG';

interface Technical {
  category: 'PESTICIDES' | 'FERTILIZERS' | 'SEEDS' | 'NUTRIENTS';
  name: string;
  ingredients: string[];
  hsn: string;
  gst_rate: number;
  /** Rupees for a litre or a kilogram, before tax. */
  price: number;
  packings: PackingLabel[];
}

const LIQUID: PackingLabel[] = ['100ML', '250ML', '500ML', '1LTR', '5LTR'];
const POWDER: PackingLabel[] = ['100GM', '250GM', '500GM', '1KG', '5KG'];
const BAGS: PackingLabel[] = ['25KG', '45KG', '50KG'];
const SEED_PACKS: PackingLabel[] = ['500GM', '1KG', '5KG', '25KG'];

/**
 * Gives a whole list one category, code, tax rate and set of packings. The packings array is
 * shared by the entries, so changing it through one changes it for all. A name splits at its plus
 * sign: CARBENDAZIM 12% + MANCOZEB 63% WP gives CARBENDAZIM 12% and MANCOZEB 63% WP.
 */
const technical = (
  category: Technical['category'],
  hsn: string,
  gst_rate: number,
  packings: PackingLabel[],
  list: [name: string, price: number][],
): Technical[] =>
  list.map(([name, price]) => ({
    category,
    name,
    ingredients: category === 'SEEDS' ? [] : name.split(' + '),
    hsn,
    gst_rate,
    price,
    packings,
  }));

const TECHNICALS: readonly Technical[] = [
  ...technical('PESTICIDES', '38089199', 18, LIQUID, [
    ['CHLORPYRIFOS 20% EC', 420],
    ['CHLORPYRIFOS 50% + CYPERMETHRIN 5% EC', 690],
    ['IMIDACLOPRID 17.8% SL', 980],
    ['LAMBDA CYHALOTHRIN 5% EC', 560],
    ['FIPRONIL 5% SC', 890],
    ['PROFENOFOS 50% EC', 780],
    ['HEXACONAZOLE 5% EC', 610],
    ['GLYPHOSATE 41% SL', 380],
    ['PRETILACHLOR 50% EC', 520],
  ]),
  ...technical('PESTICIDES', '38089290', 18, POWDER, [
    ['ACEPHATE 75% SP', 760],
    ['CARBENDAZIM 12% + MANCOZEB 63% WP', 540],
    ['MANCOZEB 75% WP', 430],
    ['THIAMETHOXAM 25% WG', 1450],
    ['CARTAP HYDROCHLORIDE 4% GR', 96],
  ]),
  ...technical('FERTILIZERS', '31021000', 5, BAGS, [['UREA 46% N', 5.6]]),
  ...technical('FERTILIZERS', '31052000', 5, BAGS, [
    ['NPK 10-26-26', 28.4],
    ['NPK 20-20-0-13', 25.1],
    ['DAP 18-46-0', 26.2],
    ['MURIATE OF POTASH 60%', 32.8],
  ]),
  ...technical('SEEDS', '12099190', 0, SEED_PACKS, [
    ['PADDY BPT 5204', 48],
    ['MAIZE HYBRID', 310],
    ['BLACK GRAM PU 31', 165],
    ['CHILLI HYBRID', 2400],
  ]),
  ...technical('NUTRIENTS', '31059090', 12, POWDER, [
    ['ZINC SULPHATE 21%', 74],
    ['BORON 20%', 260],
    ['HUMIC ACID 98%', 330],
  ]),
];

const BRANDS = [
  'AGNI',
  'AMRUTHA',
  'ARJUN',
  'BHEEMA',
  'CHAKRA',
  'DHANUSH',
  'DHRUVA',
  'GARUDA',
  'HARITA',
  'INDRA',
  'JAYA',
  'KAMALA',
  'KIRAN',
  'KISAN',
  'LAKSHYA',
  'MEGHA',
  'NANDI',
  'PRABHA',
  'PUSHPA',
  'RAKSHA',
  'ROHINI',
  'SAMPADA',
  'SHAKTI',
  'SIRI',
  'SURYA',
  'TEJA',
  'TRISHUL',
  'UDAY',
  'VAJRA',
  'VARSHA',
  'VARUN',
  'VEERA',
  'VIJAYA',
  'VIKAS',
  'YASH',
] as const;

const COMPANIES = [
  'GODAVARI CROP CARE',
  'DECCAN AGRI SCIENCES',
  'KRISHNA DELTA CHEMICALS',
  'SAHYADRI HILL BIOTECH',
  'COASTAL FERTILISERS',
  'GUNDLAKAMMA SEEDS',
  'BHARAT FIELD PRODUCTS',
  'PALNADU ORGANICS',
  'EASTERN GHATS AGRO',
  'VINDHYA CHEMICALS',
] as const;

export interface Product {
  name: string;
  company: (typeof COMPANIES)[number];
  technical: Technical;
}

/** The n-th product of a shop: brands come back with a number once each substance has had them all. */
export function makeProduct(random: Random, index: number): Product {
  // Seven steps on each time, so that a few products already are of all categories.
  const technical = at(TECHNICALS, index * 7);
  // There are 26 substances and 35 brands. Index 0 is AGNI CHLORPYRIFOS 20% EC and index 26 is the
  // same substance again, as UDAY. Each round moves a substance's brand on by 27 places, which
  // meets all 35 before any repeats; index 910, round 35, then starts over as AGNI 2.
  const round = Math.floor(index / TECHNICALS.length);
  const generation = Math.floor(round / BRANDS.length);
  const brand = `${at(BRANDS, round + index)}${generation ? ` ${generation + 1}` : ''}`;
  return {
    name: `${brand} ${technical.name.replace(/ \+.*/, '')}`,
    company: random.pick(COMPANIES),
    technical,
  };
}

/**
 * Needs a whole index from zero up. With an empty list the remainder is NaN, which finds nothing
 * and so throws.
 */
function at<T>(list: readonly T[], index: number): T {
  const value = list[index % list.length];
  if (value === undefined) throw new Error('The list is empty.');
  return value;
}

/** How many litres or kilograms a pack holds. */
export function packSize(label: PackingLabel): number {
  // parseInt stops at the first letter: 250ML is read as 250 and becomes 0.25, while 25KG stays
  // 25.
  const size = Number.parseInt(label, 10);
  return /ML|GM/.test(label) ? size / 1000 : size;
}
