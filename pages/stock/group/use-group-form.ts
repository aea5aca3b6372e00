import type { StockItem } from '@zarvo/native-contract/books/items/items';
import {
  createStockGroup,
  getStockGroup,
  type StockGroup,
  updateStockGroup,
} from '@zarvo/native-contract/books/stock-groups/stock-groups';
import { useMemo, useState } from 'react';
import { changeRows, editedRows, noEdits, type RowEdits, toggleStruck } from '~/kit/edit-grid/row-edits';
import { callBooks } from '~/runtime/books/call-books';
import { withOwnChanges } from '~/runtime/books/own-changes';
import { queryClient, refreshAfterAll } from '~/runtime/books/query-cache';
import { readItemsOf, showItems, stockGroupsQuery } from '../stock-queries';
import {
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
  isPackingChanged,
  packingIdentity,
} from './packing-rows';

/** The group as it is in the books with what was typed over it; a new one begins with `start`. */
export function useGroupForm(
  group: StockGroup | undefined,
  allItems: readonly StockItem[],
  { packings }: GroupLists,
  start: Partial<GroupFormValues>,
) {
  const saved = group && groupFormValues(group);
  const begin = saved ?? { ...blankGroup, ...start };
  /** Only where the two differ is a value the user's: all else follows the books, whoever changes them. */
  const [header, setHeader] = useState({ typed: begin, seen: saved ?? blankGroup });
  const values = withOwnChanges(saved ?? blankGroup, header.typed, header.seen);
  const loaded = useMemo(
    () => groupPackingRows(group ? allItems.filter(item => item.group === group.id) : [], packings),
    [allItems, packings, group],
  );
  const [edits, setEdits] = useState<RowEdits<GroupPackingRow>>(() =>
    loaded.length > 0 ? noEdits() : { ...noEdits(), added: [blankPackingRow()] },
  );
  const rows = useMemo(() => editedRows(loaded, edits, packingIdentity), [loaded, edits]);
  const form: GroupForm = { values, saved, rows };
  const packingsChanged = rows.some(isPackingChanged);

  /** The group as it is now, with the user's changes. */
  const readBody = async (id: string) => {
    const [{ data }, items] = await Promise.all([
      callBooks(getStockGroup, { parameters: { id } }),
      readItemsOf([id]),
    ]);
    return buildStockGroupBody({
      values: withOwnChanges(groupFormValues(data), header.typed, header.seen),
      rows: editedRows(groupPackingRows(items, packings), edits, packingIdentity),
    });
  };

  return {
    ...form,
    isDirty: packingsChanged || isGroupHeaderChanged(values, saved ?? blankGroup),
    /** What a new group began with is nothing that the user would lose. */
    isTouched: packingsChanged || isGroupHeaderChanged(values, begin),
    changeValues: (changes: Partial<GroupFormValues>) =>
      setHeader(before => {
        const seen = saved ?? blankGroup;
        return { typed: { ...withOwnChanges(seen, before.typed, before.seen), ...changes }, seen };
      }),
    changeRows: (changed: readonly GroupPackingRow[]) =>
      setEdits(before => changeRows(loaded, before, changed, packingIdentity)),
    addRow: () => setEdits(before => ({ ...before, added: [...before.added, blankPackingRow()] })),
    removeNewRow: (row: GroupPackingRow) =>
      setEdits(before => toggleStruck(loaded, before, row.key, packingIdentity)),
    /** Answers the group's id. */
    save: async (): Promise<string> => {
      const { data, items } = await refreshAfterAll(async () => {
        const { data } = group
          ? await callBooks(updateStockGroup, {
              parameters: { id: group.id },
              body: await readBody(group.id),
            })
          : await callBooks(createStockGroup, { body: buildStockGroupBody(form) });
        return { data, items: await readItemsOf([data.id]) };
      });
      queryClient.setQueryData<{ data: StockGroup[] }>(stockGroupsQuery.queryKey, before => ({
        data: [...(before?.data ?? []).filter(({ id }) => id !== data.id), data],
      }));
      showItems(items, data.id);
      if (group) {
        setHeader({ typed: begin, seen: begin });
        setEdits(noEdits());
      }
      return data.id;
    },
  };
}
