/*
 * Shows the group, representative and area of the accounts in a grid, where they are changed one
 * by one or for all shown rows at once. Accounts become rows in groupingRows, useRowEdits lays the
 * unsaved changes over them, and the type, place and Find then narrow what is shown. Edits are
 * held for all rows and not just the shown ones, so a change outlives the choice it was made
 * under. Saving sends the changed rows and then names accounts whose statement doesn't follow
 * their new group.
 */
import { useQuery } from '@tanstack/react-query';
import {
  type AccountGroup,
  saveAccountGrouping,
} from '@zarvo/native-contract/books/account-groups/account-groups';
import type { Account } from '@zarvo/native-contract/books/accounts/accounts';
import type { Collections } from '@zarvo/native-contract/books/records/records';
import { counted } from '@zarvo/values/format';
import { normalizePlace } from '@zarvo/values/ledger-name';
import { useMemo, useState } from 'react';
import { areOnlySimilar } from '~/kit/choose/fuzzy-search';
import { optionsOf } from '~/kit/choose/options-of';
import { isRefusal } from '~/kit/edit-grid/column';
import { EditGridScreen } from '~/kit/edit-grid/edit-grid-screen';
import { useFoundRows } from '~/kit/edit-grid/found-rows';
import { useRowEdits } from '~/kit/edit-grid/use-row-edits';
import { SelectField } from '~/kit/fields/select';
import { formatCount } from '~/kit/figures/formats';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { FindField } from '~/kit/report/find-field';
import { useSearchPatch } from '~/kit/report/report-search';
import { SimilarNote } from '~/kit/report/similar-note';
import { callBooks } from '~/runtime/books/call-books';
import { queryClient } from '~/runtime/books/query-cache';
import { keyText } from '~/runtime/keyboard/key-text';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { accountGroupsQuery, accountsQuery, accountTypesQuery } from '../account-queries';
import { groupingColumns } from './columns';
import { accountsStaying } from './group-statements';
import {
  chooseGroupingRows,
  type GroupingRow,
  groupedAccount,
  groupingFields,
  groupingRows,
  isSameGrouping,
  knownPlaces,
  knownRepresentatives,
  matchGroupings,
  resolveGroupName,
} from './model';
import { parseGroupingSearch, AppAccountsGroupingRoute as Route } from './route';
import { SetForShown, type SharedValue } from './set-for-shown';

const ALL = { value: '', label: '* All' };
/**
 * Made once, outside the component: a new empty array on each render would make the memos below
 * run again while the data is loading.
 */
const NO_ACCOUNTS: Account[] = [];
const NO_TYPES: Collections['account_types'][] = [];
const NO_GROUPS: AccountGroup[] = [];
/**
 * A changed account gets no special treatment by Find: like all others it is shown only if it fits, or stands under the
 * cursor.
 */
const isNeverKept = () => false;
/**
 * Tells useRowEdits what a row is called and when it is the same as loaded. Kept outside the
 * component, so it is the same object on each render.
 */
const IDENTITY = {
  rowKey: ({ id }: GroupingRow) => id,
  titleOf: ({ name }: GroupingRow) => name,
  isSame: isSameGrouping,
};

export function Screen() {
  const search = Route.useSearch();
  const { type, place, q } = search;
  const patch = useSearchPatch(parseGroupingSearch);
  const readOnly = isReadOnlyRuntime(useRuntime());
  const { data: accounts = NO_ACCOUNTS, error, isPending } = useQuery(accountsQuery);
  const { data: types = NO_TYPES } = useQuery(accountTypesQuery);
  const { data: groups = NO_GROUPS } = useQuery(accountGroupsQuery);
  const [shared, setShared] = useState<SharedValue>({ field: 'representative', text: '' });

  // The rows as they were loaded, without edits. Unsaved changes are measured against them, so
  // nothing typed may get in here.
  const loaded = useMemo(() => groupingRows(accounts, types), [accounts, types]);
  const loadedById = useMemo(() => new Map(loaded.map(row => [row.id, row])), [loaded]);
  const edits = useRowEdits(loaded, IDENTITY, {
    queryKey: accountsQuery.queryKey,
    // Runs the query's own function and not the cache, so that the rows are read anew, and builds
    // them by the same rules as the loaded ones. Otherwise mere spelling would pass for a
    // difference.
    readNewest: async () => {
      const { queryKey, queryFn } = accountsQuery;
      return groupingRows(await queryFn({ client: queryClient, queryKey }), types);
    },
    // Writes the saved values into the cached list, so that it needn't be read again for them.
    // Accounts that weren't saved stay the same objects, and if no list is cached, none is made.
    showSaved: saved => {
      const changes = new Map(saved.map(row => [row.id, groupedAccount(row)]));
      queryClient.setQueryData<Account[]>(accountsQuery.queryKey, accounts =>
        accounts?.map(account => {
          const change = changes.get(account.id);
          return change ? { ...account, ...change } : account;
        }),
      );
    },
  });
  const { rows, unsaved } = edits;
  // Works on the rows with their edits: an account given the area TENALI fits that place before it
  // is saved.
  const chosen = useMemo(() => chooseGroupingRows(rows, { type, place }), [rows, type, place]);
  const { found, shown, activeKey, onLeave } = useFoundRows({
    rows: chosen,
    find: q,
    matcher: matchGroupings,
    isUnsaved: isNeverKept,
    keyOf: IDENTITY.rowKey,
    namesOf: ({ name }) => [name],
    focusGrid: edits.focusGrid,
  });
  // Accounts that merely have the letters aren't meant, so that none of them is set.
  const settable = areOnlySimilar(found, q) ? 0 : shown.length;
  const columns = useMemo(() => groupingColumns(groups, !type), [groups, type]);
  // Representatives and areas come from the loaded rows, so the suggestions don't shift while
  // someone types; a new name joins them once the loaded accounts have it. The areas include the
  // cities and also fill the Place choice.
  const known = useMemo(
    () => ({
      group: groups.map(({ name }) => name),
      representative: knownRepresentatives(loaded),
      area: knownPlaces(loaded),
    }),
    [groups, loaded],
  );

  // Gives every shown row the same value through the same edits.change as typing in the grid, so
  // nothing is sent until the user saves.
  const setForShown = () => {
    // The key is switched off by read-only mode and by having nothing to set, but not by a running
    // save, which is caught here.
    if (readOnly || edits.saving || !settable) return;
    const { field, text } = shared;
    // A group must be one of the listed ones and may be typed by its beginning; the other fields
    // take any text in normalized form. Empty text is a value too: it clears the field, and the
    // message calls it (blank).
    const value = field === 'group' ? resolveGroupName(text, groups) : normalizePlace(text);
    // The refusal comes before any change, so either all shown rows get the value or none does.
    if (isRefusal(value)) return edits.say(value.error, true);
    edits.change(shown.map(row => ({ ...row, [field]: value })));
    const label = groupingFields.find(option => option.value === field)?.label;
    edits.say(
      `${label} ${value || '(blank)'} set for ${counted(shown.length, 'account')} (${keyText('save')} saves).`,
    );
    edits.focusGrid();
  };
  // The function given to edits.save gets the changed rows, sends them and returns the message for
  // the user. If the call throws, no message of success is made.
  const save = () =>
    edits.save(columns, async ({ unsaved: changed }) => {
      await callBooks(saveAccountGrouping, { body: { accounts: changed.map(groupedAccount) } });
      // Only accounts with a new group are checked: one with just a new area has no reason to
      // change its statement. loadedById is the map of the render that began this save, so it
      // still has the old groups even if the cache has been updated meanwhile.
      const regrouped = changed.filter(row => row.group !== loadedById.get(row.id)?.group);
      const staying = accountsStaying(regrouped, { accounts, types, groups });
      // With nobody staying behind the second part is empty, and trim removes the space before it:
      // "2 accounts saved."
      return `${counted(changed.length, 'account')} saved. ${staying}`.trim();
    });
  // In read-only mode the key has no action at all; otherwise it is off while there is no row to
  // set.
  useScreenKeys({
    change: readOnly ? undefined : { run: setForShown, label: 'Set for shown', enabled: settable > 0 },
  });

  return (
    <EditGridScreen
      title="A/c Grouping"
      help={<Help />}
      edits={edits}
      onSave={() => void save()}
      choicesLabel="Grouping choices"
      choices={
        <>
          <SelectField
            label="A/c type"
            fieldWidth="12.5rem"
            options={[ALL, ...optionsOf(types)]}
            value={type}
            onValueChange={next => void patch({ type: next })}
          />
          <SelectField
            label="Place"
            fieldWidth="11.5rem"
            options={[ALL, ...known.area.map(town => ({ value: town, label: town }))]}
            value={place}
            onValueChange={next => void patch({ place: next })}
          />
          <FindField
            id="grouping-find"
            placeholder="Name, group, representative…"
            value={q}
            onFind={next => void patch({ q: next })}
            onLeave={onLeave}
          />
          {!readOnly && (
            <SetForShown
              value={shared}
              onChange={setShared}
              suggestions={known[shared.field]}
              count={settable}
              onSet={setForShown}
            />
          )}
        </>
      }
      error={error}
      columns={columns}
      rows={shown}
      allRows={rows}
      activeKey={activeKey}
      rowKey={IDENTITY.rowKey}
      onRowsChange={edits.change}
      isChanged={(row, key) => {
        // Name, city and type aren't grouping fields, so their cells don't get marked. In a
        // changed row only the cells that differ from the loaded row are: with a new area, the
        // area but not the group.
        const field = groupingFields.find(({ value }) => value === key)?.value;
        return field !== undefined && unsaved.has(row.id) && row[field] !== loadedById.get(row.id)?.[field];
      }}
      loading={isPending}
      emptyText={rows.length ? 'No account matches. Change the type, place or Find.' : 'No accounts yet.'}
      count={
        <>
          <SimilarNote things="accounts" rows={found} find={q} />
          {shown.length < rows.length && `${formatCount(shown.length)} of `}
          {counted(rows.length, 'account')}
        </>
      }
      changedText={`${formatCount(unsaved.size)} changed`}
    />
  );
}

/**
 * The keys are named through keyText and not written out, so the help agrees with the message
 * shown after setting a value.
 */
function Help() {
  return (
    <>
      <p>
        Every account's group, representative and area. The area-wise and representative-wise reports group by
        them; a blank area is the account's city.
      </p>
      <p>
        Show a type or a place, or Find an account. Move with the arrow keys and type over a group,
        representative or area; Enter keeps it and moves on. A group is one of the account groups: its first
        letters are enough. To give every shown account the same value, choose the column beside Set, type the
        value and set it ({keyText('change')}). {keyText('save')} saves every change.
      </p>
    </>
  );
}
