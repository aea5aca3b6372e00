import type { BillTax } from '../src/bill-line';
import { billTotals } from '../src/bill-totals';
import { recomputeLine } from '../src/line-figures';
import { sampleLine } from '../src/sample-bill';

// Works a whole bill out again, totals included, as a change of the party's state does while the user types.

const LINES = 300;
const RUNS = 200;
const FRAME_MS = 16;
const RATES = [0, 5, 12, 18, 28];

const TAXES: BillTax[] = [
  { hasGstin: true, isIgst: false },
  { hasGstin: false, isIgst: true },
];

const lines = Array.from({ length: LINES }, (_, index) => ({
  ...sampleLine({}, { hasGstin: false, isIgst: false }),
  id: String(index + 1),
  quantity: 1 + (index % 40) / 4,
  unit_price: (10_135 + index * 777) / 100,
  included_unit_price: (11_960 + index * 917) / 100,
  gst_rate: RATES[index % RATES.length] ?? 0,
  quantity_conversion_factor: index % 2 ? 0.25 : 0,
  discounts: index % 3 ? [] : [{ basis: 'percent' as const, value: 7.5 }],
}));

const times = Array.from({ length: RUNS / TAXES.length }, () => TAXES.map(recomputeMs)).flat();
// The very first run comes before the code was made fast, and is what the first change of a day costs.
const [first = 0] = times;
const sorted = times.toSorted((a, b) => a - b);
const figures = { median: sorted[RUNS / 2] ?? 0, slowest: sorted.at(-1) ?? 0, first };
for (const [name, ms] of Object.entries(figures)) {
  console.log(
    `A bill of ${LINES} lines worked out again, ${name}: ${ms.toFixed(1)} ms (a frame: ${FRAME_MS} ms)`,
  );
}

function recomputeMs(tax: BillTax): number {
  const start = performance.now();
  billTotals(
    lines.map(line => recomputeLine(line, tax)),
    tax,
  );
  return performance.now() - start;
}
