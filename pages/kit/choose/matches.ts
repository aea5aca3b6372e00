import { useDeferredValue, useMemo } from 'react';
import { closeFirst, type FoundOptions } from './close-matches';
import { cachedOptionIndex, type PickOption, rankOptions } from './fuzzy-search';

interface Matches<Option> {
  /** The matches that the list draws. */
  readonly shown: FoundOptions<Option>;
  readonly shownQuery: string;
  /** The drawn matches are still those of an earlier query. */
  readonly lags: boolean;
  /** The matches of the query as it is now: what keys and clicks act on. */
  readonly current: () => FoundOptions<Option>;
}

/** Up to this many options are ranked sooner than an earlier list could be drawn once more. */
const RANKED_AT_ONCE = 20_000;

/** The options that match a query. A long list may follow fast typing a little later; the typing never waits. */
export function useMatches<Option extends PickOption>(
  options: readonly Option[],
  query: string,
  { atOnce = false, keepOrder = false } = {},
): Matches<Option> {
  const settled = useDeferredValue(query);
  // The first letter has no earlier matches that could stand meanwhile.
  const shownQuery = atOnce || options.length <= RANKED_AT_ONCE || !settled.trim() ? query : settled;
  const shown = useMemo(() => findMatches(options, shownQuery, keepOrder), [options, shownQuery, keepOrder]);
  const lags = shownQuery !== query;
  return { shown, shownQuery, lags, current: () => (lags ? findMatches(options, query, keepOrder) : shown) };
}

function findMatches<Option extends PickOption>(
  options: readonly Option[],
  query: string,
  keepOrder: boolean,
): FoundOptions<Option> {
  if (!query.trim()) return { options, close: options.length };
  const ranked = rankOptions(cachedOptionIndex(options), query);
  if (!keepOrder) return closeFirst(ranked, query);
  const matching = new Set(ranked);
  return closeFirst(
    options.filter(option => matching.has(option)),
    query,
  );
}
