/*
 * Makes up a supplier's bill from a stream of random numbers, so that the same seed and options
 * give the same bill. Lines are made first, with their amounts rounded to whole paise; the bill's
 * totals are then added up from these rounded amounts, and freight and rounding come last. The
 * draws follow one another in a fixed order, so adding, dropping or moving one changes whatever is
 * drawn after it.
 */
import type { Random } from './random';

// A supplier's bill as it would be in his books, before anybody prints it. Money is in paise.

export interface BilledLine {
  name: string;
  pack: string;
  hsn: string;
  batch: string;
  /** YYYY-MM. */
  made: string;
  expiry: string;
  /**
   * May have a fraction, in quarters.
   */
  quantity: number;
  /** What comes with them and isn't paid for. */
  free: number;
  unit: string;
  rate: number;
  discountPercent: number;
  /**
   * Percent for CGST and SGST together.
   */
  gstRate: number;
  gross: number;
  taxable: number;
  /**
   * An even number of paise, so that it can be halved.
   */
  tax: number;
}

export interface SupplierBill {
  supplier: { name: string; gstin: string; address: string; place: string; pincode: string; phone: string };
  buyer: { name: string; gstin: string };
  number: string;
  /** YYYY-MM-DD. */
  date: string;
  isIgst: boolean;
  lines: BilledLine[];
  /**
   * 0 for none. It carries no tax and isn't part of `taxable`.
   */
  freight: number;
  taxable: number;
  tax: number;
  /**
   * From -49 to 50 paise: what is added to reach whole rupees.
   */
  roundOff: number;
  net: number;
}

/**
 * Name, HSN code, GST rate and packs. `as const` keeps the four places apart in type, which
 * `billedLine` relies on when it takes a row to pieces.
 */
const GOODS = [
  ['Imidacloprid 17.8% SL', '38089199', 18, ['100 ML', '250 ML', '500 ML', '1 L']],
  ['Urea Neem Coated', '31021010', 5, ['45 KG']],
  ['Hybrid Maize Seed 3396', '10051000', 0, ['4 KG', '5 KG']],
  ['Mancozeb 75% WP', '38089290', 18, ['250 GM', '500 GM', '1 KG']],
  ['Zinc Sulphate Mono', '28332940', 5, ['5 KG', '10 KG']],
  ['Cotton Seed BG II', '12072010', 0, ['475 GM']],
  ['Knapsack Sprayer 16L', '84244100', 12, ['1 PC']],
  ['Glyphosate 41% SL', '38089390', 18, ['500 ML', '1 L', '5 L']],
  ['Chilli Seeds Teja', '12099160', 0, ['10 GM', '50 GM']],
  ['Humic Acid Liquid', '31010099', 12, ['500 ML', '1 L']],
  ['DAP 18:46:0', '31053000', 5, ['50 KG']],
  ['Tarpaulin Sheet 18x24', '63061200', 18, ['1 PC']],
  ['Acephate 75 SP', '38089199', 18, ['250 GM', '1 KG']],
  ['Drip Lateral 16mm', '39172390', 12, ['400 MTR']],
  ['Thiamethoxam 25% WG', '38089199', 18, ['100 GM', '250 GM']],
  ['Sulphur 80% WDG', '38089290', 18, ['1 KG', '3 KG']],
  ['Mulching Film 25 Micron', '39201019', 18, ['400 MTR']],
  ['Paddy Seed MTU 1010', '10061010', 0, ['25 KG', '30 KG']],
] as const;

/**
 * These numbers have 14 characters; `makeSupplierBill` adds the fifteenth.
 */
const SUPPLIERS = [
  { name: 'Sri Venkateswara Agro Agencies', gstin: '37AABCS1429B1Z', place: 'Guntur', pincode: '522001' },
  { name: 'Krishna Traders', gstin: '36AAGFK7781M1Z', place: 'Warangal', pincode: '506002' },
  { name: 'GREEN FIELD CROP CARE PVT LTD', gstin: '29AACCG5512Q2Z', place: 'Bengaluru', pincode: '560018' },
  { name: 'M/s Lakshmi Seeds & Fertilisers', gstin: '36AAOFL0098D1Z', place: 'Nizamabad', pincode: '503001' },
];

export function makeSupplierBill(
  random: Random,
  count: number,
  { discounts = true, free = false } = {},
): SupplierBill {
  const supplier = random.of(SUPPLIERS);
  const lines = Array.from({ length: count }, (_, index) => {
    const line = billedLine(random, discounts);
    // Every third line, from the first, gets free goods: 45 pieces bring 1 + 4 = 5. Nothing is
    // drawn for this, so `free` leaves the rest of the bill unchanged.
    return free && index % 3 === 0 ? { ...line, free: 1 + Math.floor(line.quantity / 10) } : line;
  });
  // Half the bills have freight, from 100 to 2,000 rupees in steps of 50.
  const freight = random.chance(0.5) ? random.whole(2, 40) * 5000 : 0;
  const taxable = sum(lines.map(line => line.taxable));
  const tax = sum(lines.map(line => line.tax));
  const exact = taxable + tax + freight;
  // 1234567 paise become 1234600, with a `roundOff` of 33.
  const net = Math.round(exact / 100) * 100;
  return {
    supplier: {
      ...supplier,
      gstin: withCheck(supplier.gstin),
      address: `${random.whole(1, 40)}-${random.whole(1, 9)}-${random.whole(10, 990)}, Market Road`,
      phone: `9${random.whole(100_000_000, 999_999_999)}`,
    },
    buyer: { name: 'Asha Seeds', gstin: withCheck('36ABCDE1234F1Z') },
    number: random.of([
      `INV-${random.whole(1, 999)}`,
      `${random.whole(100, 9999)}`,
      `SV/26-27/${random.whole(10, 4000)}`,
    ]),
    date: `2026-${two(random.whole(4, 12))}-${two(random.whole(1, 28))}`,
    isIgst: !supplier.gstin.startsWith('36'),
    lines,
    freight,
    taxable,
    tax,
    roundOff: net - exact,
    net,
  };
}

function billedLine(random: Random, discounts: boolean): BilledLine {
  const [name, hsn, gstRate, packs] = random.of(GOODS);
  // Some quantities are quarters, from 2.5 to 100. The others have a random upper bound, which
  // makes small ones more common.
  const quantity = random.chance(0.15)
    ? random.whole(10, 400) / 4
    : random.whole(1, random.of([12, 60, 400]));
  const rate = random.whole(2000, random.of([30_000, 180_000]));
  // A quarter can leave part of a paisa: 2.25 × 2001 is 4502.25, kept as 4502.
  const gross = Math.round(quantity * rate);
  const discountPercent = discounts && random.chance(0.5) ? random.of([2, 3, 5, 7.5, 10]) : 0;
  // The discount is rounded before it is taken off: 7.5% of 4502 is 337.65, so 338 goes and 4164
  // stays.
  const taxable = gross - Math.round((gross * discountPercent) / 100);
  const year = random.whole(2027, 2028);
  return {
    name,
    pack: random.of(packs),
    hsn,
    batch: `${random.of(['KL', 'BT', 'M', 'AX'])}${random.whole(1000, 99_999)}`,
    made: `${year - 2}-${two(random.whole(1, 12))}`,
    expiry: `${year}-${two(random.whole(1, 12))}`,
    quantity,
    free: 0,
    unit: random.of(['NOS', 'BAG', 'PCS', 'KG', 'BTL']),
    rate,
    discountPercent,
    gstRate,
    gross,
    taxable,
    // Two equal halves, as CGST and SGST are.
    tax: Math.round((taxable * gstRate) / 200) * 2,
  };
}

/** With the check character that the first 14 ask for. */
function withCheck(gstin: string): string {
  const total = sum(
    [...gstin].map((character, index) => {
      // Characters count as base-36 digits, every second one doubled. A product's own two base-36
      // digits are then added: Z is 35, doubled 70, which gives 1 + 34 = 35.
      const product = Number.parseInt(character, 36) * (index % 2 ? 2 : 1);
      return Math.floor(product / 36) + (product % 36);
    }),
  );
  // A total of 179 is 35 over a multiple of 36, so "1" is added. The outer remainder turns 36 into
  // 0 when nothing is over.
  return gstin + ((36 - (total % 36)) % 36).toString(36).toUpperCase();
}

function sum(amounts: number[]): number {
  return amounts.reduce((total, amount) => total + amount, 0);
}

function two(number: number): string {
  return String(number).padStart(2, '0');
}
