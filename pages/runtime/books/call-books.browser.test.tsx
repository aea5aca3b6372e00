/*
 * Tests reading, changing and refreshing the books in a browser, with `fetch` stubbed to play the
 * engine. The first two tests render `Company` and watch its heading, while the third calls the
 * query function itself to decide the order in which answers arrive. All of them work on the one
 * module-wide `queryClient`, so each must leave it empty for the next.
 */
import { QueryClientProvider, QueryObserver, useMutation, useQuery } from '@tanstack/react-query';
import { changeCompanyParticulars, readCompanyInfo } from '@zarvo/native-contract/books/company/company';
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { errorMessage } from './api-error';
import { booksChange, booksQuery } from './call-books';
import { onDataChanged } from './data-changes';
import { queryClient, refreshAnswers, reloadAccounting } from './query-cache';

function Company() {
  const { data: company } = useQuery(booksQuery(readCompanyInfo));
  const change = useMutation(booksChange(changeCompanyParticulars));
  return (
    <>
      <h1>{company?.items[0]?.value}</h1>
      <button type="button" onClick={() => change.mutate({ body: { place: 'Tenali' } })}>
        Move
      </button>
      <button type="button" onClick={() => change.mutate({ body: { place: '' } })}>
        Clear
      </button>
      {change.error && <p role="alert">{errorMessage(change.error)}</p>}
    </>
  );
}

// An answer counts as fresh for 30 seconds. Without the clearing, the next test could show the
// cached place and never send the request that it waits for.
afterEach(() => {
  vi.unstubAllGlobals();
  queryClient.clear();
});

test('a screen reads, changes and sees its change once, whoever else listens; a refusal is a sentence', async () => {
  let place = 'Guntur';
  const reads = vi.fn(() => Response.json({ items: [{ key: 'place', value: place }] }));
  vi.stubGlobal('fetch', async (_: string, { method, body }: RequestInit) => {
    if (method === 'GET') return reads();
    const changes = JSON.parse(String(body));
    if (!changes.place) return Response.json({ message: 'The place is missing.' }, { status: 400 });
    place = changes.place;
    return new Response(null, { status: 204 });
  });
  // Both listeners ask for a refresh after the same change. `refreshAnswers` merges calls that
  // come before its microtask runs, so they cost one new read.
  const stops = [onDataChanged(refreshAnswers), onDataChanged(() => refreshAnswers())];
  const screen = await render(
    <QueryClientProvider client={queryClient}>
      <Company />
    </QueryClientProvider>,
  );
  await expect.element(screen.getByRole('heading')).toHaveTextContent('Guntur');
  await userEvent.click(screen.getByRole('button', { name: 'Move' }));
  await expect.element(screen.getByRole('heading')).toHaveTextContent('Tenali');
  // One read when the screen appears (Guntur) and one after Move (Tenali); a third would mean that
  // the two listeners each caused their own.
  expect(reads).toHaveBeenCalledTimes(2);
  await userEvent.click(screen.getByRole('button', { name: 'Clear' }));
  await expect.element(screen.getByRole('alert')).toHaveTextContent('The place is missing.');
  for (const stop of stops) stop();
});

test('a change that overtakes the first answer is shown', async () => {
  let place = 'Guntur';
  let come = () => {};
  const late = new Promise<void>(resolve => (come = resolve));
  // The body is built before the wait, so the first answer says Guntur even though it arrives
  // after the place has changed.
  const read = vi.fn(async () => {
    const answer = Response.json({ items: [{ key: 'place', value: place }] });
    await late;
    return answer;
  });
  vi.stubGlobal('fetch', read);
  const screen = await render(
    <QueryClientProvider client={queryClient}>
      <Company />
    </QueryClientProvider>,
  );
  await expect.poll(() => read).toHaveBeenCalledOnce();
  place = 'Tenali';
  refreshAnswers();
  // Lets the microtask queued by `refreshAnswers` run while the first read is still on its way
  // without data. The refresh notes such queries and asks them again once they have finished,
  // which is what brings Tenali.
  await Promise.resolve();
  come();
  await expect.element(screen.getByRole('heading')).toHaveTextContent('Tenali');
});

test('a long answer is asked for by what has changed in it, whatever overtakes it', async () => {
  const [a, b, c, d] = ['a', 'b', 'c', 'd'].map(key => ({ key, value: key }));
  const asked: (string | null)[] = [];
  // Handed out in the order of the requests, so each answer must be pushed before the call that is
  // to receive it.
  const answers: (Response | Promise<Response>)[] = [];
  vi.stubGlobal('fetch', (_: string, { headers }: RequestInit) => {
    asked.push(new Headers(headers).get('If-None-Match'));
    return answers.shift();
  });
  const query = booksQuery(readCompanyInfo);
  // Goes past the cache, so that two requests can overlap. The client and key still lead to the
  // query that `fetchQuery` has put there, and so to its remembered answer and tag.
  const again = () => query.queryFn({ client: queryClient, queryKey: query.queryKey });
  const whole = (tag: string, items: unknown[]) => Response.json({ items }, { headers: { ETag: tag } });
  const changed = (tag: string, parts: unknown[]) =>
    Response.json(
      { rest: { items: [] }, lists: [{ path: ['items'], parts }] },
      { status: 226, headers: { ETag: tag } },
    );

  answers.push(whole('1', [a, b]), new Response(null, { status: 304 }));
  const first = await queryClient.fetchQuery(query);
  expect(await again()).toBe(first);

  let arrive = (_: Response) => {};
  const late = new Promise<Response>(resolve => {
    arrive = resolve;
  });
  // Both requests leave while tag 1 with [a, b] is known. The newer one is answered first: one row
  // kept from index 1 is b, then d is added.
  answers.push(late, changed('3', [{ kept: [1, 1] }, { new: [d] }]));
  const overtaken = again();
  const newest = await again();
  expect(newest.items).toEqual([b, d]);
  expect(newest.items[0]).toBe(first.items[1]);
  // This part is laid over [a, b], known when its request left, and not over the newer [b, d]: two
  // rows kept from index 0, then c.
  arrive(changed('2', [{ kept: [0, 2] }, { new: [c] }]));
  expect((await overtaken).items).toEqual([a, b, c]);

  answers.push(whole('4', [a]));
  expect((await again()).items).toEqual([a]);

  // After a bill its screen starts over, with the same parties and items.
  const leave = new QueryObserver(queryClient, query).subscribe(() => undefined);
  // Only queries with an active observer carry their last answers over the clearing, so `leave`
  // has to come after this.
  reloadAccounting();
  leave();
  answers.push(new Response(null, { status: 304 }));
  expect((await queryClient.fetchQuery(query)).items).toEqual([a]);
  // The overtaken answer arrived last, so its tag 2 is sent next and 3 never is. Tag 4 outlives
  // the reload, which is why the final 304 can be turned into [a].
  expect(asked).toEqual([null, '1', '1', '1', '2', '4']);
});
