// Reports round a half upwards, below zero too: −0.125 becomes −0.12. Bills have a rule of their own.

export function toPaise(rupees: number): number {
  return Math.round(rupees * 100);
}

export function roundToPaise(rupees: number): number {
  return toPaise(rupees) / 100;
}

/** Keeps sums of quantities free of the tail that adding binary fractions leaves. */
export function roundSixDecimals(figure: number): number {
  return Math.round(figure * 1_000_000) / 1_000_000;
}

/**
 * Tonnes to the kilogram, as paper prints them, where a half counts as a whole below zero, too: an inspector adds up what
 * he reads.
 */
export function roundToKilograms(tonnes: number): number {
  return (Math.sign(tonnes) * Math.round(roundSixDecimals(Math.abs(tonnes) * 1000))) / 1000 + 0;
}
