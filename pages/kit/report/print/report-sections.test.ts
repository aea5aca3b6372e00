import { expect, test } from 'vitest';
import { type ReportPart, reportParts } from './report-sections';
import type { TableRow } from './report-table';

/** Each figure is a row, which belongs to the last smaller one before it. */
function rowsOf(depths: string): TableRow[] {
  return [...depths].map(depth => ({
    kind: 'line',
    values: [depth],
    details: null,
    name: undefined,
    breakBefore: false,
    depth: Number(depth),
    isContinued: false,
  }));
}

function told(parts: readonly ReportPart[]): string {
  return parts
    .map(part => {
      if (part.kind === 'section') return `[${part.start}: ${told(part.parts)}]`;
      return part.rows.map(({ depth }) => depth).join('');
    })
    .join(' ');
}

test.each([
  ['', ''],
  ['999', '999'],
  // A page can part a heading from some of its lines, but not from a single one.
  ['19199', '19 [2: 99]'],
  // Products with their lines under each day, and a line with the receipts that brought its goods.
  ['1299291299', '[0: [1: 99] 29] [6: [7: 99]]'],
  ['9991199', '9991 [4: 99]'],
])('of rows as deep as %j pages name the headings of %j', (depths, expected) => {
  expect(told(reportParts(rowsOf(depths)))).toBe(expected);
});

test('rows are drawn in pieces, none of which ends with a heading', () => {
  const parts = reportParts(rowsOf('19'.repeat(400)));
  expect(parts.map(({ start, end }) => end - start)).toEqual([250, 250, 250, 50]);
  expect(reportParts(rowsOf(`9${'19'.repeat(200)}`)).map(({ end }) => end)).toEqual([251, 401]);
});
