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
    const old = path.reduce(fieldOf, before);
    if (!Array.isArray(old)) throw new Error(`There was no list at "${path.join('.')}".`);
    const list = parts.flatMap(part =>
      'new' in part ? part.new : old.slice(part.kept[0], part.kept[0] + part.kept[1]),
    );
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
