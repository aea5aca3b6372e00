import { expect, test } from 'vitest';
import { reportSections } from './report-sections';
import type { TableRow } from './report-table';

/** "H" is a heading, "h" one within its lines, "-" a line, "T" a total below lines. */
function rowsOf(letters: string): TableRow[] {
  const common = { breakBefore: false, isContinued: false };
  return [...letters].map(letter => {
    if (letter === 'H' || letter === 'h') {
      return { kind: 'heading', label: letter, isWithin: letter === 'h', ...common };
    }
    if (letter === 'T') return { kind: 'group', label: letter, values: [], closes: true, ...common };
    return { kind: 'line', values: [letter], details: null, breakBefore: false };
  });
}

test.each([
  ['H--TH-', 'H--T H-'],
  // A company's heading over those of its items has no lines to go on with.
  ['HH--H-', '(H) H-- H-'],
  ['--H-', '(--) H-'],
  // Of a party's companies, pages in their middle name the party.
  ['Hh--Th-TTHh-', 'Hh--Th-TT Hh-'],
  ['', ''],
])('the rows %s stand as %s', (letters, expected) => {
  const sections = reportSections(rowsOf(letters)).map(({ start, heading, pieces }) => {
    const text = letters.slice(start, start + pieces.flat().length + (heading ? 1 : 0));
    return heading ? text : `(${text})`;
  });
  expect(sections.join(' ')).toBe(expected);
});
