import { type QueryClient, useQueryClient } from '@tanstack/react-query';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import {
  createStockGroup,
  type StockGroup,
  updateStockGroup,
} from '@zarvo/native-contract/books/stock-groups/stock-groups';
import { useMemo, useState } from 'react';
import { callBooks } from '~/runtime/books/call-books';
import { itemMastersQuery, stockGroupsQuery } from '../stock-queries';
import {
  arePackingsChanged,
  blankGroup,
  buildStockGroupBody,
  type GroupForm,
  type GroupFormValues,
  type GroupLists,
  groupFormValues,
  isGroupHeaderChanged,
} from './model';
import {
  blankPackingRow,
  type GroupPackingRow,
  groupPackingRows,
  type PackingEdits,
  packingEdits,
} from './packing-rows';

/** Only what was typed is held: what it leaves alone follows the books, whoever changes them. */
interface GroupEdits {
  values: Partial<GroupFormValues>;
  packings: PackingEdits;
}

const NO_EDITS: GroupEdits = { values: {}, packings: { changed: new Map(), added: [] } };

/** The group as it is in the books with what was typed over it; a new one begins with `start`. */
export function useGroupForm(
  group: StockGroup | undefined,
  allItems: readonly StockItem[],
  { packings }: GroupLists,
  start: Partial<GroupFormValues>,
) {
  const queries = useQueryClient();
  const items = useMemo(
    () => allItems.filter(item => item.entry_type === 'ITEM' && item.group === group?.id),
    [allItems, group?.id],
  );
  const [edits, setEdits] = useState<GroupEdits>(() =>
    items.length > 0
      ? NO_EDITS
      : { values: group ? {} : start, packings: { changed: new Map(), added: [blankPackingRow()] } },
  );
  const saved = group && groupFormValues(group);
  const rows = useMemo(
    () => groupPackingRows(items, packings, edits.packings),
    [items, packings, edits.packings],
  );
  const form: GroupForm = { values: { ...blankGroup, ...saved, ...edits.values }, saved, rows };
  const packingsChanged = arePackingsChanged(rows);

  return {
    ...form,
    isDirty: packingsChanged || isGroupHeaderChanged(edits.values, saved ?? blankGroup),
    /** What a new group began with is nothing that the user would lose. */
    isTouched: packingsChanged || isGroupHeaderChanged(edits.values, saved ?? { ...blankGroup, ...start }),
    changeValues: (values: Partial<GroupFormValues>) =>
      setEdits(before => ({ ...before, values: { ...before.values, ...values } })),
    changeRows: (changed: readonly GroupPackingRow[]) =>
      setEdits(before => ({ ...before, packings: packingEdits(changed) })),
    /** Answers the group's id. */
    save: async (): Promise<string> => {
      const body = buildStockGroupBody(form);
      const { data } = group
        ? await callBooks(updateStockGroup, { parameters: { id: group.id }, body })
        : await callBooks(createStockGroup, { body });
      await showSaved(queries, data);
      if (group) setEdits(NO_EDITS);
      return data.id;
    },
  };
}

/** The edits stay on the screen until the lists hold what was saved. */
async function showSaved(queries: QueryClient, group: StockGroup): Promise<void> {
  queries.setQueryData<{ data: StockGroup[] }>(stockGroupsQuery.queryKey, before => ({
    data: [...(before?.data ?? []).filter(({ id }) => id !== group.id), group],
  }));
  const { queryKey } = itemMastersQuery;
  await queries.refetchQueries({ queryKey, exact: true }, { cancelRefetch: false });
}
