interface Clocks {
  /** Somebody may set it. */
  wall(): number;
  /** On some systems it stands still while the computer sleeps. */
  steady(): number;
}

const CLOCKS: Clocks = { wall: () => Date.now(), steady: () => performance.now() };

/** Tells how many milliseconds have gone by since, as the clock says that has moved further. */
export function startStopwatch({ wall, steady }: Clocks = CLOCKS): () => number {
  const [wallStart, steadyStart] = [wall(), steady()];
  return () => Math.max(wall() - wallStart, steady() - steadyStart);
}
