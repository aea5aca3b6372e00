import { useRef } from 'react';

/** Letters typed closer together than this belong to one text. */
const JUMP_WINDOW_MS = 900;

interface TypeAhead {
  /** Whether the last letter came so shortly before that the text goes on. */
  isTyping: (now: number) => boolean;
  /** The place of the row that the text with this character leads to; -1 without one. */
  find: (character: string, now: number) => number;
}

export function useTypeAhead<Row>(
  rows: readonly Row[],
  current: number,
  textOf: ((row: Row) => string) | undefined,
): TypeAhead {
  const typed = useRef({ text: '', at: Number.NEGATIVE_INFINITY });
  const isTyping = (now: number) => typed.current.text !== '' && now - typed.current.at <= JUMP_WINDOW_MS;
  return {
    isTyping,
    find: (character, now) => {
      const text = (isTyping(now) ? typed.current.text : '') + character.toLowerCase();
      typed.current = { text, at: now };
      // A first letter leads on from the current row, further ones may keep it.
      return textOf ? findFrom(rows, text.length === 1 ? current + 1 : current, textOf, text) : -1;
    },
  };
}

function findFrom<Row>(
  rows: readonly Row[],
  start: number,
  textOf: (row: Row) => string,
  text: string,
): number {
  const matches = (row: Row) => textOf(row).slice(0, text.length).toLowerCase() === text;
  for (let step = 0; step < rows.length; step += 1) {
    const index = (start + step) % rows.length;
    const row = rows[index];
    if (row !== undefined && matches(row)) return index;
  }
  return -1;
}
