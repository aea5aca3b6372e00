import type { ListOutline } from './answer-outline';

/** What is longer than this part of the whole answer is no quicker. */
const LONGEST = 0.5;

/**
 * What a page needs that has the answer `before`, as JSON text of a `ChangedAnswer`; nothing where the whole answer is
 * as short.
 */
export function changedRows(
  before: readonly ListOutline[],
  after: readonly ListOutline[],
  json: Uint8Array,
  longest = LONGEST,
): Buffer | null {
  const pieces: Uint8Array[] = [];
  let bytes = 0;
  const add = (piece: Uint8Array) => {
    pieces.push(piece);
    bytes += piece.byteLength;
  };
  const write = (text: string) => add(Buffer.from(text));

  write('{"rest":');
  let at = 0;
  for (const { start, ends } of after) {
    add(json.subarray(at, start));
    at = ends.at(-1) ?? start;
  }
  add(json.subarray(at));

  write(',"lists":[');
  for (const [place, list] of after.entries()) {
    write(`${place ? ',' : ''}{"path":${JSON.stringify(list.path)},"parts":[`);
    for (const [index, part] of partsOf(list, findList(before, list.path)).entries()) {
      if (index) write(',');
      if (part.oldStart !== null) {
        write(`{"kept":[${part.oldStart},${part.end - part.start}]}`);
        continue;
      }
      write('{"new":[');
      add(json.subarray(rowStart(list, part.start), list.ends[part.end - 1]));
      write(']}');
      if (bytes > json.byteLength * longest) return null;
    }
    write(']}');
  }
  write(']}');
  return bytes > json.byteLength * longest ? null : Buffer.concat(pieces);
}

function findList(lists: readonly ListOutline[], path: string[]): ListOutline | undefined {
  // Of a name that stands there twice, pages see the last.
  return lists.findLast(list => list.path.join('\n') === path.join('\n'));
}

function rowStart({ start, ends }: ListOutline, row: number): number {
  const before = ends[row - 1];
  return before === undefined ? start : before + 1;
}

/** Rows that follow each other in the new list, from `start` to before `end`. */
interface RowRun {
  start: number;
  end: number;
  /** Where they stood before; null for new ones. */
  oldStart: number | null;
}

function partsOf({ digests }: ListOutline, old: ListOutline | undefined): RowRun[] {
  const runs: RowRun[] = [];
  let places: Map<string, number> | null = null;
  /** Mostly the row after the one before. */
  let next = 0;
  for (const [row, digest] of digests.entries()) {
    if (old && old.digests[next] !== digest) {
      places ??= new Map(old.digests.map((known, place) => [known, place]));
    }
    const oldRow = (old?.digests[next] === digest ? next : places?.get(digest)) ?? null;
    const run = runs.at(-1);
    const expected = run && run.oldStart !== null ? run.oldStart + row - run.start : null;
    if (run && oldRow === expected) run.end = row + 1;
    else runs.push({ start: row, end: row + 1, oldStart: oldRow });
    if (oldRow !== null) next = oldRow + 1;
  }
  return runs;
}
