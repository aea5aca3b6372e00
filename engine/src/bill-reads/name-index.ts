const SIGNS = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ';
const PAIRS = SIGNS.length ** 2;
/** Photos don't tell these apart. */
const READ_AS: Readonly<Record<string, string>> = { O: '0', I: '1', L: '1', S: '5', B: '8' };
const NO_SIGN = -1;

/** The same for names in capitals that two photos show alike. */
export function asPhotographed(name: string): string {
  return name.replace(/[OILSB]/g, letter => READ_AS[letter] ?? letter);
}

/** The place of each character among the signs. */
const PLACES = Int8Array.from({ length: 128 }, (_, code) => {
  const sign = String.fromCharCode(code).toUpperCase();
  return SIGNS.indexOf(READ_AS[sign] ?? sign);
});

/** Finds names that are spelled alike among thousands, by the pairs of letters and digits that they share. */
export class NameIndex<Entry> {
  readonly #entries: Entry[] = [];
  readonly #pairCounts: number[] = [];
  readonly #weights: number[] = [];
  /** The entries that have each pair. */
  readonly #holders: number[][] = Array.from({ length: PAIRS }, () => []);

  add(name: string, entry: Entry, weight = 1): void {
    const pairs = pairsOf(name);
    for (const pair of pairs) this.#holders[pair]?.push(this.#entries.length);
    this.#entries.push(entry);
    this.#pairCounts.push(pairs.size);
    this.#weights.push(weight);
  }

  /** The likest first; 1 for the same letters. What a printed name says beside the product counts less against it. */
  near(name: string, least: number, most: number): { entry: Entry; likeness: number }[] {
    const pairs = pairsOf(name);
    const shared = new Uint16Array(this.#entries.length);
    for (const pair of pairs) {
      for (const holder of this.#holders[pair] ?? []) shared[holder] = (shared[holder] ?? 0) + 1;
    }
    const found: { entry: Entry; likeness: number }[] = [];
    for (const [index, entry] of this.#entries.entries()) {
      const count = shared[index] ?? 0;
      if (count === 0) continue;
      const ofBoth = (0.6 * count) / (this.#pairCounts[index] ?? 1) + (0.4 * count) / pairs.size;
      const likeness = ofBoth * (this.#weights[index] ?? 1);
      if (likeness >= least) found.push({ entry, likeness });
    }
    return found.sort((a, b) => b.likeness - a.likeness).slice(0, most);
  }
}

function pairsOf(name: string): Set<number> {
  const pairs = new Set<number>();
  let before = NO_SIGN;
  for (let index = 0; index < name.length; index++) {
    const sign = signOf(name.charCodeAt(index));
    if (sign === NO_SIGN) continue;
    if (before !== NO_SIGN) pairs.add(before * SIGNS.length + sign);
    before = sign;
  }
  return pairs;
}

function signOf(code: number): number {
  return PLACES[code] ?? NO_SIGN;
}
