/*
 * Tests the suggestion field, the placing of its list, and the rules by which lookups read their
 * lists again. The first test answers a stubbed fetch; the placement test calls a pure function
 * with plain numbers. The refresh tests freeze the date but leave the timers real, and count how
 * often one query is loaded.
 */
import { QueryClient, QueryClientProvider, useQuery } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '~/app/page.css';
import { Field } from '~/kit/fields/field';
import { useFreshLookups } from './fresh-lookups';
import { SuggestionInput } from './suggestion-input';
import { placeSuggestions } from './suggestions/placement';

// The tests replace fetch and Date for the whole page; undone here, neither reaches the next test,
// even after a failure.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

function Narration() {
  const [text, setText] = useState('');
  return (
    <Field label="Narration" name="narration">
      <SuggestionInput kind="narration" value={text} onValueChange={setText} />
    </Field>
  );
}

/**
 * The component puts the hook's answer into refresh, so that a test can call it from outside
 * React.
 */
interface Lookup {
  load: () => Promise<string>;
  refresh: ReturnType<typeof useFreshLookups>;
}

function Entry({ lookup }: { lookup: Lookup }) {
  useQuery({ queryKey: ['accounts'], queryFn: lookup.load });
  // The second key has no query behind it, so the hook must pass over a list without any state.
  const refresh = useFreshLookups([['accounts'], ['never asked for']]);
  // Without a dependency list this runs after every render, because the key array above is new
  // each time and so is the callback.
  useEffect(() => {
    lookup.refresh = refresh;
  });
  return null;
}

const SAVED = ['Being cash paid', 'Being rent of May', 'Freight'];

test('F2 offers the saved texts that match, and what is typed stands all the same', async () => {
  vi.stubGlobal('fetch', async (url: string) => {
    const typed = new URL(url, location.href).searchParams.get('q') ?? '';
    const items = SAVED.filter(label => label.toLowerCase().includes(typed.toLowerCase())).map(label => ({
      id: label,
      label,
      category: '',
    }));
    return Response.json({ data: { items, total: items.length } });
  });
  const screen = await render(
    <QueryClientProvider client={new QueryClient()}>
      <Narration />
    </QueryClientProvider>,
  );
  const field = screen.getByRole('combobox', { name: 'Narration' });
  const offered = () =>
    screen
      .getByRole('option')
      .elements()
      .map(option => option.textContent);
  await userEvent.click(field);
  await userEvent.keyboard('{F2}');
  await expect.poll(offered).toEqual(SAVED);
  await userEvent.keyboard('being');
  await expect.poll(offered).toEqual(SAVED.slice(0, 2));
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  await expect.element(field).toHaveValue('Being rent of May');
  expect(offered()).toEqual([]);

  await userEvent.fill(field, 'Tea');
  await userEvent.keyboard('{F2}');
  await expect.element(screen.getByText('No saved suggestion matches. Continue typing.')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(field).toHaveValue('Tea');
});

test('suggestions stand above a field at the lower edge, and inside the window', () => {
  // At 300 the list would pass the right edge, so it moves to 104, where it ends at 392 of 400.
  // Below the field it starts at the field's bottom, 128; the low field has it above instead, 600
  // - 500 = 100 from the window's bottom.
  const space = { windowWidth: 400, windowHeight: 600, remPx: 16, entries: 3 };
  const field = { top: 100, bottom: 128, left: 300, width: 90 };
  expect(placeSuggestions({ ...space, field })).toEqual({ width: 288, left: 104, top: 128 });
  const low = { ...field, top: 500, bottom: 528 };
  expect(placeSuggestions({ ...space, field: low })).toEqual({ width: 288, left: 104, bottom: 100 });
});

test('a lookup asks again for a list that is old enough, and sooner for a name it misses', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: 0 });
  const load = vi.fn(async () => 'accounts');
  const lookup: Lookup = { load, refresh: () => {} };
  // The list must not be loaded at time 0, since the hook takes an update time of 0 for a list
  // that never came.
  vi.setSystemTime(1);
  const queries = new QueryClient();
  await render(
    <QueryClientProvider client={queries}>
      <Entry lookup={lookup} />
    </QueryClientProvider>,
  );
  const loads = async (count: number) => {
    // Waiting for idle first makes the count exact: a load too many would be found as well.
    await expect.poll(() => queries.isFetching()).toBe(0);
    expect(load).toHaveBeenCalledTimes(count);
  };
  await loads(1);
  vi.setSystemTime(2_000);
  // The list dates from 1 and the limit is 2000 - 5000, so neither the miss nor the focus reads
  // it.
  lookup.refresh('miss');
  window.dispatchEvent(new Event('focus'));
  await loads(1);
  vi.setSystemTime(10_000);
  // An opened list allows 30 seconds, so this reads nothing; it also cancels the later reading
  // that the miss above had planned.
  lookup.refresh('open');
  await loads(1);
  lookup.refresh('miss');
  // The first miss has already started a load, and a list that is being fetched is skipped, so the
  // two make one load.
  lookup.refresh('miss');
  await loads(2);
  vi.setSystemTime(41_000);
  // The list now dates from 10000 and the limit is 41000 - 30000 = 11000, so it is read.
  lookup.refresh('open');
  await loads(3);
  vi.setSystemTime(47_000);
  window.dispatchEvent(new Event('focus'));
  await loads(4);
});

test('a name that is missing in a new list is asked for again as soon as it may, without another key', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const load = vi.fn(async () => 'accounts');
  const lookup: Lookup = { load, refresh: () => {} };
  const queries = new QueryClient({ defaultOptions: { queries: { staleTime: 30_000 } } });
  // At 4.5 seconds the list is too young for a miss to read it at once, and the stale time keeps
  // mounting from loading it. The hook waits the remaining 500 ms on a real timer.
  queries.setQueryData(['accounts'], 'before', { updatedAt: Date.now() - 4_500 });
  await render(
    <QueryClientProvider client={queries}>
      <Entry lookup={lookup} />
    </QueryClientProvider>,
  );
  lookup.refresh('miss');
  expect(load).not.toHaveBeenCalled();
  await expect.poll(() => load).toHaveBeenCalledOnce();
});
