import { expect, test } from 'vitest';
import { editedRows, isReordered, keepEdits, noEdits, type RowEdits, unsavedKeys } from './row-edits';

interface Town {
  id: string;
  name: string;
}

const identity = { rowKey: ({ id }: Town) => id, isSame: (a: Town, b: Town) => a.name === b.name };
const towns = (text: string): Town[] => text.split(' ').map(name => ({ id: name.charAt(0), name }));

const edits: RowEdits<Town> = {
  changed: new Map([
    ['b', { id: 'b', name: 'bhatta' }],
    ['n1', { id: 'n1', name: 'new' }],
  ]),
  added: [{ id: 'n1', name: '' }],
  struck: new Set(['a']),
  order: null,
};

test('edits are laid over whatever the books hold by now', () => {
  const names = (loaded: string) => editedRows(towns(loaded), edits, identity).map(({ name }) => name);
  expect(names('adoni bapatla')).toEqual(['adoni', 'bhatta', 'new']);
  expect(names('adoni bapatla chirala')).toEqual(['adoni', 'bhatta', 'chirala', 'new']);
  expect(names('bapatla')).toEqual(['bhatta', 'new']);
});

test('what another page has done meanwhile needs no save', () => {
  expect([...unsavedKeys(towns('adoni bapatla'), edits, identity)]).toEqual(['n1', 'a', 'b']);
  expect([...unsavedKeys(towns('bhatta'), edits, identity)]).toEqual(['n1']);
  expect(unsavedKeys(towns('adoni bapatla'), noEdits(), identity).size).toBe(0);
});

test('an order that is the loaded one again is no change', () => {
  const reordered = (order: string) =>
    isReordered(towns('adoni bapatla'), { ...noEdits(), order: [...order] }, identity);
  expect([reordered('ba'), reordered('ab'), reordered('b')]).toEqual([true, false, true]);
});

test('after a save in part only the rows that failed keep their edits', () => {
  const kept = keepEdits(edits, new Set(['n1']), identity);
  expect([kept.changed.size, kept.added.length, kept.struck.size]).toEqual([1, 1, 0]);
});
