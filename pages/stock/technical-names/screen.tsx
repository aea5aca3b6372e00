/*
 * Shows the technical names in a grid editor where each name carries its active ingredients. The
 * cached query gives the names, `nameRows` turns them into rows, and `NamedListEditor` holds the
 * editing and hands the changes back to `onSave`. `SOURCE` gives the editor the cache key and a
 * way to read the list directly, in the same row form as the rows it was loaded with.
 */
import { useQuery } from '@tanstack/react-query';
import {
  listTechnicalNames,
  saveTechnicalNames,
  type TechnicalName,
} from '@zarvo/native-contract/books/item-names/item-names';
import { joinActives, parseActives, splitTechnicalName } from '@zarvo/values/actives';
import { useMemo } from 'react';
import type { EditGridColumn } from '~/kit/edit-grid/column';
import { callBooks } from '~/runtime/books/call-books';
import { keyText } from '~/runtime/keyboard/key-text';
import { type NameRow, nameRows } from '../named-list/model';
import { NamedListEditor } from '../named-list/named-list-editor';
import { technicalNamesQuery } from '../stock-queries';
import styles from './screen.module.css';

/**
 * One shared array stands in while the query has no data. A new `[]` at each render would change
 * the dependency of `useMemo` and rebuild the rows every time.
 */
const NO_NAMES: TechnicalName[] = [];
const SOURCE = {
  queryKey: technicalNamesQuery.queryKey,
  // `callBooks` goes around the query and its `select`, so `.data` is unwrapped here and the rows
  // are made the same way as in `loaded`.
  readNewest: async () => nameRows((await callBooks(listTechnicalNames)).data),
};
const KIND = { noun: 'technical name', plural: 'technical names', longest: 150 };

const columns: EditGridColumn<NameRow>[] = [
  {
    key: 'ingredients',
    title: 'Active ingredients',
    width: 'minmax(16rem, 1fr)',
    edit: 'text',
    maxLength: 300,
    // Gives the row's own ingredients alone, while `display` below falls back to those parsed from
    // the name. A row can therefore show ingredients and still have an empty value.
    value: ({ ingredients = [] }) => joinActives(ingredients),
    // The typed text replaces the whole list of ingredients; the row is copied, not changed in
    // place.
    set: (row, text) => ({ ...row, ingredients: splitTechnicalName(text) }),
    // A name without ingredients gets those that it states itself when it is saved, and shows them already.
    display: ({ name, ingredients = [] }) =>
      joinActives(ingredients.length ? ingredients : parseActives(name)),
    // Marks the fallback text with a style of its own, under the same test as in `display`: the
    // row has no ingredients yet.
    cellClass: ({ ingredients = [] }) => (ingredients.length ? undefined : styles.stated),
  },
];

export function Screen() {
  const { data: names = NO_NAMES, error, isPending } = useQuery(technicalNamesQuery);
  const loaded = useMemo(() => nameRows(names), [names]);
  return (
    <NamedListEditor
      title="Technical Names"
      help={<Help />}
      kind={KIND}
      maxWidth="80rem"
      loaded={loaded}
      source={SOURCE}
      isPending={isPending}
      error={error}
      columns={columns}
      findPlaceholder="Letters of a name or ingredient"
      groupsFilter="technical"
      onSave={async changes => {
        // The braces drop the answer of the call, and a failed save rejects, so the editor learns
        // of it from the promise.
        await callBooks(saveTechnicalNames, { body: { technical_names: changes } });
      }}
    />
  );
}

function Help() {
  return (
    <>
      <p>
        The technical names groups are made of: the active ingredients with their strength and formulation, as
        on the label (for example AZOXYSTROBIN 18.2% + DIFENOCONAZOLE 11.4% SC). Each group names one in the
        group form (3 C); a name typed there that is not listed joins this list.
      </p>
      <p>
        Active ingredients are what the alternatives of an item are found by ({keyText('alternatives')} on a
        bill line, the item grid or the group form): groups of the same technical name first, then the same
        active ingredients in another strength or form, then groups sharing some of them. A name saved without
        ingredients takes the ones it states (shown in italics until saved); type them separated by +, for
        example AZOXYSTROBIN + DIFENOCONAZOLE, when the name is spelt differently.
      </p>
      <p>
        Type over a name to rename it on all its groups; type the name of another listed technical name to
        merge a misspelt one into it. {keyText('delete')} marks a name no group uses to delete,{' '}
        {keyText('new')} adds one, {keyText('save')} saves. Enter on Groups lists its groups.
      </p>
    </>
  );
}
