import { type InferenceSession, Tensor } from 'onnxruntime-node';
import type { Picture } from './picture';
import { lieLengthwise, type Point, smallestRectangle, type TextRectangle } from './rectangle';

const MEAN = [0.485, 0.456, 0.406];
const SPREAD = [0.229, 0.224, 0.225];
/** Both sides must be a multiple of this. */
const STEP = 32;
const TEXT_FROM = 0.3;
const MEAN_FROM = 0.5;
/** The model marks the middle of the text; the letters reach further by this part of area ÷ perimeter. */
const GROWTH = 1.6;
const SMALLEST_SIDE = 3;

/** Where text stands on the picture. */
export async function findText(model: InferenceSession, picture: Picture): Promise<TextRectangle[]> {
  const width = Math.max(STEP, Math.round(picture.width / STEP) * STEP);
  const height = Math.max(STEP, Math.round(picture.height / STEP) * STEP);
  const input = new Tensor('float32', normalised(picture, width, height), [1, 3, height, width]);
  const output = await model.run({ [model.inputNames[0] ?? '']: input });
  const map = output[model.outputNames[0] ?? '']?.data ?? new Float32Array();
  const [scaleX, scaleY] = [picture.width / width, picture.height / height];
  return findIslands(map, width, height).flatMap(edge => {
    const found = smallestRectangle(edge.map(({ x, y }) => ({ x: x * scaleX, y: y * scaleY })));
    if (Math.min(found.width, found.height) < SMALLEST_SIDE) return [];
    const growth = (found.width * found.height * GROWTH) / (2 * (found.width + found.height));
    return [lieLengthwise({ ...found, width: found.width + 2 * growth, height: found.height + 2 * growth })];
  });
}

/** Plane after plane, blue first, as the model learned it; sides are rounded by repeating or leaving out a pixel. */
function normalised({ width, height, rgb }: Picture, newWidth: number, newHeight: number): Float32Array {
  const plane = newWidth * newHeight;
  const values = new Float32Array(plane * 3);
  const columns = Array.from({ length: newWidth }, (_, x) =>
    Math.min(width - 1, Math.floor(((x + 0.5) * width) / newWidth)),
  );
  for (let channel = 0; channel < 3; channel++) {
    const [mean = 0, spread = 1] = [MEAN[channel], SPREAD[channel]];
    const scaled = Float32Array.from({ length: 256 }, (_, byte) => (byte / 255 - mean) / spread);
    for (let y = 0; y < newHeight; y++) {
      const row = Math.min(height - 1, Math.floor(((y + 0.5) * height) / newHeight)) * width;
      const start = channel * plane + y * newWidth;
      for (let x = 0; x < newWidth; x++) {
        values[start + x] = scaled[rgb[(row + (columns[x] ?? 0)) * 3 + 2 - channel] ?? 0] ?? 0;
      }
    }
  }
  return values;
}

/** Where the map hangs together and is sure enough; of each island the two ends of every row. */
function findIslands(map: Float32Array, width: number, height: number): Point[][] {
  const seen = new Uint8Array(map.length);
  const waiting = new Int32Array(map.length);
  const islands: Point[][] = [];
  for (let start = 0; start < map.length; start++) {
    if (seen[start] || (map[start] ?? 0) <= TEXT_FROM) continue;
    const rows = new Map<number, { left: number; right: number }>();
    let [first, last, sum] = [0, 1, 0];
    seen[start] = 1;
    waiting[0] = start;
    while (first < last) {
      const place = waiting[first++] ?? 0;
      const [x, y] = [place % width, Math.floor(place / width)];
      sum += map[place] ?? 0;
      const row = rows.get(y);
      if (row) {
        row.left = Math.min(row.left, x);
        row.right = Math.max(row.right, x);
      } else rows.set(y, { left: x, right: x });
      for (let nextY = Math.max(0, y - 1); nextY <= Math.min(height - 1, y + 1); nextY++) {
        for (let nextX = Math.max(0, x - 1); nextX <= Math.min(width - 1, x + 1); nextX++) {
          const next = nextY * width + nextX;
          if (seen[next] || (map[next] ?? 0) <= TEXT_FROM) continue;
          seen[next] = 1;
          waiting[last++] = next;
        }
      }
    }
    if (sum / last < MEAN_FROM) continue;
    islands.push(
      [...rows].flatMap(([y, { left, right }]) => [
        { x: left, y },
        { x: right, y },
      ]),
    );
  }
  return islands;
}
