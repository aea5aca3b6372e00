import { openReadOnly, openWritable, run, value } from '@zarvo/service/database';
import { expect, onTestFinished, test } from 'vitest';
import { temporaryFolder } from '../../testing/test-engine';
import { keptFigure } from './kept-figures';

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

  expect([stock(), stock(), made]).toEqual([1, 1, 1]);
  receive(2);
  expect([stock(), stock(), made]).toEqual([3, 3, 2]);
  expect(stock(writer)).toBe(3);
  receive(3);
  expect([stock(writer), stock(writer), made]).toEqual([6, 6, 4]);

  writer.exec('BEGIN');
  receive(4);
  expect(stock(writer)).toBe(10);
  writer.exec('ROLLBACK');
  expect(stock(writer)).toBe(6);
});
