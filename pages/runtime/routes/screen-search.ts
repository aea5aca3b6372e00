import { deepEqual, type SearchMiddleware, type SearchSchemaInput } from '@tanstack/react-router';
import { addressMarks } from '../search/marks';
import type { RawSearch } from '../search/search-readers';

/**
 * How a screen keeps its choices in the address: `read` gives every key its value or default, and what it gives
 * for an empty address is left out. Links and navigations may leave out any key. Where the defaults of some depend on
 * another key, that one is named as the `leading` key.
 */
export function screenSearch<Search extends object>(
  read: (raw: RawSearch) => Search,
  leading?: keyof Search & string,
) {
  return {
    validateSearch: (raw: Partial<Search> & SearchSchemaInput): Search => ({
      ...withoutValues(raw),
      ...read({ ...raw }),
    }),
    search: { middlewares: [stripSearchDefaults(read, leading)] },
  };
}

/**
 * Takes all keys out of the address. The router lays a screen's search over the address's own, where only an empty
 * value removes an unknown key.
 */
function withoutValues(search: object): Record<string, undefined> {
  return Object.fromEntries(Object.keys(search).map(key => [key, undefined]));
}

/** Lists that can grow to hundreds of ids: marked rows, folded groups, and accounts that were chosen one by one. */
const LONG_LISTS = ['sel', 'fold', 'accounts'] as const;

function withShortMarks<Search extends Partial<Record<(typeof LONG_LISTS)[number], unknown>>>(
  search: Search,
): Search {
  const short = { ...search };
  for (const key of LONG_LISTS) {
    const ids = search[key];
    if (Array.isArray(ids)) Object.assign(short, { [key]: addressMarks(ids) });
  }
  return short;
}

function stripSearchDefaults<Search extends object>(
  read: (raw: RawSearch) => Search,
  leading?: keyof Search & string,
): SearchMiddleware<Search> {
  const usual = read({});
  return ({ search, next }) => {
    const kept = { ...next(search) };
    const defaults = leading ? { ...read({ [leading]: kept[leading] }), [leading]: usual[leading] } : usual;
    for (const key in defaults) {
      if (deepEqual(kept[key], defaults[key])) delete kept[key];
    }
    return withShortMarks(kept);
  };
}
