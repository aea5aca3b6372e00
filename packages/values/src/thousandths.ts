declare const counted: unique symbol;

/**
 * A quantity that travels in thousandths of a unit, since whole numbers add up without a tail. It is a number, but none
 * to the compiler: whole units don't fit in its place, nor does it fit in theirs.
 */
export interface Thousandths {
  readonly [counted]: 'thousandths';
}

export function thousandths(count: number): Thousandths {
  return count as unknown as Thousandths;
}

/** The bare number, for what adds up before it shows units; 0 where a list ends before. */
export function countThousandths(quantity: Thousandths | undefined): number {
  return quantity === undefined ? 0 : (quantity as unknown as number);
}

export function wholeUnits(quantity: Thousandths | undefined): number {
  return countThousandths(quantity) / 1000;
}
