import { median } from '../median';
import type { Picture } from './picture';
import type { TextRectangle } from './rectangle';

// The model that finds text overlooks digits that stand alone in small print, such as how many goods are free. They are
// found by their ink: a spot as high as a letter, where nothing else stands.

/** Of the light around it. */
const INK = 0.82;
/** The light is that of a square with sides of so many text heights. */
const AROUND = 2;
/** Of the height of found text, which is that of its letters with some white around them. */
const HEIGHTS = [0.4, 0.85] as const;
const WIDEST = 0.7;
/** A page with more of them is full of stains. */
const MOST = 80;

export function findLoneDigits(picture: Picture, found: TextRectangle[]): TextRectangle[] {
  const height = median(found.map(rectangle => rectangle.height));
  if (!height) return [];
  const angle = median(found.map(rectangle => rectangle.angle));
  const ink = inkOf(picture, Math.round(AROUND * height));
  hide(ink, picture, found);
  const [xs, ys] = [found.map(({ centre }) => centre.x), found.map(({ centre }) => centre.y)];
  const page = {
    left: Math.min(...xs),
    right: Math.max(...xs),
    top: Math.min(...ys),
    bottom: Math.max(...ys),
  };
  const spots = spotsIn(ink, picture).filter(({ left, right, top, bottom }) => {
    const [wide, high] = [right - left + 1, bottom - top + 1];
    if (left < page.left || right > page.right || top < page.top || bottom > page.bottom) return false;
    return high >= HEIGHTS[0] * height && high <= HEIGHTS[1] * height && wide <= WIDEST * height;
  });
  if (spots.length > MOST) return [];
  return spots.map(({ left, right, top, bottom }) => ({
    centre: { x: (left + right + 1) / 2, y: (top + bottom + 1) / 2 },
    width: height,
    height,
    angle,
  }));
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
