/*
 * Lets the user add, rename and delete godowns in an editable grid. The loaded list feeds
 * `useRowEdits`, whose rows the grid draws and changes. Saving passes the unsaved rows to
 * `saveEach`, and `saveRow` picks the create, remove or update call for a row by its state.
 */
import { useQuery } from '@tanstack/react-query';
import {
  createGodown,
  type Godown,
  listGodowns,
  removeGodown,
  updateGodown,
} from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { counted, singleSpaced } from '@zarvo/values/format';
import { useMemo } from 'react';
import type { EditGridColumn } from '~/kit/edit-grid/column';
import { EditGridScreen } from '~/kit/edit-grid/edit-grid-screen';
import { isNewRow, newRowId } from '~/kit/edit-grid/new-row';
import { saveEach } from '~/kit/edit-grid/save-each';
import { useRowEdits } from '~/kit/edit-grid/use-row-edits';
import { AddHint } from '~/kit/keyboard/key-hint';
import { callBooks } from '~/runtime/books/call-books';
import { godownsQuery } from '../godown-names';
import { PoolChoices, type PoolViewProps } from './pool-choices';
import { HELP, TITLE } from './pool-frame';

/**
 * One shared array: a new `[]` on every render would count as a changed list while nothing is
 * loaded, and the `saved` map would be rebuilt each time.
 */
const NO_GODOWNS: Godown[] = [];
const IDENTITY = {
  rowKey: ({ id }: Godown) => id,
  // The name and the code are the only fields typed here, so they alone decide whether a row
  // differs from the loaded one.
  isSame: (row: Godown, loaded: Godown) => row.name === loaded.name && row.code === loaded.code,
  titleOf: ({ name }: Godown) => name || 'new godown',
  refoundBy: ({ name }: Godown) => name,
  whenGone: (row: Godown) => row,
};
const SOURCE = {
  queryKey: godownsQuery.queryKey,
  readNewest: async () => (await callBooks(listGodowns)).data,
  choices: ['view'],
};

const COLUMNS: readonly EditGridColumn<Godown>[] = [
  {
    key: 'code',
    title: 'Code',
    width: '9rem',
    edit: 'text',
    maxLength: 20,
    value: ({ code }) => code,
    set: (row, text) => ({ ...row, code: text.trim() }),
  },
  {
    key: 'name',
    title: 'Godown',
    width: 'minmax(16rem, 1fr)',
    edit: 'text',
    maxLength: 60,
    value: ({ name }) => name,
    set: (row, text) => {
      // The test is on the tidied text. An empty name gives an error object in place of a row,
      // while an empty code is accepted.
      const name = singleSpaced(text);
      return name ? { ...row, name } : { error: 'Enter the godown name.' };
    },
  },
];

/** The places that the shop keeps its stock in. */
export function GodownsEditor({ search, patch }: PoolViewProps) {
  const { data: godowns = NO_GODOWNS, error, isPending } = useQuery(godownsQuery);
  const edits = useRowEdits(godowns, IDENTITY, SOURCE);
  const { rows, isStruck } = edits;
  // The loaded godowns by id, for `isChanged` to compare a cell with what was loaded.
  const saved = useMemo(() => new Map(godowns.map(godown => [godown.id, godown])), [godowns]);

  const saveRow = async (row: Godown) => {
    const { id, code, name } = row;
    const body = { code, name };
    // New rows must be tested for first: their id comes from `newRowId` and not from the books, so
    // it would mean nothing in a remove or update call. A create therefore sends only the code and
    // the name.
    if (isNewRow(row)) await callBooks(createGodown, { body });
    else if (isStruck(row)) await callBooks(removeGodown, { parameters: { id } });
    else await callBooks(updateGodown, { parameters: { id }, body });
  };
  const save = () =>
    edits.save(COLUMNS, ({ unsaved }) =>
      saveEach(unsaved, {
        identity: IDENTITY,
        save: saveRow,
        savedText: 'Godowns saved.',
      }),
    );

  return (
    <EditGridScreen
      title={TITLE}
      help={HELP}
      label="Godowns"
      maxWidth="44rem"
      edits={edits}
      onSave={() => void save()}
      choicesLabel="Stock pool choices"
      choices={<PoolChoices search={search} patch={patch} />}
      beginsAtChoices={!search.at}
      intoGrid="Into the godowns"
      error={error}
      columns={COLUMNS}
      rows={rows}
      rowKey={IDENTITY.rowKey}
      onRowsChange={edits.change}
      onAdd={() => edits.add({ id: newRowId(), code: '', name: '' })}
      addLabel="Add godown"
      onToggleDelete={edits.toggleDelete}
      isStruck={isStruck}
      isChanged={(row, key) => {
        // A new row has no loaded counterpart. Its blank code then equals the fallback and counts
        // as unchanged, while its name, even a blank one, differs from undefined and counts as
        // changed.
        const before = saved.get(row.id);
        return key === 'code' ? row.code !== (before?.code ?? '') : row.name !== before?.name;
      }}
      loading={isPending}
      emptyText={
        <>
          No godowns. <AddHint />
        </>
      }
      count={counted(rows.length, 'godown')}
      changedText="Changed"
      legend={{ add: 'Add', remove: 'Delete / keep' }}
    />
  );
}
