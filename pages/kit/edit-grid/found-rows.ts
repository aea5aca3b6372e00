import { useMemo, useState } from 'react';
import { bestMatch } from '../choose/best-match';
import type { ListFilter } from '../choose/fuzzy-search';

interface FoundRowsOptions<Row> {
  readonly rows: readonly Row[];
  readonly find: string;
  /** A `rowMatcher`. */
  readonly matcher: (find: string) => ListFilter<Row>;
  /** What isn't saved yet stays in sight, whatever is sought. */
  readonly isUnsaved: (row: Row) => boolean;
  readonly keyOf: (row: Row) => string;
  readonly namesOf: (row: Row) => readonly string[];
  readonly focusGrid: () => void;
}

/** What Find leaves of a list that is edited in place, and the way from there to the row that was meant. */
export function useFoundRows<Row>(options: FoundRowsOptions<Row>) {
  const { rows, find, matcher, isUnsaved, focusGrid } = options;
  const found = useMemo(() => rows.filter(matcher(find)), [rows, matcher, find]);
  const shown = useMemo(() => {
    const kept = new Set(found);
    return rows.filter(row => kept.has(row) || isUnsaved(row));
  }, [rows, found, isUnsaved]);
  const [left, setLeft] = useState({ find: '', key: '' });
  return {
    found,
    shown,
    /** For the grid. It holds until something else is sought: a changed name moves nobody. */
    activeKey: left.find === find ? left.key : '',
    /** For `FindField`. */
    onLeave: () => {
      const best = find.trim() ? found[bestMatch(found, find, options.namesOf)] : undefined;
      setLeft({ find, key: best === undefined ? '' : options.keyOf(best) });
      focusGrid();
    },
  };
}
