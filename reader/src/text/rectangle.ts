export interface Point {
  x: number;
  y: number;
}

/** A turned rectangle around a piece of text: `angle` is that of its long side, from −90° to 90°. */
export interface TextRectangle {
  centre: Point;
  width: number;
  height: number;
  /** In radians, clockwise on the picture. */
  angle: number;
}

/** The smallest turned rectangle around the points, by trying each side of their hull. */
export function smallestRectangle(points: Point[]): TextRectangle {
  const hull = convexHull(points);
  let best: TextRectangle | null = null;
  for (const [index, from] of hull.entries()) {
    const to = hull[(index + 1) % hull.length] ?? from;
    const angle = Math.atan2(to.y - from.y, to.x - from.x);
    const found = rectangleAt(hull, angle);
    if (!best || found.width * found.height < best.width * best.height) best = found;
  }
  return best ?? rectangleAt(points, 0);
}

function rectangleAt(points: Point[], angle: number): TextRectangle {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  let [left, right, top, bottom] = [Infinity, -Infinity, Infinity, -Infinity];
  for (const { x, y } of points) {
    const [along, across] = [x * cos + y * sin, y * cos - x * sin];
    left = Math.min(left, along);
    right = Math.max(right, along);
    top = Math.min(top, across);
    bottom = Math.max(bottom, across);
  }
  const [along, across] = [(left + right) / 2, (top + bottom) / 2];
  return {
    centre: { x: along * cos - across * sin, y: along * sin + across * cos },
    // Pixels have a width of their own.
    width: right - left + 1,
    height: bottom - top + 1,
    angle,
  };
}

/** Of its width: a lone digit is higher than wide, and stands upright all the same. */
const HIGHEST_DIGIT = 2.4;

/** Text runs along the long side. What is hardly longer than wide, such as a lone digit, is taken as lying level. */
export function lieLengthwise({ centre, width, height, angle }: TextRectangle): TextRectangle {
  let turned = angle;
  while (turned <= -Math.PI / 2) turned += Math.PI;
  while (turned > Math.PI / 2) turned -= Math.PI;
  const isUpright = Math.abs(turned) > Math.PI / 4;
  const isLong = Math.max(width, height) > HIGHEST_DIGIT * Math.min(width, height);
  const swaps = isLong ? height > width : isUpright;
  if (!swaps) return { centre, width, height, angle: turned };
  return {
    centre,
    width: height,
    height: width,
    angle: turned > 0 ? turned - Math.PI / 2 : turned + Math.PI / 2,
  };
}

function convexHull(points: Point[]): Point[] {
  if (points.length < 3) return points;
  const sorted = points.toSorted((a, b) => a.x - b.x || a.y - b.y);
  const half = (ordered: Point[]) => {
    const chain: Point[] = [];
    for (const point of ordered) {
      while (chain.length > 1 && turns(chain.at(-2), chain.at(-1), point) <= 0) chain.pop();
      chain.push(point);
    }
    return chain.slice(0, -1);
  };
  return [...half(sorted), ...half(sorted.toReversed())];
}

function turns(a: Point | undefined, b: Point | undefined, c: Point): number {
  return a && b ? (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x) : 0;
}
