/**
 * The rates that the tax office's portal takes, in percent, rising, each with the goods that bear it. All books and
 * screens offer a rate as soon as it is added here, and photographed bills are read with it.
 */
const RATES: [percent: number, goods: 'of the trade' | 'others' | 'rare'][] = [
  [0, 'of the trade'],
  [0.1, 'rare'],
  [0.25, 'others'],
  [1, 'rare'],
  [1.5, 'rare'],
  [3, 'others'],
  [5, 'of the trade'],
  [6, 'rare'],
  [7.5, 'rare'],
  [12, 'of the trade'],
  [18, 'of the trade'],
  [28, 'of the trade'],
  [40, 'others'],
];

export const GST_RATES = RATES.map(([percent]) => percent);

/** Why a rate is refused that isn't among those of the books. */
export function unknownRateProblem(rate: number): string {
  return `GST ${rate}% is not a rate the books post.`;
}

/**
 * Those that a photo may be read with. Bills also print half of a rate, as CGST or SGST alone: what reads 1.5 or 6 is
 * half of 3 or 12. The other rare ones would only make more readings possible, of which none is sure.
 */
export const PRINTED_GST_RATES = RATES.filter(([, goods]) => goods !== 'rare').map(([percent]) => percent);

/** Those that are tried first where a photo tells the tax of a bill, but no rate. */
export const TRADE_GST_RATES = RATES.filter(([, goods]) => goods === 'of the trade').map(
  ([percent]) => percent,
);
