import { median } from '../median';
import type { PlacedWord } from '../page/level';
import { lineText, type TextLine, textLines } from '../page/text-lines';
import { freeGoodsBelow, takeFreeGoods } from './free-goods';
import { takeRemarks } from './remarks';

// Names run over several lines, and their rows' figures stand beside the first of them, the middle or the last one.
// Whatever is nearest may belong to the next row. So the lines are shared out over the whole table, in their order.

/** Which line of a cell stands beside the figures of its row. */
const HANGING = ['first', 'middle', 'last'] as const;

// What a way to share them out costs, in heights of the letters that a name stands off its figures.
const ROW_WITHOUT_NAME = 3;
const LINE_LEFT_OUT = 1.2;
const LINE_ABOVE = 0.6;
/** For lines of one cell that stand further apart than usual. */
const APART = 4;

/** Of the usual distance of two lines: from here on they aren't as near as lines of one cell. */
const USUAL = 1.08;
const NEAR = 1.3;
const NOT_ONE_CELL = 1.45;
const MOST_LINES = 10;

/** The lines of each row's name; `figures` are the heights at which the rows' figures stand. */
export function nameCells(words: PlacedWord[], figures: number[]): TextLine[][] {
  const lines = textLines(words);
  // Beside figures of its own, "Bonus 5" is a name.
  const isUnder = ({ y, height }: TextLine) => !figures.some(other => Math.abs(y - other) < height / 2);
  const areRemarks = lines.map(
    line => isRemark(line) || (freeGoodsBelow(lineText(line)) > 0 && isUnder(line)),
  );
  const names = {
    lines,
    areRemarks,
    figures,
    gaps: gapsOf(lines, areRemarks),
    height: median(lines.map(({ height }) => height)) || 1,
  };
  const [best] = HANGING.map(hanging => shareOut(names, hanging)).sort((a, b) => a.cost - b.cost);
  return best?.cells ?? [];
}

/** To the line above, in usual distances of two lines of one name. */
function gapsOf(lines: TextLine[], areRemarks: boolean[]): number[] {
  const gaps = lines.map((line, index) => {
    const above = lines[index - 1];
    return above ? (2 * (line.y - above.y)) / (above.height + line.height) : 0;
  });
  const likely = gaps.filter(gap => gap > 0.6).sort((a, b) => a - b);
  // Small print has smaller distances, and a line that was placed badly smaller ones still.
  const usual = likely[Math.floor(likely.length / 8)] ?? 1;
  return gaps.map((gap, index) => (areRemarks[index] ? Math.min(1, gap / usual) : gap / usual));
}

const PACK = /^\d+(\.\d+)? ?(kgs?|gms?|ml|l|lt?rs?|pcs?|nos)\W*$/i;

/** Such as "Batch: KL104", "Free: 2" or "45 KG" alone, which belongs to the name over it. */
function isRemark(line: TextLine): boolean {
  const text = lineText(line);
  return PACK.test(text) || takeRemarks(takeFreeGoods(text).rest).rest === '';
}

interface Names {
  lines: TextLine[];
  areRemarks: boolean[];
  figures: number[];
  gaps: number[];
  height: number;
}

/** The cheapest way to give the rows so far the lines before `end`; the last row has those from `from` to `to`. */
interface Shared {
  cost: number;
  from: number;
  to: number;
}

function shareOut(names: Names, hanging: (typeof HANGING)[number]): { cost: number; cells: TextLine[][] } {
  const { lines, figures, gaps } = names;
  const ends = Array.from({ length: lines.length + 1 }, (_, end) => end);
  const steps: Shared[][] = [ends.map(end => ({ cost: end * LINE_ABOVE, from: 0, to: 0 }))];
  for (const figure of figures) {
    const before = steps.at(-1) ?? [];
    const here: Shared[] = [];
    for (const end of ends) {
      const leftOut = here.at(-1);
      const choices = [{ cost: costAt(before, end) + ROW_WITHOUT_NAME, from: end, to: end }];
      for (let from = Math.max(0, end - MOST_LINES); from < end; from++)
        choices.push({
          cost: costAt(before, from) + costOfCell(names, hanging, figure, from, end),
          from,
          to: end,
        });
      if (leftOut) choices.push({ ...leftOut, cost: leftOut.cost + LINE_LEFT_OUT });
      here.push(choices.reduce((best, choice) => (choice.cost < best.cost ? choice : best)));
    }
    steps.push(here);
  }
  const costs = ends.map(end => costAt(steps.at(-1) ?? [], end) + LINE_LEFT_OUT * countNear(gaps.slice(end)));
  const cost = Math.min(...costs);
  return { cost, cells: cellsUpTo(costs.indexOf(cost), steps.slice(1), lines) };
}

/** What stands under the last name is left out for nothing, unless it's as near as a next line would be. */
function countNear(gaps: number[]): number {
  const end = gaps.findIndex(gap => gap >= NEAR);
  return end < 0 ? gaps.length : end;
}

function costAt(step: Shared[], end: number): number {
  return step[end]?.cost ?? Number.POSITIVE_INFINITY;
}

function costOfCell(
  { lines, areRemarks, gaps, height }: Names,
  hanging: (typeof HANGING)[number],
  figure: number,
  from: number,
  to: number,
): number {
  const [first, last] = [lines[from]?.y ?? 0, lines[to - 1]?.y ?? 0];
  const beside = { first, middle: (first + last) / 2, last }[hanging];
  const inside = gaps.slice(from + 1, to);
  if (inside.some(gap => gap > NOT_ONE_CELL)) return Number.POSITIVE_INFINITY;
  const apart = inside.reduce((sum, gap) => sum + Math.max(0, gap - USUAL), 0);
  const nameless = areRemarks[from] ? ROW_WITHOUT_NAME : 0;
  return Math.abs(beside - figure) / height + APART * apart + nameless;
}

/** Back from the last row to the first. */
function cellsUpTo(end: number, steps: Shared[][], lines: TextLine[]): TextLine[][] {
  const cells: TextLine[][] = [];
  let before = end;
  for (const step of steps.toReversed()) {
    const { from, to } = step[before] ?? { from: 0, to: 0 };
    cells.unshift(lines.slice(from, to));
    before = from;
  }
  return cells;
}
