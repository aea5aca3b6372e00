/*
 * Edits the list of places in a grid and saves it as a whole. The query supplies the loaded
 * places, `useRowEdits` lays the unsaved changes over them, and `useFoundRows` picks the rows that
 * Find shows. Typed names pass through `renamePlace` before they enter a row. Counting, checking
 * for duplicates and saving work on all rows, not just on the shown ones.
 */
import { useQuery } from '@tanstack/react-query';
import { listPlaces, type Place, savePlaces } from '@zarvo/native-contract/books/places/places';
import { counted } from '@zarvo/values/format';
import { useCallback, useState } from 'react';
import { normalizeSearchText, rowMatcher } from '~/kit/choose/fuzzy-search';
import type { EditGridColumn } from '~/kit/edit-grid/column';
import { EditGridScreen } from '~/kit/edit-grid/edit-grid-screen';
import { useFoundRows } from '~/kit/edit-grid/found-rows';
import { newRowId } from '~/kit/edit-grid/new-row';
import { useRowEdits } from '~/kit/edit-grid/use-row-edits';
import { formatCount } from '~/kit/figures/formats';
import { AddHint } from '~/kit/keyboard/key-hint';
import { FindField } from '~/kit/report/find-field';
import { SimilarNote } from '~/kit/report/similar-note';
import { callBooks } from '~/runtime/books/call-books';
import { keyText } from '~/runtime/keyboard/key-text';
import { placesQuery } from '../places';
import { renamePlace } from './model';

/**
 * One shared array: a `[]` written in the component would be a new value at each render until the
 * places have loaded.
 */
const NO_PLACES: Place[] = [];
/**
 * Tells the edits how to follow a row. The id is its key, but only the name decides whether it
 * changed, so typing the old name back undoes a change. Saving sends names without ids, so a row
 * is found again by name. A changed row whose place was removed elsewhere is kept as it stands.
 */
const IDENTITY = {
  rowKey: ({ id }: Place) => id,
  isSame: (row: Place, loaded: Place) => row.name === loaded.name,
  titleOf: ({ name }: Place) => name,
  refoundBy: ({ name }: Place) => name,
  whenGone: (row: Place) => row,
};
const SOURCE = {
  queryKey: placesQuery.queryKey,
  // Asks the books directly, because the query's own data counts as fresh for 300,000 ms, five
  // minutes, and may lack what another computer has added since.
  readNewest: async () => (await callBooks(listPlaces)).data,
};

const matcher = rowMatcher(({ name }: Place) => [name]);

export function Screen() {
  const { data: places = NO_PLACES, error, isPending } = useQuery(placesQuery);
  const edits = useRowEdits(places, IDENTITY, SOURCE);
  const { rows, unsaved, isStruck } = edits;
  const [find, setFind] = useState('');

  const finding = normalizeSearchText(find) !== '';
  // Keeps its identity until `unsaved` changes, so it isn't a new function at each render.
  const isUnsaved = useCallback(({ id }: Place) => unsaved.has(id), [unsaved]);
  const { found, shown, activeKey, onLeave } = useFoundRows({
    rows,
    find,
    matcher,
    isUnsaved,
    keyOf: IDENTITY.rowKey,
    namesOf: ({ name }) => [name],
    focusGrid: edits.focusGrid,
  });

  const columns: EditGridColumn<Place>[] = [
    {
      key: 'name',
      title: 'Place (area / city)',
      width: 'minmax(16rem, 1fr)',
      edit: 'text',
      maxLength: 60,
      value: ({ name }) => name,
      // Compared with all rows, not the shown ones, so a duplicate that Find hides is refused as
      // well. Rows marked for deletion are left out, which frees their names: with GUNTUR struck,
      // another row may become GUNTUR.
      set: (row, text) =>
        renamePlace(
          row,
          text,
          rows.filter(other => !isStruck(other)),
        ),
    },
  ];
  const save = () =>
    edits.save(columns, async ({ kept }) => {
      // The body is the full list of names, not the changes: a place is deleted by being absent
      // from it. That is why `kept` has to build on the newest list, or a place added elsewhere
      // would be dropped.
      await callBooks(savePlaces, { body: { names: kept.map(({ name }) => name) } });
      return 'Places saved.';
    });

  return (
    <EditGridScreen
      title="Places"
      help={<Help />}
      maxWidth="40rem"
      edits={edits}
      onSave={() => void save()}
      choicesLabel="Find a place"
      choices={
        <FindField
          id="places-find"
          placeholder="Letters of a place"
          value={find}
          onFind={setFind}
          onLeave={onLeave}
        />
      }
      error={error}
      columns={columns}
      rows={shown}
      allRows={rows}
      activeKey={activeKey}
      rowKey={IDENTITY.rowKey}
      onRowsChange={edits.change}
      onAdd={() => edits.add({ id: newRowId(), name: '' })}
      onToggleDelete={edits.toggleDelete}
      isStruck={isStruck}
      isChanged={({ id }) => unsaved.has(id)}
      loading={isPending}
      emptyText={
        finding ? (
          'No place matches.'
        ) : (
          <>
            No places yet. <AddHint />
          </>
        )
      }
      count={
        <>
          <SimilarNote things="places" rows={found} find={find} />
          {finding && `${formatCount(shown.length)} of `}
          {counted(rows.length, 'place')}
          {edits.struckCount > 0 && ` · ${formatCount(edits.struckCount)} to delete`}
        </>
      }
      changedText="Changed"
      legend={{ add: 'Add', remove: 'Delete / keep' }}
    />
  );
}

/**
 * The keys for adding, deleting and saving are looked up through `keyText`, while Enter and the
 * arrows are written out.
 */
function Help() {
  return (
    <>
      <p>
        The towns and villages bills and accounts pick their place from. In a bill's Place or an account's
        City, typing how its name begins highlights the listed place (Enter takes it), with similar names
        below it. A place that is not listed can still be typed. A city typed on an account joins this list
        when the account is saved.
      </p>
      <p>
        Move with the arrow keys, type or press Enter to change a place, Enter again to keep it.{' '}
        {keyText('new')} adds a place, {keyText('delete')} marks one to delete (again to keep it),{' '}
        {keyText('save')} saves. Find narrows the list. Bills and accounts keep the place they recorded.
      </p>
    </>
  );
}
