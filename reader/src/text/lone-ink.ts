import { median } from '../median';
import type { Picture } from './picture';
import type { TextRectangle } from './rectangle';

// The model that finds text overlooks digits that stand alone in small print, such as how many goods are free. They are
// found by their ink: a spot as high as a letter, where nothing else stands. Larger spots are marks of a pen.

/** Of the light around it. */
const INK = 0.82;
/** The light is that of a square with sides of so many text heights. */
const AROUND = 2;

/** How large a spot is, from and to, in heights of found text: that is the height of letters with some white around. */
interface Sizes {
  high: readonly [number, number];
  wide: readonly [number, number];
}
const DIGIT: Sizes = { high: [0.4, 0.85], wide: [0, 0.7] };
const MARK: Sizes = { high: [0.3, 2.5], wide: [0.3, 2.5] };
/** A page with more of them is full of stains. */
const MOST = 80;

interface LoneInk {
  digits: TextRectangle[];
  /** Such as the ticks of whoever unpacked the goods: what is printed under them can't be read. */
  marks: TextRectangle[];
}

export function findLoneInk(picture: Picture, found: TextRectangle[]): LoneInk {
  const height = median(found.map(rectangle => rectangle.height));
  if (!height) return { digits: [], marks: [] };
  const angle = median(found.map(rectangle => rectangle.angle));
  const ink = inkOf(picture, Math.round(AROUND * height));
  hide(ink, picture, found);
  const unruled = withoutRules(ink, picture, { height, angle });
  const [xs, ys] = [found.map(({ centre }) => centre.x), found.map(({ centre }) => centre.y)];
  const page = {
    left: Math.min(...xs),
    right: Math.max(...xs),
    top: Math.min(...ys),
    bottom: Math.max(...ys),
  };
  const spotsOf = (left: Uint8Array, { high, wide }: Sizes) => {
    const isBetween = (size: number, [least, most]: readonly [number, number]) =>
      size >= least * height && size <= most * height;
    return spotsIn(left, picture).filter(
      spot =>
        isInside(spot, page) &&
        isBetween(spot.bottom - spot.top + 1, high) &&
        isBetween(spot.right - spot.left + 1, wide),
    );
  };
  const around = (spots: Spot[]) =>
    (spots.length > MOST ? [] : spots).map(({ left, right, top, bottom }) => ({
      centre: { x: (left + right + 1) / 2, y: (top + bottom + 1) / 2 },
      width: height,
      height,
      angle,
    }));
  const digits = spotsOf(ink, DIGIT);
  const isPartOfDigit = (spot: Spot) => digits.some(digit => isInside(spot, digit));
  return {
    digits: around(digits),
    marks: around(spotsOf(unruled, MARK).filter(spot => !isPartOfDigit(spot))),
  };
}

function isInside(spot: Spot, around: Spot): boolean {
  const { left, right, top, bottom } = around;
  return spot.left >= left && spot.right <= right && spot.top >= top && spot.bottom <= bottom;
}

/** On a ruled line there is ink this far to both sides, in heights of found text, but for one place at most. */
const ALONG = [-1, 1, -0.75, 0.75, -0.5, 0.5];
/** Lines lean a little otherwise than the text where a page was held at a slant; in pixels. */
const ASIDE = [0, -1, 1, -2, 2];

/** The ink but for ruled lines, which the strokes of a pen cross. */
function withoutRules(
  ink: Uint8Array,
  { width }: Picture,
  { height, angle }: Pick<TextRectangle, 'height' | 'angle'>,
): Uint8Array {
  // Steps from a pixel to those that would be ruled, too: this is asked of each pixel with ink.
  const towards = (x: number, y: number) =>
    Int32Array.from(
      ALONG.flatMap(part =>
        ASIDE.map(aside => [part * height * x - aside * y, part * height * y + aside * x]),
      ),
      ([right = 0, below = 0]) => Math.round(below) * width + Math.round(right),
    );
  const isRuled = (place: number, steps: Int32Array) => {
    let missing = 0;
    for (let part = 0; part < steps.length && missing < 2; part += ASIDE.length) {
      let isInk = false;
      for (let step = part; step < part + ASIDE.length && !isInk; step++)
        isInk = ink[place + (steps[step] ?? 0)] === 1;
      if (!isInk) missing++;
    }
    return missing < 2;
  };
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const [across, down] = [towards(cos, sin), towards(-sin, cos)];
  const left = new Uint8Array(ink);
  for (let place = ink.indexOf(1); place >= 0; place = ink.indexOf(1, place + 1)) {
    if (isRuled(place, across) || isRuled(place, down)) left[place] = 0;
  }
  return left;
}

/** 1 where the page is darker than around. */
function inkOf({ width, height, rgb }: Picture, reach: number): Uint8Array {
  // Sums of all that stands above and left of a place: any square's mean then takes four of them.
  const sums = new Float64Array((width + 1) * (height + 1));
  for (let y = 0; y < height; y++) {
    let row = 0;
    for (let x = 0; x < width; x++) {
      row += rgb[(y * width + x) * 3 + 1] ?? 0;
      sums[(y + 1) * (width + 1) + x + 1] = (sums[y * (width + 1) + x + 1] ?? 0) + row;
    }
  }
  const ink = new Uint8Array(width * height);
  for (let y = 0; y < height; y++) {
    const [top, bottom] = [Math.max(0, y - reach) * (width + 1), Math.min(height, y + reach) * (width + 1)];
    for (let x = 0; x < width; x++) {
      const [left, right] = [Math.max(0, x - reach), Math.min(width, x + reach)];
      const sum =
        (sums[bottom + right] ?? 0) -
        (sums[top + right] ?? 0) -
        (sums[bottom + left] ?? 0) +
        (sums[top + left] ?? 0);
      const mean = sum / (((bottom - top) / (width + 1)) * (right - left));
      if ((rgb[(y * width + x) * 3 + 1] ?? 0) < INK * mean) ink[y * width + x] = 1;
    }
  }
  return ink;
}

/** Leaves only what no found text has. */
function hide(ink: Uint8Array, picture: Picture, found: TextRectangle[]): void {
  for (const { centre, width, height, angle } of found) {
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    const reach = Math.abs(width * sin) / 2 + Math.abs(height * cos) / 2;
    const side = Math.abs(width * cos) / 2 + Math.abs(height * sin) / 2;
    for (
      let y = Math.max(0, Math.floor(centre.y - reach));
      y <= Math.min(picture.height - 1, centre.y + reach);
      y++
    ) {
      for (
        let x = Math.max(0, Math.floor(centre.x - side));
        x <= Math.min(picture.width - 1, centre.x + side);
        x++
      ) {
        const [right, below] = [x - centre.x, y - centre.y];
        const isInside =
          Math.abs(right * cos + below * sin) <= width / 2 &&
          Math.abs(below * cos - right * sin) <= height / 2;
        if (isInside) ink[y * picture.width + x] = 0;
      }
    }
  }
}

interface Spot {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

/** What hangs together; it's taken away on the way. */
function spotsIn(ink: Uint8Array, { width, height }: Picture): Spot[] {
  const waiting = new Int32Array(ink.length);
  const spots: Spot[] = [];
  for (let start = ink.indexOf(1); start >= 0; start = ink.indexOf(1, start)) {
    const spot = { left: width, right: 0, top: height, bottom: 0 };
    let [first, last] = [0, 1];
    waiting[0] = start;
    ink[start] = 0;
    while (first < last) {
      const place = waiting[first++] ?? 0;
      const [x, y] = [place % width, Math.floor(place / width)];
      spot.left = Math.min(spot.left, x);
      spot.right = Math.max(spot.right, x);
      spot.top = Math.min(spot.top, y);
      spot.bottom = Math.max(spot.bottom, y);
      for (let nextY = Math.max(0, y - 1); nextY <= Math.min(height - 1, y + 1); nextY++) {
        for (let nextX = Math.max(0, x - 1); nextX <= Math.min(width - 1, x + 1); nextX++) {
          const next = nextY * width + nextX;
          if (!ink[next]) continue;
          ink[next] = 0;
          waiting[last++] = next;
        }
      }
    }
    spots.push(spot);
  }
  return spots;
}
