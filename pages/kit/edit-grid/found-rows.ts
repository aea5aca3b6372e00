import { useMemo, useState } from 'react';
import { bestMatch } from '../choose/best-match';
import type { ListFilter } from '../choose/fuzzy-search';

interface FoundRowsOptions<Row> {
  readonly rows: readonly Row[];
  readonly find: string;
  /** Makes the filter for a text typed into Find, as `rowMatcher` does. */
  readonly matcher: (find: string) => ListFilter<Row>;
  /** Tells the rows that aren't saved yet: they stay in sight, whatever is sought. */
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
    /** The row where the grid puts its cursor. It holds until something else is sought: a changed name moves nobody. */
    activeKey: left.find === find ? left.key : '',
    /** Leads from `FindField` to the row that was meant. */
    onLeave: () => {
      const best = find.trim() ? found[bestMatch(found, find, options.namesOf)] : undefined;
      setLeft({ find, key: best === undefined ? '' : options.keyOf(best) });
      focusGrid();
    },
  };
}
