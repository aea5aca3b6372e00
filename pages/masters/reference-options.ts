import { keepPreviousData, queryOptions, useQuery } from '@tanstack/react-query';
import {
  listReferenceOptions,
  REFERENCE_OPTION_KINDS,
  type ReferenceOption,
} from '@zarvo/native-contract/books/company/reference-options';
import { useDeferredValue } from 'react';
import { callBooks } from '~/runtime/books/call-books';

export type ReferenceOptionKind = ReferenceOption['kind'];

const LABELS: Record<ReferenceOptionKind, string> = {
  narration: 'Narrations',
  account_subarea: 'Account subareas',
  transport_name: 'Transport names',
  salutation: 'Salutations',
};
export const referenceOptionKinds = REFERENCE_OPTION_KINDS.map(kind => ({
  value: kind,
  label: LABELS[kind],
}));

const SUGGESTIONS = 30;
const PAGE = 200;

/** Every text of a kind, for the screen that keeps them. */
export function allReferenceOptionsQuery(kind: ReferenceOptionKind) {
  return queryOptions({
    queryKey: ['reference-options', 'all', kind],
    queryFn: async asking => {
      const found: ReferenceOption[] = [];
      for (let page = 1; ; page += 1) {
        const query = { kind, page, per_page: PAGE };
        const { items, total } = (await callBooks(listReferenceOptions, { query, asking })).data;
        found.push(...items);
        if (!items.length || found.length >= total) return found;
      }
    },
  });
}

/** The saved texts that match what stands in a field; typing never waits for them. */
export function useReferenceOptions(kind: ReferenceOptionKind, typed: string, enabled: boolean) {
  const text = useDeferredValue(typed);
  const { data, isError } = useQuery({
    queryKey: ['reference-options', kind, text],
    queryFn: async asking => {
      const query = { kind, per_page: SUGGESTIONS, ...(text && { q: text }) };
      return (await callBooks(listReferenceOptions, { query, asking })).data.items;
    },
    placeholderData: keepPreviousData,
    enabled,
  });
  // The answer to an earlier text may still stand here, and a text that doesn't match must not be offered.
  const options = data?.filter(
    ({ label, category }) => holdsText(label, typed) || holdsText(category, typed),
  );
  return { options, failed: isError };
}

function holdsText(text: string, typed: string): boolean {
  return text.toLowerCase().includes(typed.toLowerCase());
}
