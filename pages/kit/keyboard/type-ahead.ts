/** Letters typed closer together than this belong to one text. */
const JUMP_WINDOW_MS = 900;

/** Finds the row of a list that typed letters lead to. */
export class TypeAhead {
  #text = '';
  #typedAt = Number.NEGATIVE_INFINITY;

  /** Whether a character typed now belongs to the text of an earlier one. */
  static goesOn(typedAt: number, now: number): boolean {
    return now - typedAt <= JUMP_WINDOW_MS;
  }

  isTyping(now: number): boolean {
    return this.#text !== '' && TypeAhead.goesOn(this.#typedAt, now);
  }

  /** The place of the row that the text with this character leads to; -1 without one. */
  find<Row>(
    character: string,
    now: number,
    rows: readonly Row[],
    current: number,
    textOf: (row: Row) => string,
  ): number {
    this.#text = (this.isTyping(now) ? this.#text : '') + character.toLowerCase();
    this.#typedAt = now;
    const text = this.#text;
    // A first letter leads on from the current row; with further ones that row may stay.
    const start = text.length === 1 ? current + 1 : Math.max(0, current);
    const whole = findFrom(rows, start, row => textOf(row).toLowerCase() === text);
    return whole >= 0
      ? whole
      : findFrom(rows, start, row => textOf(row).slice(0, text.length).toLowerCase() === text);
  }
}

function findFrom<Row>(rows: readonly Row[], start: number, matches: (row: Row) => boolean): number {
  for (let step = 0; step < rows.length; step += 1) {
    const index = (start + step) % rows.length;
    const row = rows[index];
    if (row !== undefined && matches(row)) return index;
  }
  return -1;
}
