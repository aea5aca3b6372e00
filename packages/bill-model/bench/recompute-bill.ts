import type { BillTax } from '../src/bill-line';
import { billTotals } from '../src/bill-totals';
import { recomputeLine } from '../src/line-figures';
import { sampleLine } from '../src/sample-bill';

export interface RecomputeFigures {
  lines: number;
  /** The middle and the slowest of the runs, totals included. */
  medianMs: number;
  slowestMs: number;
  /** The very first run, before the code was made fast. */
  firstMs: number;
}

const RATES = [0, 5, 12, 18, 28];

/** Works a whole bill out again, as a change of the party's state does. */
export function measureRecompute(lineCount = 300, runs = 200): RecomputeFigures {
  const taxes: BillTax[] = [
    { hasGstin: true, isIgst: false },
    { hasGstin: false, isIgst: true },
  ];
  const lines = Array.from({ length: lineCount }, (_, index) => ({
    ...sampleLine({}, { hasGstin: false, isIgst: false }),
    id: String(index + 1),
    quantity: 1 + (index % 40) / 4,
    unit_price: (10_135 + index * 777) / 100,
    included_unit_price: (11_960 + index * 917) / 100,
    gst_rate: RATES[index % RATES.length] ?? 0,
    quantity_conversion_factor: index % 2 ? 0.25 : 0,
    discounts: index % 3 ? [] : [{ basis: 'percent' as const, value: 7.5 }],
  }));
  const times = Array.from({ length: runs }, (_, run) => {
    const tax = taxes[run % taxes.length] ?? { hasGstin: true, isIgst: false };
    const start = performance.now();
    billTotals(
      lines.map(line => recomputeLine(line, tax)),
      tax,
    );
    return performance.now() - start;
  });
  const sorted = times.toSorted((a, b) => a - b);
  return {
    lines: lineCount,
    medianMs: sorted[Math.floor(runs / 2)] ?? 0,
    slowestMs: sorted.at(-1) ?? 0,
    firstMs: times[0] ?? 0,
  };
}
