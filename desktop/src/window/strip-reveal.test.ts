/*
 * Runs StripReveal on a fake clock: a test sets the pointer, a key press or the shared isNeeded
 * flag, then moves time on so that the 100 ms timer begun by follow(true) makes its looks.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { StripReveal } from './strip-reveal';

let reveal: StripReveal;
let isNeeded = false;

beforeEach(() => {
  vi.useFakeTimers();
  isNeeded = false;
  reveal = new StripReveal({ barHeight: () => 32, isNeeded: () => isNeeded, changed: () => undefined });
  reveal.follow(true);
  onTestFinished(() => {
    reveal.follow(false);
    vi.useRealTimers();
  });
});

function isRevealedAfter(milliseconds: number): boolean {
  vi.advanceTimersByTime(milliseconds);
  return reveal.isRevealed;
}

test('the pointer brings the strip at the edge and keeps it a little below', () => {
  reveal.pointerAt(3);
  expect(isRevealedAfter(200)).toBe(false);
  reveal.pointerAt(2);
  expect(isRevealedAfter(100)).toBe(true);
  reveal.pointerAt(43);
  expect(isRevealedAfter(1000)).toBe(true);
  // The revealed strip reaches to 32 + 12 = 44, so 43 was inside and 44 is not. It hides 400 ms
  // after the last look that wanted it.
  reveal.pointerAt(44);
  expect(isRevealedAfter(300)).toBe(true);
  expect(isRevealedAfter(100)).toBe(false);
});

test('a tab key shows the strip for a moment, a need as long as it lasts', () => {
  reveal.keyPressed();
  // The key counts for 1500 ms, so the look at 1400 is the last that wants the strip, and the one
  // at 1800 hides it.
  expect(isRevealedAfter(1700)).toBe(true);
  expect(isRevealedAfter(200)).toBe(false);
  isNeeded = true;
  expect(isRevealedAfter(5000)).toBe(true);
  reveal.follow(false);
  expect(reveal.isRevealed).toBe(false);
});
