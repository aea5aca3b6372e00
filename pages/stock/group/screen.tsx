/*
 * Reads the lists that the group editor needs and shows one of four things: an error, a loading
 * line, a note that the group is missing, or the editor. The group is looked up by the id in the
 * address, and the editor gets the lists as props. All hooks run before the first return, as React
 * needs them in the same order on every render.
 */
import { useQuery } from '@tanstack/react-query';
import { Link } from '@tanstack/react-router';
import { listDocumentBooks } from '@zarvo/native-contract/books/document-books/document-books';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { useKeysAhead } from '~/kit/keyboard/keys-ahead';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { errorMessage } from '~/runtime/books/api-error';
import { booksQuery } from '~/runtime/books/call-books';
import { PageTitle } from '~/runtime/page-title';
import {
  gstRatesQuery,
  inventoryCategoriesQuery,
  itemCompaniesQuery,
  itemMastersQuery,
  packingsQuery,
  stockGroupsQuery,
  technicalNamesQuery,
} from '../stock-queries';
import { GroupEditor } from './group-editor';
import { categoryChoice } from './model';
import { AppStockGroupsGroupIdRoute as Route } from './route';
import styles from './screen.module.css';

/** A product with all its packings; the id `new` is a product that isn't saved yet. */
export function Screen() {
  const { groupId } = Route.useParams();
  const { item = '' } = Route.useSearch();
  const groups = useQuery(stockGroupsQuery);
  const items = useQuery(itemMastersQuery);
  const packings = useQuery(packingsQuery);
  const rates = useQuery(gstRatesQuery);
  const categories = useQuery(inventoryCategoriesQuery);
  const technicalNames = useQuery(technicalNamesQuery);
  const companies = useQuery(itemCompaniesQuery);
  const isNew = groupId === 'new';
  // Kept out of the lists below: if the document books can't be read, the editor still opens, with
  // an empty list in their place.
  const books = useQuery(booksQuery(listDocumentBooks));

  // Only a list that was never read counts as missing: one that can't be read anew must not take away what is being
  // typed.
  const lists = [groups, items, packings, rates, categories, technicalNames, companies];
  const failed = lists.find(({ error, data }) => error && !data);
  // An empty array is truthy, so books without any groups count as loaded and a first one can be
  // made.
  const isLoaded =
    groups.data &&
    items.data &&
    packings.data &&
    rates.data &&
    categories.data &&
    technicalNames.data &&
    companies.data;
  useKeysAhead(failed !== undefined || Boolean(isLoaded && !books.isPending));
  // Must come before the loading line: a list that failed has no data, so isLoaded would stay
  // false and hide the error.
  if (failed) return <Alert>{errorMessage(failed.error)}</Alert>;
  if (!isLoaded || books.isPending) return <p className={styles.status}>Loading…</p>;

  // Undefined for `new` as well, which is how the editor is given a product without a saved group.
  const group = groups.data.find(({ id }) => id === groupId);
  if (!group && !isNew) {
    return (
      <>
        <PageTitle title="Group not found" />
        <WorkbenchHeader title="Group not found">
          <Link to="/stock/groups" className={toolbarButtonClass()}>
            Group list
          </Link>
        </WorkbenchHeader>
        <Alert>This group is not in the books (it may have been deleted).</Alert>
      </>
    );
  }
  // The key makes React build the editor anew for another group, so state held inside it isn't
  // carried over.
  return (
    <GroupEditor
      key={groupId}
      group={group}
      item={item}
      items={items.data}
      packings={packings.data}
      rates={rates.data}
      categories={categoryChoice(categories.data, books.data?.data.books ?? [])}
      technicalNames={technicalNames.data}
    />
  );
}

function Alert({ children }: { children: string }) {
  return (
    <p role="alert" className={styles.alert}>
      {children}
    </p>
  );
}
