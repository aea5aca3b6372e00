import { isRecord } from '@zarvo/values/record';

// A long answer carries a tag that stands for its content. Whoever sends the tag along gets, in place of the whole:
// - status 304 where the answer would be the same,
// - status 226 with the rows that differ, where the engine still knows the rows behind the tag.

export const UNCHANGED = 304;
export const CHANGED_ROWS = 226;

export function isAnswerTag(text: string): boolean {
  return /^"[A-Za-z0-9+/=]{1,100}"$/.test(text);
}

export type ListPart = { kept: [start: number, count: number] } | { new: unknown[] };

export interface ChangedAnswer {
  /** The new answer with its lists left empty. */
  rest: unknown;
  lists: {
    /** The fields that lead to the list; none where the answer itself is one. */
    path: string[];
    parts: ListPart[];
  }[];
}

/** The new answer. Rows that stayed are the very objects that they were. */
export function applyChanges(before: unknown, { rest, lists }: ChangedAnswer): unknown {
  let answer = rest;
  for (const { path, parts } of lists) {
    // A list that is all new may have had no place before.
    const there = path.reduce(fieldOf, before);
    const old: unknown[] = Array.isArray(there) ? there : [];
    const list = parts.flatMap(part => {
      if ('new' in part) return part.new;
      const [start, count] = part.kept;
      const rows = old.slice(start, start + count);
      if (rows.length !== count) throw new Error(`Rows are missing at "${path.join('.')}".`);
      return rows;
    });
    const parent = path.slice(0, -1).reduce(fieldOf, answer);
    const name = path.at(-1);
    if (name === undefined) answer = list;
    else if (isRecord(parent)) parent[name] = list;
  }
  return answer;
}

function fieldOf(value: unknown, name: string): unknown {
  return isRecord(value) ? value[name] : undefined;
}
