/*
 * Counts how often a figure is made, on databases in temporary files. The first test lets two
 * connections share a file and relies on the state that each reads; the second has one connection
 * that is told of changes.
 */
import { openReadOnly, openWritable, run, value } from '@zarvo/service/database';
import { expect, onTestFinished, test, vi } from 'vitest';
import { temporaryFolder } from '../../testing/test-engine';
import { keepFigures, keptFigure } from './kept-figures';

test('a figure is worked out once for a state of the books, whoever changes them', () => {
  const file = `${temporaryFolder()}/data.db`;
  const writer = openWritable(file);
  writer.exec('CREATE TABLE stock (quantity INTEGER); INSERT INTO stock VALUES (1)');
  const reader = openReadOnly(file);
  onTestFinished(() => {
    for (const database of [reader, writer]) database.close();
  });
  let made = 0;
  const stock = (database = reader) =>
    keptFigure(database, 'stock', () => {
      made += 1;
      return value(database, 'SELECT sum(quantity) FROM stock');
    });
  const receive = (quantity: number) => run(writer, 'INSERT INTO stock VALUES (?)', quantity);

  // Elements are evaluated from left to right, so the count is read after both calls.
  expect([stock(), stock(), made]).toEqual([1, 1, 1]);
  receive(2);
  expect([stock(), stock(), made]).toEqual([3, 3, 2]);
  // Each connection keeps its own figures, so this is the third making and the next save leads to
  // the fourth.
  expect(stock(writer)).toBe(3);
  receive(3);
  expect([stock(writer), stock(writer), made]).toEqual([6, 6, 4]);

  writer.exec('BEGIN');
  receive(4);
  // Had this 10 been kept, it would come back after the rollback, which doesn't lower
  // `total_changes()`.
  expect(stock(writer)).toBe(10);
  writer.exec('ROLLBACK');
  expect(stock(writer)).toBe(6);
});

test('where changes are told, a figure outlives those of other tables', () => {
  const database = openWritable(`${temporaryFolder()}/data.db`);
  onTestFinished(() => void database.close());
  database.exec('CREATE TABLE stock (quantity INTEGER); CREATE TABLE drafts (text TEXT)');
  const changed = keepFigures(database);
  const make = vi.fn(() => value(database, 'SELECT count(*) FROM stock'));
  const stock = () => keptFigure(database, 'stock', make);

  expect(stock()).toBe(0);
  run(database, "INSERT INTO drafts VALUES ('')");
  changed(['drafts']);
  expect([stock(), make.mock.calls.length]).toEqual([0, 1]);
  run(database, 'INSERT INTO stock VALUES (1)');
  changed(['drafts', 'stock']);
  expect(stock()).toBe(1);
  // Without names everything is forgotten, so the third making comes though nothing was saved.
  changed();
  expect([stock(), make.mock.calls.length]).toEqual([1, 3]);
});
