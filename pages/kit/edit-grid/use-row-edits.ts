import { type QueryKey, useQueryClient } from '@tanstack/react-query';
import { useMemo, useRef, useState } from 'react';
import { errorMessage } from '~/runtime/books/api-error';
import { refreshAfterAll } from '~/runtime/books/query-cache';
import {
  editedRows,
  isReordered,
  keepEdits,
  noEdits,
  type RowEdits,
  type RowIdentity,
  unsavedKeys,
} from './row-edits';

/** What the screen last said of its rows. */
interface EditMessage {
  readonly text: string;
  readonly failed: boolean;
}

/** Some rows were saved, and others, by their keys, were not. */
export interface SavedInPart {
  readonly problem: string;
  readonly unsaved: ReadonlySet<string>;
}

/** What the screen around the grid needs of the edits, whatever their rows are. */
export type EditState = Pick<
  ReturnType<typeof useRowEdits<unknown>>,
  'grid' | 'focusGrid' | 'changed' | 'saving' | 'message' | 'discard'
>;

/**
 * Keeps what is edited in an `EditGrid` on the page until it is saved or discarded. `queryKey` is that of the
 * answer that the rows come from. Give it the same identity from one drawing to the next.
 */
export function useRowEdits<Row>(loaded: readonly Row[], identity: RowIdentity<Row>, queryKey: QueryKey) {
  const queries = useQueryClient();
  const grid = useRef<HTMLDivElement>(null);
  const [edits, setEdits] = useState(noEdits<Row>);
  const [message, setMessage] = useState<EditMessage | null>(null);
  const [saving, setSaving] = useState(false);
  const { rowKey } = identity;

  const rows = useMemo(() => editedRows(loaded, edits, identity), [loaded, edits, identity]);
  const unsaved = useMemo(() => unsavedKeys(loaded, edits, identity), [loaded, edits, identity]);
  const changed = unsaved.size > 0 || isReordered(loaded, edits, identity);
  const focusGrid = () => grid.current?.focus({ preventScroll: true });
  const say = (text: string, failed = false) => setMessage(text ? { text, failed } : null);
  const edit = (after: Partial<RowEdits<Row>>) => {
    setEdits({ ...edits, ...after });
    // A save is no news any more; a failure still is.
    setMessage(before => (before?.failed ? before : null));
  };

  return {
    grid,
    focusGrid,
    /** With what the user has changed and added. */
    rows,
    unsaved,
    changed,
    saving,
    message,
    say,
    isStruck: (row: Row) => edits.struck.has(rowKey(row)),
    struckCount: edits.struck.size,
    /** Takes the grid's rows, all of them or those that are shown. */
    change: (after: readonly Row[]) => {
      const before = new Set(rows);
      const touched = after.filter(row => !before.has(row));
      edit({ changed: new Map([...edits.changed, ...touched.map(row => [rowKey(row), row] as const)]) });
    },
    reorder: (order: readonly string[]) => edit({ order }),
    add: (row: Row) => edit({ added: [...edits.added, row] }),
    /** A row that was never saved goes at once. */
    toggleDelete: (row: Row) => {
      const key = rowKey(row);
      const added = edits.added.filter(other => rowKey(other) !== key);
      const struck = new Set(edits.struck);
      if (added.length < edits.added.length) edit({ added });
      else if (struck.delete(key)) edit({ struck });
      else edit({ struck: struck.add(key) });
    },
    /** The same edits made to a newer list, without the rows to be deleted. */
    applyTo: (newer: readonly Row[]) =>
      editedRows(newer, edits, identity).filter(row => !edits.struck.has(rowKey(row))),
    discard: (note = '') => {
      setEdits(noEdits());
      say(note);
    },
    /**
     * Runs what saves the edits, and drops them once the new answer is there. It answers the sentence to
     * show; after a failure the edits stay.
     */
    save: async (send: () => Promise<string | SavedInPart>, failure = 'Not saved — ') => {
      if (saving || !changed) return;
      setSaving(true);
      setMessage(null);
      try {
        const outcome = await refreshAfterAll(send);
        await queries.invalidateQueries({ queryKey }, { cancelRefetch: false });
        const saved = typeof outcome === 'string';
        setEdits(saved ? noEdits() : keepEdits(edits, outcome.unsaved, identity));
        say(saved ? outcome : outcome.problem, !saved);
      } catch (error) {
        say(failure + errorMessage(error), true);
      }
      setSaving(false);
      focusGrid();
    },
  };
}
