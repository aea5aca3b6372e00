import type { StockItem } from '@zarvo/native-contract/books/items/items';
import {
  createStockGroup,
  getStockGroup,
  type StockGroup,
  updateStockGroup,
} from '@zarvo/native-contract/books/stock-groups/stock-groups';
import { useMemo, useState } from 'react';
import { overruledCells } from '~/kit/edit-grid/overruled-cells';
import { changeRows, editedRows, noEdits, type RowEdits, toggleStruck } from '~/kit/edit-grid/row-edits';
import { changesOfForm, tellOverruled } from '~/kit/form/overruled';
import { callBooks } from '~/runtime/books/call-books';
import { typeOn, withOwnChanges } from '~/runtime/books/own-changes';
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
import { packingColumns } from './packing-columns';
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
  /**
   * What was typed, and what the user saw when he typed it. Where the two differ, the value is the user's; all else
   * follows the books, whoever changes them.
   */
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

  /** Saves a group with the user's changes laid over it as it is now. */
  const update = async (id: string, fields: HTMLFormElement) => {
    const [newest, items] = await Promise.all([
      callBooks(getStockGroup, { parameters: { id } }),
      readItemsOf([id]),
    ]);
    const { withOwnChanges, overruled } = changesOfForm(fields);
    const newestRows = groupPackingRows(items, packings);
    const body = buildStockGroupBody({
      values: withOwnChanges(groupFormValues(newest.data), header.typed, header.seen),
      rows: editedRows(newestRows, edits, packingIdentity),
    });
    const { data } = await callBooks(updateStockGroup, { parameters: { id }, body });
    const columns = packingColumns(values.name, packings, rows);
    tellOverruled([...overruled, ...overruledCells(newestRows, edits, packingIdentity, columns)]);
    return data;
  };

  return {
    ...form,
    isDirty: packingsChanged || isGroupHeaderChanged(values, saved ?? blankGroup),
    /** Only changes count, and not what a new group began with: the user would lose nothing by that. */
    isTouched: packingsChanged || isGroupHeaderChanged(values, begin),
    /** What the user has typed, without what follows the books. */
    typed: {
      header: header.typed,
      changed: [...edits.changed],
      added: edits.added,
      struck: [...edits.struck],
    },
    changeValues: (changes: Partial<GroupFormValues>) =>
      setHeader(before => typeOn(before, saved ?? blankGroup, changes)),
    changeRows: (changed: readonly GroupPackingRow[]) =>
      setEdits(before => changeRows(loaded, before, changed, packingIdentity)),
    addRow: () => setEdits(before => ({ ...before, added: [...before.added, blankPackingRow()] })),
    removeNewRow: (row: GroupPackingRow) =>
      setEdits(before => toggleStruck(loaded, before, row.key, packingIdentity)),
    /** Saves the group and answers its id; `fields` is the form of what its packings share. */
    save: async (fields: HTMLFormElement): Promise<string> => {
      const { data, items } = await refreshAfterAll(async () => {
        const data = group
          ? await update(group.id, fields)
          : (await callBooks(createStockGroup, { body: buildStockGroupBody(form) })).data;
        // The group is saved, also where its items can't be read: the list of all comes anew in any case.
        return { data, items: await readItemsOf([data.id]).catch(() => null) };
      });
      queryClient.setQueryData<{ data: StockGroup[] }>(stockGroupsQuery.queryKey, before => ({
        data: [...(before?.data ?? []).filter(({ id }) => id !== data.id), data],
      }));
      if (items) showItems(items, data.id);
      if (group) {
        setHeader({ typed: begin, seen: begin });
        setEdits(noEdits());
      }
      return data.id;
    },
  };
}
