import { queryOptions } from '@tanstack/react-query';
import { listPlaces } from '@zarvo/native-contract/books/places/places';
import { booksQuery } from '~/runtime/books/call-books';

const STALE_MS = 300_000;

/** The towns and villages that bills and accounts pick their place from. */
export const placesQuery = queryOptions({
  ...booksQuery(listPlaces),
  select: ({ data }) => data,
  staleTime: STALE_MS,
});

/** A place with small letters behind its first ones: CHINNA GANJAM (EAST) becomes Chinna Ganjam (East). */
export function titleCasePlace(text: string): string {
  return text.toLowerCase().replace(/(^|[\s.(-])(\p{L})/gu, (_, before: string, letter: string) => {
    return before + letter.toUpperCase();
  });
}
