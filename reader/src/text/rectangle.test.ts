/*
 * Checks that text is laid along its long side, while a shape of 26 by 13, only twice as long as
 * wide, is set upright by its angle instead.
 */
import { expect, test } from 'vitest';
import { lieLengthwise } from './rectangle';

const centre = { x: 0, y: 0 };

test.each([
  ['a lone digit, which is higher than wide', { width: 13, height: 26, angle: 0 }, { width: 13, angle: 0 }],
  ['the same found by its side', { width: 26, height: 13, angle: Math.PI / 2 }, { width: 13, angle: 0 }],
  ['a line of text', { width: 200, height: 26, angle: 0.1 }, { width: 200, angle: 0.1 }],
  ['one that runs upwards', { width: 26, height: 200, angle: 0 }, { width: 200, angle: Math.PI / 2 }],
])('%s is read as it stands', (_, found, { width, angle }) => {
  const lying = lieLengthwise({ centre, ...found });
  expect(lying.width).toBe(width);
  // Without its sign, since −90° and 90° are the same direction for a line.
  expect(Math.abs(lying.angle)).toBeCloseTo(angle);
});
