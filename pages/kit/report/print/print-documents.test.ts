/*
 * Checks where long reports are cut, by laying out tiny one-column ledgers and reading back the
 * rows, totals and leading page break of each document. Ledger strings are expanded into heading
 * and posting rows, laid out in one go, then cut under a cell limit small enough to count by hand.
 */
import { runAtOnce } from '@zarvo/values/steps';
import { expect, test } from 'vitest';
import { printDocuments } from './print-documents';
import type { ReportPrintModel } from './print-model';
import { layOutReport } from './report-layout';

interface Row {
  id: string;
  heading: boolean;
}

/** "a3 b9" is an account a with three postings and b with nine. */
function documentsOf(ledgers: string, mostCells: number, more: Partial<ReportPrintModel<Row>> = {}) {
  const rows = ledgers.split(' ').flatMap(ledger => {
    const [name = ''] = ledger;
    // Place 0 is the heading, so "a3" gives four rows: A, a1, a2, a3.
    return Array.from({ length: 1 + Number(ledger.slice(1)) }, (_, place) => ({
      id: place ? `${name}${place}` : name.toUpperCase(),
      heading: place === 0,
    }));
  });
  const model: ReportPrintModel<Row> = {
    title: '',
    footer: '',
    columns: [{ key: 'id', title: '', kind: 'text', value: row => row.id }],
    rows,
    breakBefore: (row, place) => place > 0 && row.heading,
    beginsPart: row => row.heading,
    totals: [{ label: 'Totals', values: {} }],
    ...more,
  };
  const layout = runAtOnce(layOutReport(model, undefined));
  // One layout per document is enough here: each part adds 200 cells for its heading, far above
  // these limits, so no two parts share a document.
  return printDocuments([layout], mostCells).map(([part]) => ({
    rows: part?.table.rows.map(row => ('values' in row ? row.values[0] : '')).join(' '),
    totals: part?.table.totals.length,
    emptyPage: part?.table.rows[0]?.breakBefore,
  }));
}

test('a print too long for one document is cut between two accounts, and its totals stand at the end', () => {
  const part = { totals: 0, emptyPage: false };
  // c1 is the ninth cell and over the limit; the cut then moves back from it to C, which begins a
  // part.
  expect(documentsOf('a3 b2 c1', 8)).toEqual([
    { ...part, rows: 'A a1 a2 a3 B b1 b2' },
    { ...part, rows: 'C c1', totals: 1 },
  ]);
  expect(documentsOf('a3 b2 c1', 9)).toHaveLength(1);
  // An account longer than a document has to be cut all the same.
  expect(documentsOf('a5', 4).map(({ rows }) => rows)).toEqual(['A a1 a2 a3', 'a4 a5']);
  // Its second part says whose lines go on.
  const named = documentsOf('a5', 7, { groupLabel: row => (row.heading ? row.id : undefined) });
  expect(named.map(({ rows }) => rows)).toEqual(['A a1 a2 a3', 'A a4 a5']);
});
