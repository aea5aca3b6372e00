/** The middle of some runs, in milliseconds: neither the first nor one that was held up. */
export function median(work: () => unknown, times = 15): number {
  const spans = Array.from({ length: times }, () => {
    const start = performance.now();
    work();
    return performance.now() - start;
  });
  return spans.sort((a, b) => a - b)[Math.floor(times / 2)] ?? 0;
}

/** Prints what something took, what it can't be faster than, and how many times as long that is. */
export function report(name: string, span: number, bound: number): void {
  const figure = (ms: number) => `${ms.toFixed(1)} ms`.padStart(10);
  console.log(`${name.padEnd(36)}${figure(span)}${figure(bound)}${(span / bound).toFixed(2).padStart(7)}`);
}
