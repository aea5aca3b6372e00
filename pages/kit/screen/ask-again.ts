import { type Query, useQueryClient } from '@tanstack/react-query';
import { useCallback } from 'react';

const isFailed = ({ state }: Query) => state.status === 'error';

/** Asks the books again for whatever the open screen could not read. */
export function useAskAgain(): () => void {
  const queries = useQueryClient();
  return useCallback(() => void queries.refetchQueries({ type: 'active', predicate: isFailed }), [queries]);
}
