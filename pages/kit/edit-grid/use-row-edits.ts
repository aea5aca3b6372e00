import { type QueryKey, useQueryClient } from '@tanstack/react-query';
import { useMemo, useRef, useState } from 'react';
import { unsavedMessage } from '~/runtime/books/api-error';
import { refreshAfterAll } from '~/runtime/books/query-cache';
import { tellOverruled } from '../form/overruled';
import { keysAhead } from '../keyboard/keys-ahead';
import { nextFrameDrawn } from '../keyboard/next-frame';
import { useUnsavedEdits } from '../question/unsaved-edits';
import { loseBehind } from '../toast/tell-not-taken';
import type { EditGridColumn } from './column';
import { overruledCells } from './overruled-cells';
import {
  changeRows,
  dropTaken,
  editedRows,
  isReordered,
  keepEdits,
  keyAfterSave,
  noEdits,
  type RowEdits,
  type RowIdentity,
  toggleStruck,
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

/** Where the rows come from. */
export interface RowSource<Row> {
  /** The key of the query whose answer the rows are made of. */
  readonly queryKey: QueryKey;
  /** Reads the rows anew; those with these keys are enough. */
  readonly readNewest: (keys: ReadonlySet<string>) => Promise<readonly Row[]>;
  /** Puts saved rows into that answer. Without this function the user waits until all of it was read anew. */
  readonly showSaved?: (rows: readonly Row[]) => void;
  /** The choices of the address that tell which rows these are, where there are any. */
  readonly choices?: readonly string[];
}

/** The newest rows with the user's changes, as a save sends them. */
export interface RowsToSave<Row> {
  /** All rows but those to be deleted. */
  readonly kept: readonly Row[];
  /** The rows to be added, changed or deleted. */
  readonly unsaved: readonly Row[];
}

const NONE: ReadonlySet<string> = new Set();

/** What the screen around the grid needs of the edits, whatever their rows are. */
export type EditState = Pick<
  ReturnType<typeof useRowEdits<object>>,
  | 'grid'
  | 'focusGrid'
  | 'changed'
  | 'saving'
  | 'message'
  | 'discard'
  | 'cursorKey'
  | 'savedKey'
  | 'refusedKey'
>;

/**
 * Keeps what is edited in an `EditGrid` on the page until it is saved or discarded. Only the fields that the user has
 * changed are the user's: all else follows the books, on the screen and in what is sent. Give it the same identity from
 * one drawing to the next.
 */
export function useRowEdits<Row extends object>(
  loaded: readonly Row[],
  identity: RowIdentity<Row>,
  { queryKey, readNewest, showSaved, choices }: RowSource<Row>,
) {
  const queries = useQueryClient();
  const grid = useRef<HTMLDivElement>(null);
  /** The key of the row under the cursor. */
  const cursorKey = useRef('');
  const [edits, setEdits] = useState(noEdits<Row>);
  const [message, setMessage] = useState<EditMessage | null>(null);
  const [saving, setSaving] = useState(false);
  /** The row that the cursor stood on when the edits were saved. */
  const [savedRow, setSavedRow] = useState<Row>();
  const [refusedKey, setRefusedKey] = useState<string>();
  /** The keys that the books had when these edits were first sent. */
  const keysBefore = useRef<ReadonlySet<string>>(null);
  const { rowKey } = identity;

  const rows = useMemo(() => editedRows(loaded, edits, identity), [loaded, edits, identity]);
  const unsaved = useMemo(() => unsavedKeys(loaded, edits, identity), [loaded, edits, identity]);
  const changed = unsaved.size > 0 || isReordered(loaded, edits, identity);
  const savedKey = useMemo(
    () => savedRow && keyAfterSave(loaded, savedRow, identity),
    [loaded, savedRow, identity],
  );
  const focusGrid = () => grid.current?.focus({ preventScroll: true });
  const say = (text: string, failed = false) => setMessage(text ? { text, failed } : null);
  const edit = (after: (before: RowEdits<Row>) => RowEdits<Row>) => {
    setEdits(after);
    setSavedRow(undefined);
    setRefusedKey(undefined);
    // What was said of the save before no longer holds: neither that all is saved nor what was refused.
    setMessage(null);
  };
  const discard = (note = '') => {
    keysBefore.current = null;
    setEdits(noEdits());
    say(note);
  };
  useUnsavedEdits(changed, { saving, choices, discard });
  const readRowsToSave = async (columns: readonly EditGridColumn<Row>[]) => {
    const newest = await readNewest(unsaved);
    keysBefore.current ??= new Set(newest.map(rowKey));
    const left = dropTaken(newest, edits, keysBefore.current, identity);
    const all = editedRows(newest, left, identity);
    const keys = unsavedKeys(newest, left, identity);
    const rows: RowsToSave<Row> = {
      kept: all.filter(row => !edits.struck.has(rowKey(row))),
      unsaved: all.filter(row => keys.has(rowKey(row))),
    };
    return { rows, overruled: overruledCells(newest, left, identity, columns) };
  };

  return {
    grid,
    focusGrid,
    /** The rows with what the user has changed and added. */
    rows,
    unsaved,
    changed,
    saving,
    message,
    say,
    cursorKey,
    /** Where the cursor goes after a save: its row may have got another key and another place by it. */
    savedKey,
    /** The first row that a save couldn't save, unless it is the one under the cursor. */
    refusedKey,
    isStruck: (row: Row) => edits.struck.has(rowKey(row)),
    struckCount: edits.struck.size,
    /** Takes the grid's rows, all of them or those that are shown. */
    change: (after: readonly Row[]) => edit(edits => changeRows(loaded, edits, after, identity)),
    reorder: (order: readonly string[]) => edit(edits => ({ ...edits, order })),
    add: (row: Row) => edit(edits => ({ ...edits, added: [...edits.added, row] })),
    toggleDelete: (row: Row) => edit(edits => toggleStruck(loaded, edits, rowKey(row), identity)),
    discard,
    /**
     * Runs the function that sends the edits, and shows the sentence that it answers. The edits go once the new answer
     * is there, and stay after a failure. The columns name what the user is told of cells that somebody else had set,
     * too.
     */
    save: async (
      columns: readonly EditGridColumn<Row>[],
      send: (rows: RowsToSave<Row>) => Promise<string | SavedInPart>,
      failure?: string,
    ) => {
      if (saving || !changed) return;
      setSaving(true);
      setMessage(null);
      const behind = keysAhead.holdForSave();
      try {
        const [{ rows, overruled }, outcome] = await refreshAfterAll(async () => {
          const read = await readRowsToSave(columns);
          return [read, await send(read.rows)] as const;
        });
        const sent = rows.unsaved;
        keysBefore.current = null;
        const saved = typeof outcome === 'string';
        const failed = saved ? NONE : outcome.unsaved;
        tellOverruled(overruled.filter(({ row }) => !failed.has(row)));
        if (showSaved) showSaved(sent.filter(row => !failed.has(rowKey(row))));
        else await queries.invalidateQueries({ queryKey }, { cancelRefetch: false });
        setEdits(keepEdits(edits, failed, identity));
        setSavedRow(sent.find(row => rowKey(row) === cursorKey.current));
        const refused = sent.find(row => failed.has(rowKey(row)));
        if (refused && !failed.has(cursorKey.current)) setRefusedKey(rowKey(refused));
        say(saved ? outcome : outcome.problem, !saved);
        if (!saved) loseBehind(behind);
      } catch (error) {
        say(unsavedMessage(error, failure), true);
        // Keys that were typed on would take the refusal off the screen.
        loseBehind(behind);
      }
      setSaving(false);
      focusGrid();
      // Keys find the new rows, and the cursor where the save has put it.
      await nextFrameDrawn();
      behind.release();
      void keysAhead.play();
    },
  };
}
