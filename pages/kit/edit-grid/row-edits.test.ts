/*
 * Checks how a user's unsaved edits are merged with books that somebody else changes meanwhile.
 * Rows are written as short texts, turned into edits by changeRows and compared as text again
 * after editedRows, or as sentences after overruledCells.
 */
import { expect, test } from 'vitest';
import { overruledCells } from './overruled-cells';
import {
  changeRows,
  editedRows,
  isReordered,
  keepEdits,
  noEdits,
  toggleStruck,
  unsavedKeys,
} from './row-edits';

interface Party {
  id: string;
  area: string;
  group: string;
}

/**
 * There is no whenGone here, so a changed row goes once the books no longer have it.
 */
const identity = {
  rowKey: ({ id }: Party) => id,
  titleOf: ({ id }: Party) => id,
  isSame: (a: Party, b: Party) => a.area === b.area && a.group === b.group,
};
/** Parties written as `a:north:debtors b`: id, area and group, of which the last two may be missing. */
const parties = (text: string): Party[] =>
  text.split(' ').map(party => {
    // Missing parts become empty strings, so `b` is written back as `b::`.
    const [id = '', area = '', group = ''] = party.split(':');
    return { id, area, group };
  });
const written = (rows: readonly Party[]) => rows.map(row => Object.values(row).join(':')).join(' ');

/** What the user types, one step after the other, while the books stay the same. */
function typed(books: string, ...steps: string[]) {
  // All steps share these row objects, so seen stays identical to the newest row and no earlier
  // states are gathered.
  const loaded = parties(books);
  return steps.reduce((edits, step) => changeRows(loaded, edits, parties(step), identity), noEdits<Party>());
}

// Each case gives the edits, the books as they are now, the rows shown and the unsaved keys. In
// the first, area s is the user's and group y comes from the books.
test.each([
  ['another field', typed('a:n:x b', 'a:s:x'), 'a:n:y b', 'a:s:y b::', ['a']],
  ['the same value', typed('a:n:x', 'a:s:x'), 'a:s:x', 'a:s:x', []],
  ['a cell that was changed and changed back', typed('a:n:x', 'a:s:x', 'a:n:x'), 'a:n:y', 'a:n:y', []],
  ['a field between two changes', typed('a:n:x', 'a:s:x', 'a:s:z'), 'a:e:e', 'a:s:z', ['a']],
  ['another row', typed('a:n:x b', 'a:s:x'), 'a:n:x b:w: c', 'a:s:x b:w: c::', ['a']],
  ['a row that is gone', typed('a:n:x b', 'a:s:x'), 'b', 'b::', []],
])('somebody else changes %s', (_, edits, books, shown, unsaved) => {
  expect(written(editedRows(parties(books), edits, identity))).toBe(shown);
  expect([...unsavedKeys(parties(books), edits, identity)]).toEqual(unsaved);
});

test('a list may keep what was typed into a row that is gone, until it is struck out', () => {
  const keeping = { ...identity, whenGone: (row: Party) => row };
  // Row a is no longer loaded, so this text goes into its existing change, which keeps the row
  // first seen.
  const edits = changeRows(parties('b'), typed('a:n:x b', 'a:s:x'), parties('a:w:x'), keeping);
  expect(written(editedRows(parties('b'), edits, keeping))).toBe('b:: a:w:x');
  expect([...unsavedKeys(parties('b'), edits, keeping)]).toEqual(['a']);
  // The books don't have a, so its change is dropped at once instead of being marked as struck.
  const without = toggleStruck(parties('b'), edits, 'a', keeping);
  expect(written(editedRows(parties('b'), without, keeping))).toBe('b::');
});

test('an order that is the loaded one again is no change', () => {
  const reordered = (order: string) =>
    isReordered(parties('a b'), { ...noEdits(), order: [...order] }, identity);
  // Keys missing from an order follow at the end: `b` gives b, a, which differs from the loaded a,
  // b.
  expect([reordered('ba'), reordered('ab'), reordered('b')]).toEqual([true, false, true]);
});

test('after a save in part only the rows that failed keep their edits', () => {
  const loaded = parties('a b');
  const edits = toggleStruck(loaded, { ...typed('a b', 'b:s'), added: parties('n1 n2') }, 'a', identity);
  // Row a loses its strike and n2 is dropped, since neither key is among the failed ones.
  const kept = keepEdits(edits, new Set(['n1', 'b']), identity);
  expect(written(editedRows(loaded, kept, identity))).toBe('a:: b:s: n1::');
  expect([...unsavedKeys(loaded, kept, identity)]).toEqual(['n1', 'b']);
});

const columns = (['area', 'group'] as const).map(key => ({
  key,
  title: key,
  width: '1rem',
  value: (row: Party) => row[key],
  set: (row: Party, text: string) => ({ ...row, [key]: text }),
}));
/**
 * Unlike `typed`, each step parses its books anew, so a later step finds another row object and
 * records the state before it as earlier.
 */
const steps = (...books: [loaded: string, typed: string][]) =>
  books.reduce(
    (edits, [loaded, row]) => changeRows(parties(loaded), edits, parties(row), identity),
    noEdits<Party>(),
  );

// In the fourth case the second step has already seen w, so only the earlier state, n seen and w
// newest, still shows that s replaces it.
test.each([
  ['the same cell', steps(['a:n:x', 'a:s:x']), 'a:w:x', ['area of a: w']],
  ['another cell', steps(['a:n:x', 'a:s:x']), 'a:n:y', []],
  ['the same cell in the same way', steps(['a:n:x', 'a:s:x']), 'a:s:x', []],
  [
    'a cell before the next one is typed',
    steps(['a:n:x', 'a:s:x'], ['a:w:x', 'a:s:z']),
    'a:w:x',
    ['area of a: w'],
  ],
  ['a cell before it is typed', steps(['a:n:x', 'a:s:x'], ['a:n:y', 'a:s:z']), 'a:n:y', []],
])('somebody else has set %s', (_, edits, newest, told) => {
  const cells = overruledCells(parties(newest), edits, identity, columns);
  expect(cells.map(({ label, text }) => `${label}: ${text}`)).toEqual(told);
});
