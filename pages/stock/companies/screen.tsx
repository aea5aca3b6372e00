/*
 * Lets the user rename, merge, add and delete the companies that item groups are made by. The
 * cached query gives the rows that the editor starts from, and the source reads them again
 * straight from the books. Both pass through the same row builder, so the editor can compare like
 * with like. Saving sends the changes in one call.
 */
import { useQuery } from '@tanstack/react-query';
import {
  type ListedName,
  listItemCompanies,
  saveItemCompanies,
} from '@zarvo/native-contract/books/item-names/item-names';
import { useMemo } from 'react';
import { callBooks } from '~/runtime/books/call-books';
import { keyText } from '~/runtime/keyboard/key-text';
import { nameRows } from '../named-list/model';
import { NamedListEditor } from '../named-list/named-list-editor';
import { itemCompaniesQuery } from '../stock-queries';

/**
 * A shared empty list: a new one on each render would make the memo below build its rows again.
 */
const NO_COMPANIES: ListedName[] = [];
const SOURCE = {
  queryKey: itemCompaniesQuery.queryKey,
  // Calls the books directly, so the answer is not the one held in the query cache.
  readNewest: async () => nameRows((await callBooks(listItemCompanies)).data),
};
const KIND = { noun: 'company', plural: 'companies', longest: 60 };

export function Screen() {
  const { data: companies = NO_COMPANIES, error, isPending } = useQuery(itemCompaniesQuery);
  // Rows keep their identity until the query brings other companies.
  const loaded = useMemo(() => nameRows(companies), [companies]);
  return (
    <NamedListEditor
      title="Companies"
      help={<Help />}
      kind={KIND}
      maxWidth="56rem"
      loaded={loaded}
      source={SOURCE}
      isPending={isPending}
      error={error}
      findPlaceholder="Letters of a company"
      groupsFilter="company"
      onSave={async changes => {
        // Awaited so that a failed save rejects towards the editor; the answer itself is not
        // passed on.
        await callBooks(saveItemCompanies, { body: { companies: changes } });
      }}
    />
  );
}

function Help() {
  return (
    <>
      <p>
        The companies a group is made by. The group form (3 C) picks its company from this list: typing how
        its name begins highlights the listed company (Enter takes it), with similar names below it. A company
        that is not listed can still be typed and joins this list when the group is saved. Company-wise
        reports and price lists group items by these names.
      </p>
      <p>
        Type over a name to rename the company on all its groups. Type the name of another listed company to
        merge a misspelt one into it: when saved, its groups move to that company and the misspelling leaves
        the list. {keyText('delete')} marks a company no group names to delete (again to keep it),{' '}
        {keyText('new')} adds one, {keyText('save')} saves. Enter on Groups lists the company's groups.
      </p>
    </>
  );
}
