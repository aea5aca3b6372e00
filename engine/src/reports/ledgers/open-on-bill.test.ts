/*
 * Runs `openOnBill` over small cases and compares what stays open. Entries are days of May with
 * rupees, below zero where they stand in credit.
 */
import { expect, test } from 'vitest';
import { openOnBill } from './open-on-bill';

type Entry = [day: number, rupees: number];

/**
 * Dates are compared as text, so day 9 needs its zero to come before day 10. -99.6 becomes -9960
 * paise, 40 short of a note of -100 and so within the rupee allowed.
 */
const amounts = (entries: readonly Entry[]) =>
  entries.map(([day, rupees]) => ({ date: `2025-05-${String(day).padStart(2, '0')}`, paise: rupees * 100 }));

test.each<[string, Entry[], Entry[], number[]]>([
  [
    'one note for all that is open',
    [
      [1, -60],
      [1, -40],
    ],
    [[9, -100]],
    [],
  ],
  ['to the rupee', [[1, -99.6]], [[9, -100]], []],
  [
    'two notes together, with another between them',
    [[1, 400]],
    [
      [5, 250],
      [6, 77],
      [7, 150],
    ],
    [],
  ],
  ['a note of another amount takes nothing off', [[1, -100]], [[9, -60]], [-100]],
  ['a note that came before the bill', [[5, -100]], [[2, -100]], [-100]],
  [
    'what comes back after the note is open on the other side',
    [
      [1, -100],
      [9, 50],
    ],
    [[5, -100]],
    [50],
  ],
  [
    'what comes back before it leaves less to credit',
    [
      [1, -100],
      [4, 50],
    ],
    [[5, -50]],
    [],
  ],
  [
    'all of it came back',
    [
      [1, -100],
      [4, 100],
    ],
    [],
    [],
  ],
  [
    'one note credits once',
    [
      [1, -100],
      [8, -100],
    ],
    [[5, -100]],
    [-100],
  ],
])('%s', (_, differences, notes, expected) => {
  // With 400 open, the note of 150 leaves 250, which the first note covers; the 77 between them is
  // passed over.
  const open = openOnBill(amounts(differences), amounts(notes));
  expect(open.map(({ paise }) => paise / 100)).toEqual(expected);
});
