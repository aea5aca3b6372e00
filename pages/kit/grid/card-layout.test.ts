/*
 * Checks how a table's columns are shared out on a phone and which of them stay in sight while it
 * scrolls. A layout first sorts columns by their traits and places; the rows then decide whether
 * figures alternate, and both together give the figures of a line. The sample columns are shared
 * by the tests and compared whole, so a changed trait can move them to another part of the card.
 */
import { expect, test } from 'vitest';
import {
  chosenSparseColumns,
  movePhoneLateColumnsLast,
  phoneCardLayout,
  pickCardFigures,
  sparseNumericColumns,
} from './card-layout';
import type { ReportGridColumn } from './column';
import { capPhoneWidth } from './column-tracks';
import { heldCells } from './held-columns';

type Row = Record<string, string>;

const account = column('account', 'minmax(16rem, 34rem)');
const type = column('type', '10rem', { phoneLate: true });
const debit = column('debit', '8rem', { numeric: true });
const credit = column('credit', '8rem', { numeric: true });
const opening = column('opening', '8rem', { numeric: true });

test('a trial balance has its two balances as figures of a line, each line filling one', () => {
  const columns = [account, type, debit, credit];
  const layout = phoneCardLayout(columns, 1, 0);
  expect(layout).toEqual({ name: account, tags: [], lead: [debit, credit], details: [type] });
  const rows: Row[] = [{ debit: '5' }, { credit: '3' }, { group: 'x', debit: '5', credit: '3' }];
  const isGroup = (row: Row) => 'group' in row;
  // The group row is left out. Of the two lines left, each fills one figure and lacks the other,
  // so both columns are sparse.
  const sparse = sparseNumericColumns(columns, rows, isGroup);
  const figures = pickCardFigures(layout, chosenSparseColumns(columns, sparse, rows, isGroup));
  expect(figures).toEqual({
    right: [debit, credit],
    alternating: [],
    aside: [],
    summary: [type],
    more: [type],
  });
  // Without a group test all four rows count: two have one figure and two have both. Lines with
  // one must outnumber the others, so a tie chooses none.
  const crowded = [...rows, { debit: '5', credit: '3' }];
  expect(chosenSparseColumns(columns, sparse, crowded, undefined)).toEqual(new Set());
  expect(sparseNumericColumns([account, debit], rows, isGroup)).toEqual(new Set());
});

test('a line of a day book has the one figure that it fills, whichever of the four, and its totals have all', () => {
  const keys = ['receipt', 'credit', 'debit', 'payment'];
  const figures = keys.map(key => column(key, '8rem', { numeric: true }));
  const columns = [column('date', '6rem'), ...figures.slice(0, 2), account, ...figures.slice(2)];
  // The last row is a total with three figures. It is outvoted four to one, and its empty payment
  // doesn't matter.
  const rows: Row[] = [...keys.map(key => ({ [key]: '5' })), { receipt: '5', credit: '5', debit: '5' }];
  const sparse = sparseNumericColumns(columns, rows, undefined);
  const chosen = chosenSparseColumns(columns, sparse, rows, undefined);
  expect(pickCardFigures(phoneCardLayout(columns, 1, 0), chosen)).toMatchObject({
    right: [],
    alternating: figures,
    more: [],
  });
});

test('three plain figures go to the details, trailing and pinned ones lead', () => {
  expect(phoneCardLayout([account, type, opening, debit, credit], 1, 0)).toMatchObject({
    lead: [],
    details: [opening, debit, credit, type],
  });
  const pinned = { ...debit, phonePinned: true };
  // Only credit is trailing, but a pinned column directly before the trailing ones joins their
  // block, so both lead.
  expect(phoneCardLayout([account, opening, pinned, credit], 1, 1)).toMatchObject({
    lead: [pinned, credit],
    details: [opening],
  });
  expect(phoneCardLayout([account, opening, debit, pinned, type], 1, 0)).toMatchObject({
    lead: [pinned],
    details: [opening, debit, type],
  });
  expect(movePhoneLateColumnsLast([account, type, debit])).toEqual([account, debit, type]);
  expect(phoneCardLayout([debit], 0, 0)).toEqual({ name: debit, tags: [], lead: [], details: [] });
  // The only column is trailing, which leaves none to be the name. Without trailing columns, the
  // first one becomes the name even if it is a figure.
  expect(phoneCardLayout([debit], 0, 1)).toEqual({ name: undefined, tags: [], lead: [debit], details: [] });
});

test.each([
  ['9rem', '7.5rem'],
  ['6.5rem', '6.5rem'],
  ['minmax(14rem, 1fr)', 'minmax(9rem, 1fr)'],
  ['minmax(8rem, 0.5fr)', 'minmax(8rem, 0.5fr)'],
])('a column of %s is one of %s on a phone', (width, phone) => {
  expect(capPhoneWidth(width)).toBe(phone);
});

test('main figures stay in sight beside the first columns, as many as leave room for others', () => {
  const tracks = ['1.25rem', 'minmax(14rem, 1fr)', '6rem', '7rem', '8rem', '9rem'];
  const held = (boxRem: number) => heldCells(tracks, 2, [3, 5], boxRem);
  // Object.values keeps the order in which the style's properties were set, so reordering them
  // breaks this. The second held column ends at 1.25 + 14 = 15.25rem, where the first figure is
  // held; the next is held 7rem further, at 22.25rem.
  expect(held(53).map(cell => cell && Object.values(cell.style).join(' '))).toEqual([
    '0rem',
    '1.25rem',
    undefined,
    '15.25rem 9rem 21.25rem 28.25rem 0rem',
    undefined,
    '22.25rem 0rem 36.25rem 45.25rem 37.25rem',
  ]);
  const figures = (boxRem: number) =>
    held(boxRem).flatMap((cell, place) => (cell?.['data-held'] === 'figure' ? [place] : []));
  // The first columns take 15.25rem. With the 9rem figure that makes 24.25rem, more than a box of
  // 24; with both figures it is 31.25rem, which would leave under 5rem of 36.
  expect([53, 36, 24].map(figures)).toEqual([[3, 5], [5], []]);
});

/**
 * A function declaration is hoisted, so the constants above can call it. A key that a row lacks
 * gives undefined, which counts as blank.
 */
function column(
  key: string,
  width: string,
  more: Partial<ReportGridColumn<Row>> = {},
): ReportGridColumn<Row> {
  return { key, title: key, width, cell: row => row[key], ...more };
}
