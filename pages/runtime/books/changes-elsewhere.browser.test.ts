/*
 * Tests that news of changes made elsewhere leads to new requests for just the queries it
 * concerns. A stubbed host bridge hands the test the listener that `followChangesElsewhere`
 * registers; calling it plays the news, and the stubbed `fetch` shows what is asked for. News is
 * gathered for 200 ms before it is acted on, hence the polling.
 */
import { QueryObserver } from '@tanstack/react-query';
import { listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import { listItems } from '@zarvo/native-contract/books/items/items';
import { type DatedTables, MAIN_DEVICE_MOVED } from '@zarvo/native-contract/dated-tables';
import { expect, onTestFinished, test, vi } from 'vitest';
import { booksQuery } from './call-books';
import { followChangesElsewhere } from './changes-elsewhere';
import { queryClient } from './query-cache';

/** A page that hears of changes by what this answers. */
function hearChanges() {
  let tell = (_news: DatedTables) => {};
  const onBooksChanged = (listener: typeof tell) => {
    tell = listener;
    return () => undefined;
  };
  // Must stand before `followChangesElsewhere` is called, which looks for the bridge once, at its
  // start.
  vi.stubGlobal('zarvo', { onBooksChanged });
  onTestFinished(() => {
    vi.unstubAllGlobals();
    queryClient.clear();
  });
  onTestFinished(followChangesElsewhere(() => undefined));
  // By now `tell` is the registered listener; read any earlier, it would be the empty function.
  return tell;
}

test('what others change is asked for anew, once, and nothing else', async () => {
  const asked: string[] = [];
  let at = 10;
  vi.stubGlobal('fetch', async (url: string) => {
    const table = url.includes('accounts') ? 'accounts' : 'items';
    asked.push(table);
    return Response.json([], { headers: { 'X-Zarvo-Read-From': `${at} settings ${table}` } });
  });
  const tell = hearChanges();
  for (const query of [booksQuery(listAccounts), booksQuery(listItems)]) {
    onTestFinished(new QueryObserver<unknown>(queryClient, query).subscribe(() => undefined));
  }
  await expect.poll(() => asked).toEqual(['accounts', 'items']);

  at = 12;
  // This and the next news fall into one pass, as time 12 with both tables. Accounts were read at
  // 10 and are asked for again; items don't depend on either table.
  tell({ at: 11, tables: ['accounts'] });
  tell({ at: 12, tables: ['request_log'] });
  await expect.poll(() => asked).toEqual(['accounts', 'items', 'accounts']);
  // This page has asked since then.
  tell({ at: 12, tables: ['accounts'] });
  // Accounts were last read at 12, which isn't before 12, so they stay. Items still date from 10.
  tell({ at: 12, tables: ['items'] });
  await expect.poll(() => asked).toEqual(['accounts', 'items', 'accounts', 'items']);
});

test('what couldn’t be read is asked for again once the main device answers', async () => {
  let isThere = false;
  vi.stubGlobal('fetch', async () =>
    isThere ? Response.json([]) : Response.json({ message: 'Counter is offline.' }, { status: 503 }),
  );
  const tell = hearChanges();
  const accounts = new QueryObserver<unknown>(queryClient, booksQuery(listAccounts));
  onTestFinished(accounts.subscribe(() => undefined));
  await expect.poll(() => accounts.getCurrentResult().error).toMatchObject({ status: 503 });
  isThere = true;
  // The failed query is asked again because its error isn't a final one; neither the time nor the
  // table name is compared with an answer here.
  tell({ at: 1, tables: [MAIN_DEVICE_MOVED] });
  await expect.poll(() => accounts.getCurrentResult().data).toEqual([]);
});
