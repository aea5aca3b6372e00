/*
 * Exercises the rules for renaming, merging and deleting names in a list. The typed helper replays
 * renames through renameListRow, feeding the rows left by one step into the next, and ends in
 * nameChanges or in the first refusal's text. The later tests build rows directly for new, merged
 * and ingredient cases that the helper does not cover.
 */
import { expect, test } from 'vitest';
import { isRefusal } from '~/kit/edit-grid/column';
import { blankName, deletionRefusal, nameChanges, nameIdentity, nameRows, renameListRow } from './model';

const kind = { noun: 'company', plural: 'companies', longest: 60 };
const listed = (names: string, groups = 3) =>
  nameRows(names.split(' ').map(name => ({ id: name, name, groups })));

/** Types names over others, one after the other: `A=B` types B over A. */
function typed(names: string, ...steps: string[]) {
  // Ids equal the listed names, so a step still finds its row by id after the row has been
  // renamed.
  let rows = listed(names);
  for (const step of steps) {
    const [id, text = ''] = step.split('=');
    const index = rows.findIndex(row => row.id === id);
    const row = rows[index];
    // An unknown id gives index -1 and no row; that becomes an error text, so a mistyped step
    // shows up in the outcome.
    const outcome = row ? renameListRow(rows, row, text, kind) : { error: 'no such row' };
    if (isRefusal(outcome)) return outcome.error;
    rows = rows.with(index, outcome);
  }
  return nameChanges(rows);
}

// Typing a listed name merges: A=b gives merge_into B. With B=fresh first, nothing is called B any
// more, so A=b is a plain rename.
test.each([
  [['A=  acme   agro '], [{ id: 'A', name: 'ACME AGRO' }]],
  [['A=x', 'A=a'], []],
  [['A=b'], [{ id: 'A', merge_into: 'B' }]],
  [['A=b', 'A=fresh'], [{ id: 'A', name: 'FRESH' }]],
  // A name may be changed to the old one of another that is renamed with it.
  [
    ['B=fresh', 'A=b'],
    [
      { id: 'A', name: 'B' },
      { id: 'B', name: 'FRESH' },
    ],
  ],
  [['A=b', 'B=c'], 'Another company is being merged into B; it cannot be merged itself.'],
  [['A= '], 'Enter the company.'],
  [[`A=${'x'.repeat(61)}`], 'A company can have up to 60 characters.'],
])('%j typed over listed names', (steps, outcome) => {
  expect(typed('A B C', ...steps)).toEqual(outcome);
});

test('a new name is neither taken twice nor merged', () => {
  // The new row has to be in the list for its name to count as taken, though it is not saved yet.
  const [a, ...others] = listed('A B');
  const added = { ...blankName(), name: 'NEW' };
  expect(a && renameListRow([a, ...others, added], a, 'new', kind)).toEqual({
    error: 'NEW is already listed.',
  });
  expect(renameListRow([...others, added], added, 'b', kind)).toEqual({ error: 'B is already listed.' });
});

test('names in use stay in the list', () => {
  const [used] = listed('A');
  const [unused, merged] = listed('B C', 0);
  if (!used || !unused || !merged) throw new Error('unlisted');
  // B has no groups, yet C merges into it, and that alone keeps it from being deleted.
  const rows = [used, unused, { ...merged, mergeInto: 'B' }];
  expect(deletionRefusal(rows, used, kind)).toBe(
    "A is the company of 3 groups: type another company's name on it to merge it there.",
  );
  expect(deletionRefusal(rows, unused, kind)).toBe('Another company is being merged into B.');
  expect(deletionRefusal([unused], unused, kind)).toBe('');
});

test('ingredients are sent when they were typed only, and compared by their letters', () => {
  const [name] = nameRows([{ id: 'A', name: 'A 5% EC', groups: 1, ingredients: ['A-B'] }]);
  if (!name) throw new Error('unlisted');
  // 'a b' and 'A-B' differ in case and separator, which does not count as a change.
  expect(nameIdentity.isSame({ ...name, ingredients: ['a b'] }, name)).toBe(true);
  expect(nameChanges([{ ...name, name: 'A 10% EC' }])).toEqual([{ id: 'A', name: 'A 10% EC' }]);
  expect(nameChanges([{ ...name, ingredients: ['C'] }])).toEqual([
    { id: 'A', name: 'A 5% EC', ingredients: ['C'] },
  ]);
});
