/*
 * Lists the stock entries of the chosen item and opens an editor above the list for the godowns of
 * one entry. The entries are loaded by product, given keys by `entryLines` and shown in columns
 * built from the godowns. Only the key of the opened entry is held as state; the entry itself is
 * looked up in the current lines.
 */
import { useQuery } from '@tanstack/react-query';
import {
  type Godown,
  listStockSources,
  type StockPoolEntry,
} from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { useMemo, useRef, useState } from 'react';
import { whenEditsMayGo } from '~/kit/question/unsaved-edits';
import { useReportAnswer } from '~/kit/report/report-answer';
import { plainView } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { godownsQuery } from '../godown-names';
import { AllocationEditor } from './allocation-editor';
import { entryColumns } from './columns';
import { entryLines } from './model';
import type { PoolViewProps } from './pool-choices';
import { chooseItemText, poolList } from './pool-frame';

/**
 * Shared empty lists keep the same identity between renders, so the memos below don't run again
 * while there is no data.
 */
const NO_ENTRIES: StockPoolEntry[] = [];
const NO_GODOWNS: Godown[] = [];

/** Where the goods of each entry of an item went to or came from. */
export function StockLocations({ search, patch }: PoolViewProps) {
  const { product } = search;
  /** The key of the entry whose godowns are edited; empty for none. */
  const [opened, setOpened] = useState('');
  const { data: godowns = NO_GODOWNS, error } = useQuery(godownsQuery);
  const sources = booksQuery(listStockSources, { query: { product } });
  const { answer, state } = useReportAnswer(sources, product !== '');
  // The product is tested here as well, so that no rows show without an item, whatever `answer`
  // still holds.
  const entries = product ? (answer?.data ?? NO_ENTRIES) : NO_ENTRIES;
  const view = useMemo(() => plainView(entryLines(entries)), [entries]);
  const table = useMemo(() => entryColumns(godowns), [godowns]);
  const grid = useRef<HTMLDivElement>(null);
  // Looked up on each render, so the editor gets the entry as last loaded. If the key is no longer
  // among the lines, as after a change of item, the editor is not drawn.
  const entry = view.lines.find(({ id }) => id === opened);
  const close = () => {
    setOpened('');
    // The editor goes away on closing, so the focus is handed to the grid, without scrolling it.
    grid.current?.focus({ preventScroll: true });
  };

  // Opening the entry that is already open does nothing. Opening another goes through
  // `whenEditsMayGo` first, and the editor's key then gives that entry an editor with fresh state.
  return (
    <StockVariantScreen
      {...poolList({ search, patch })}
      things="entries"
      table={table}
      view={view}
      sortKeys={[]}
      markable={false}
      showTotals={false}
      gridRef={grid}
      {...state}
      loading={product !== '' && state.loading}
      error={error ?? state.error}
      unchosen={!product && 'No item chosen'}
      emptyText={product ? 'No stock entries for this item.' : chooseItemText(search)}
      jumpText={({ reference }) => reference}
      onOpen={({ id }) => id !== opened && whenEditsMayGo(() => setOpened(id))}
      openLabel="Godowns of the entry"
      pinned={3}
      above={
        entry && (
          <AllocationEditor
            key={entry.id}
            entry={entry}
            godowns={godowns}
            queryKey={sources.queryKey}
            product={product}
            onClose={close}
          />
        )
      }
    />
  );
}
