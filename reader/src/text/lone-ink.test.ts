import { expect, test } from 'vitest';
import { findLoneInk } from './lone-ink';
import type { Picture } from './picture';
import { readUpright } from './upright';

/** White paper with black boxes. */
function draw(...boxes: { x: number; y: number; width: number; height: number }[]): Picture {
  const picture = { width: 400, height: 200, rgb: new Uint8Array(400 * 200 * 3).fill(230) };
  for (const { x, y, width, height } of boxes) {
    for (let row = y; row < y + height; row++)
      picture.rgb.fill(40, (row * 400 + x) * 3, (row * 400 + x + width) * 3);
  }
  return picture;
}

test('a digit that stands alone is found; ruled lines, specks and known text are not', () => {
  const digit = { x: 200, y: 94, width: 4, height: 12 };
  const known = { x: 60, y: 94, width: 4, height: 12 };
  const picture = draw(
    digit,
    known,
    { x: 250, y: 20, width: 2, height: 160 },
    { x: 300, y: 100, width: 3, height: 3 },
  );
  const found = [30, 60, 350].map(x => ({
    centre: { x, y: x === 60 ? 100 : x / 2 },
    width: 30,
    height: 20,
    angle: 0,
  }));
  expect(findLoneInk(picture, found).digits).toEqual([
    { centre: { x: 202, y: 100 }, width: 20, height: 20, angle: 0 },
  ]);
});

test('a tick of the pen is found though it crosses a ruled line, which is none', () => {
  const tick = Array.from({ length: 24 }, (_, step) => ({
    x: 200 + step,
    y: 108 - step,
    width: 3,
    height: 3,
  }));
  const rule = { x: 40, y: 98, width: 300, height: 2 };
  const found = [30, 60, 350].map(x => ({ centre: { x, y: x / 2 }, width: 30, height: 20, angle: 0 }));
  const { digits, marks } = findLoneInk(draw(rule, ...tick), found);
  expect(digits).toEqual([]);
  expect(marks.length).toBeGreaterThan(0);
  for (const { centre } of marks) expect(Math.hypot(centre.x - 212, centre.y - 98)).toBeLessThan(20);
  expect(findLoneInk(draw(rule), found)).toEqual({ digits: [], marks: [] });
});

test('a lone 1 that was taken for text that stands upright is read as it lies', async () => {
  const picture = draw({ x: 200, y: 94, width: 4, height: 12 });
  const standing = { centre: { x: 202, y: 100 }, width: 16, height: 8, angle: Math.PI / 2 };
  const lines = [30, 60, 350].map(x => ({ centre: { x, y: x / 2 }, width: 60, height: 20, angle: 0 }));
  const character = { text: '1', certainty: 1, other: '', twin: 0, blank: 0, place: 0.5 };
  const pieces = await readUpright(
    {
      find: async () => [...lines, standing],
      read: async (_, rectangles) => rectangles.map(at => ({ at, characters: at.angle ? [] : [character] })),
    },
    picture,
  );
  expect(pieces.at(-1)).toEqual({
    at: { ...standing, width: 20, height: 20, angle: 0 },
    characters: [character],
  });
});
