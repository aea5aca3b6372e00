/*
 * Starts engines on temporary books and checks what a page gets when it asks again for an answer
 * it already has. The first test sends the tags of earlier answers back as if-none-match, before a
 * save, after it and after a restart. The second changes another year's file without going through
 * the engine, so that only the file itself can tell that a kept answer is out of date.
 */
import { dirname, join } from 'node:path';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { applyChanges } from '@zarvo/native-contract/changed-answer';
import { run } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { startEngine, temporaryFolder } from '../../testing/test-engine';
import { twoYears } from '../../testing/two-years';
import { openBooks } from '../books-file';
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
  // One row differs, so the body holds that row and short references to the kept ones. The next
  // check puts it together with the old list and must arrive at the whole new one.
  expect(JSON.stringify(changed.body).length).toBeLessThan(5000);
  expect(applyChanges(items.body, changed.body)).toEqual(whole.body);
  expect(whole.body).not.toEqual(items.body);
  // The new price leaves the accounts as they were, so their tag still holds although the same
  // books were written to.
  expect((await engine.call('GET', ACCOUNTS, undefined, since(accounts))).status).toBe(304);

  await engine.stop();
  const again = await startEngine({ folder });
  expect((await again.call('GET', ITEMS, undefined, since(changed))).status).toBe(304);
  // The outlines of earlier answers live in memory and went with the first engine. The latest tag
  // still equals that of the fresh answer, but the older one can no longer be compared row by row,
  // so the whole list comes.
  const old = await again.call('GET', ITEMS, undefined, since(items));
  expect([old.status, old.body]).toEqual([200, whole.body]);
});

test('what is saved in last year’s books is in the next answer that is read from them', async () => {
  const { lastFile, database, masters } = twoYears();
  const engine = await startEngine({ folder: dirname(database.name) });
  const history = `/api/zarvo/items/${masters.items[0]?.id}/price-history?kind=purchase`;
  const newestBill = async () => (await engine.call('GET', history)).body.data.lines[0].bill;
  const bill = await newestBill();
  const last = openBooks(lastFile);
  run(last, "UPDATE invoice_master SET invoice_number = 'X' || invoice_number");
  // The second connection is still open here: the change has to show before it closes.
  expect(await newestBill()).toBe(`X${bill}`);
  last.close();
});
