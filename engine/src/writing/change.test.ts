/*
 * Checks which notes a `Change` keeps on newly opened books, and what it refuses.
 */
import { expect, test } from 'vitest';
import { openNewYear } from '../../testing/test-engine';
import { Change } from './change';

const openChange = () => new Change(openNewYear());

test('one note for each kind of change, and a new record counts as created only', () => {
  const change = openChange();
  const [first, second] = ['Guntur', 'Tenali'].map(name => change.insert('places', { name }));
  // This row was created by the same change, so its rename adds no note of its own.
  change.update('places', first ?? '', { name: 'GUNTUR' });
  // This `put` meets a row that is there and the next one doesn't, hence "changed" here and
  // "created" for the printer.
  change.put('company_info', 'place', { value: 'GUNTUR' });
  change.put('settings', 'printer', { value: '""' });
  expect(change.deleteWhere('places', { name: 'Tenali' })).toBe(1);
  expect(change.notes.map(({ op, table, ids }) => [op, table, ...ids])).toEqual([
    ['created', 'places', first, second],
    ['changed', 'company_info', 'place'],
    ['created', 'settings', 'printer'],
    ['deleted', 'places', second],
  ]);
});

test('what is no longer there is refused, and no text from outside becomes SQL', () => {
  const change = openChange();
  expect(() => change.update('places', 'gone', { name: 'Guntur' })).toThrow('deleted meanwhile');
  expect(() => change.delete('places', 'gone')).toThrow('deleted meanwhile');
  // The column name fails the pattern of `name`, so the INSERT is never run.
  expect(() => change.insert('places', { 'name") VALUES (1); --': 'Guntur' })).toThrow('no name of a table');
});
