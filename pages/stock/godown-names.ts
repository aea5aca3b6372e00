import { queryOptions, useQuery } from '@tanstack/react-query';
import { godownName } from '@zarvo/bill-model/line-godowns';
import { listGodowns } from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { useCallback } from 'react';
import { booksQuery } from '~/runtime/books/call-books';

export const godownsQuery = queryOptions({ ...booksQuery(listGodowns), select: ({ data }) => data });

/**
 * Finds the name of a godown by its id; nothing until the list is there. Documents hold the id, so that a new name is
 * theirs at once.
 */
export function useGodownName(): (id: string) => string {
  const { data } = useQuery(godownsQuery);
  return useCallback((id: string) => (id && data ? godownName(data, id) : ''), [data]);
}
