import { join } from 'node:path';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { applyChanges } from '@zarvo/native-contract/changed-answer';
import { expect, test } from 'vitest';
import { startEngine, temporaryFolder } from '../../testing/test-engine';
import { makeSampleBooks } from '../sample/sample-books';

const ITEMS = '/api/zarvo/items';
const ACCOUNTS = '/api/zarvo/accounts';

test('an engine says only what has changed since the answer that the page has, also after a restart', async () => {
  const folder = temporaryFolder();
  makeSampleBooks(join(folder, 'data.db'));
  const engine = await startEngine({ folder });
  const items = await engine.call('GET', ITEMS);
  const accounts = await engine.call('GET', ACCOUNTS);
  const since = ({ headers }: typeof items) => ({ 'if-none-match': headers.get('etag') ?? '' });
  expect((await engine.call('GET', ITEMS, undefined, since(items))).status).toBe(304);

  const item: StockItem = items.body.find(({ mrp }: StockItem) => mrp > 0);
  await engine.call('PUT', `/api/zarvo/stock/${item.id}`, { ...item, mrp: item.mrp + 1 });

  const changed = await engine.call('GET', ITEMS, undefined, since(items));
  const whole = await engine.call('GET', ITEMS);
  expect(changed.status).toBe(226);
  expect(changed.headers.get('etag')).toBe(whole.headers.get('etag'));
  expect(JSON.stringify(changed.body).length).toBeLessThan(5000);
  expect(applyChanges(items.body, changed.body)).toEqual(whole.body);
  expect(whole.body).not.toEqual(items.body);
  expect((await engine.call('GET', ACCOUNTS, undefined, since(accounts))).status).toBe(304);

  await engine.stop();
  const again = await startEngine({ folder });
  expect((await again.call('GET', ITEMS, undefined, since(changed))).status).toBe(304);
  const old = await again.call('GET', ITEMS, undefined, since(items));
  expect([old.status, old.body]).toEqual([200, whole.body]);
});
