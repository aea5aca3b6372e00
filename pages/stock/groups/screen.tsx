/*
 * Shows the stock groups as a list that is narrowed by company, technical name and a typed text,
 * and from which a group is opened, added or deleted. The choices live in the address: they are
 * read from it on each render, and a changed field goes back through the patch. The answered
 * groups pass through groupLines and plainView on their way to the table. Only the current row's
 * id and the last message are held as local state; the row comes from the table's cursor, and
 * deletion works on it.
 */
import { useQuery } from '@tanstack/react-query';
import { useNavigate, useRouter } from '@tanstack/react-router';
import type { ItemCategory } from '@zarvo/native-contract/books/items/items';
import {
  listStockGroups,
  removeStockGroup,
  type StockGroup,
} from '@zarvo/native-contract/books/stock-groups/stock-groups';
import { counted } from '@zarvo/values/format';
import { useMemo, useState } from 'react';
import { ConfirmAction } from '~/kit/document/confirm-action';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { SelectField } from '~/kit/fields/select';
import { formatCount } from '~/kit/figures/formats';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { KeyHint, shortcutProps, useAddHint } from '~/kit/keyboard/key-hint';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useSearchPatch } from '~/kit/report/report-search';
import { plainView, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { errorMessage } from '~/runtime/books/api-error';
import { booksQuery, callBooks } from '~/runtime/books/call-books';
import { keyText } from '~/runtime/keyboard/key-text';
import { rememberRegister } from '~/runtime/navigation/register-return';
import type { ReportSearchCommon } from '~/runtime/search/report-choices';
import type { RawSearch } from '~/runtime/search/search-readers';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { inventoryCategoriesQuery } from '../stock-queries';
import { groupColumns } from './columns';
import { deleteDetail, filterOptions, groupLines } from './model';
import {
  parseStockGroupsSearch,
  AppStockGroupsIndexRoute as Route,
  type stockGroupsSearchDefaults,
  stockGroupsSortKeys,
} from './route';
import styles from './screen.module.css';

/**
 * Stands in until the groups have come. As one shared object it gives the same array on each
 * render; a fresh empty array would make the memos that depend on it run again every time.
 */
const NO_GROUPS: { data: StockGroup[] } = { data: [] };
const NO_CATEGORIES: ItemCategory[] = [];

/** The choices in the address. Nothing is marked, hidden or folded in this list. */
function readSearch(search: RawSearch): typeof stockGroupsSearchDefaults & ReportSearchCommon {
  // The three empty lists fill the shape that the shared report code takes. The parser returns
  // nothing but its own five texts, so a hide, sel or fold in the address has no effect here.
  return { ...parseStockGroupsSearch(search), hide: [], sel: [], fold: [] };
}

export function Screen() {
  const search = readSearch({ ...Route.useSearch() });
  const { company, technical, q, sort } = search;
  const patch = useSearchPatch(readSearch);
  const navigate = useNavigate();
  const router = useRouter();
  // Read-only closes both ways of adding, the toolbar button and the key, and takes Delete away
  // with the toolbar. Opening a group stays possible.
  const readOnly = isReadOnlyRuntime(useRuntime());
  const { answer, state } = useReportAnswer(booksQuery(listStockGroups), true);
  const { data: groups } = answer ?? NO_GROUPS;
  // The list doesn't wait for the categories: the lines are built without them first and once more
  // when they arrive.
  const { data: categories = NO_CATEGORIES } = useQuery(inventoryCategoriesQuery);
  const [currentId, setCurrentId] = useState('');
  const [message, setMessage] = useState({ text: '', isError: false });

  // The four texts are listed one by one because readSearch makes a new object on each render;
  // with search itself in the list, the lines would be built anew every time.
  const lines = useMemo(
    () => groupLines(groups, categories, { company, technical, q, sort }, groupColumns),
    [groups, categories, company, technical, q, sort],
  );
  const view = useMemo(() => plainView(lines), [lines]);
  // Taken from all groups and not from the narrowed lines, so choosing one company doesn't take
  // the others out of the choices. A company with two groups is in here twice.
  const companies = useMemo(() => groups.map(group => group.company_name), [groups]);
  const technicalNames = useMemo(() => groups.map(group => group.technical_name), [groups]);
  // Looked up again on each render. Once a deleted group is gone from the answer this is
  // undefined, which disables Delete until the cursor reports another row.
  const current = groups.find(({ id }) => id === currentId);

  const addHint = useAddHint();
  // The word new stands where a group's id would, so adding and opening share one route.
  const add = () => void navigate({ to: '/stock/groups/$groupId', params: { groupId: 'new' } });
  const open = ({ id }: ReportRow) => {
    // Has to come before navigate, while the router still stands at this list.
    rememberRegister(router, id);
    void navigate({ to: '/stock/groups/$groupId', params: { groupId: id } });
  };
  const remove = async ({ id, name }: StockGroup) => {
    try {
      // Awaited, so that the deletion is reported only after the call has succeeded; a rejected
      // call puts its error text in the same place.
      await callBooks(removeStockGroup, { parameters: { id } });
      setMessage({ text: `${name} deleted.`, isError: false });
    } catch (error) {
      setMessage({ text: errorMessage(error), isError: true });
    }
  };
  // A company or technical name in the address makes the screen begin in the list; a Find text
  // alone leaves it at Find. Changing either field also clears at in the same patch. The status
  // line sets the shown lines against all groups, 3 of 12 for example, but sums the items of the
  // shown lines only.
  return (
    <StockVariantScreen
      title="Groups"
      help={HELP}
      prefix="groups"
      search={search}
      patch={patch}
      choicesLabel="Group choices"
      fields={
        <>
          <SelectField
            id="groups-company"
            label="Company"
            fieldWidth="16rem"
            options={filterOptions(companies, company)}
            value={company}
            onValueChange={next => void patch({ company: next, at: '' })}
          />
          <SelectField
            id="groups-technical"
            label="Technical name"
            fieldWidth="20rem"
            options={filterOptions(technicalNames, technical)}
            value={technical}
            onValueChange={next => void patch({ technical: next, at: '' })}
          />
        </>
      }
      findPlaceholder="Name, code, technical name…"
      beginsAtFind={!company && !technical}
      beginsInList={company !== '' || technical !== ''}
      actions={
        !readOnly && (
          <>
            <ConfirmAction
              job="delete"
              label="Delete"
              enabled={current !== undefined}
              when={focusWhen.list}
              question={`Delete ${current?.name}?`}
              detail={deleteDetail(current?.items ?? 0)}
              confirmLabel="Delete"
              busyLabel="Deleting…"
              failure="Could not delete. Try again."
              onConfirm={() => current && remove(current)}
            />
            <button type="button" className={toolbarButtonClass()} onClick={add} {...shortcutProps('new')}>
              Add group <KeyHint job="new" />
            </button>
          </>
        )
      }
      things="groups"
      table={groupColumns}
      view={view}
      totalLabel={counted(lines.length, 'group')}
      sortKeys={stockGroupsSortKeys}
      markable={false}
      pinned={2}
      {...state}
      emptyText={
        groups.length > 0
          ? 'No group matches. Change Find, the company or technical name.'
          : `No groups yet.${readOnly ? '' : ` ${addHint}`}`
      }
      status={
        <>
          <span>
            {formatCount(lines.length)} of {counted(groups.length, 'group')}
          </span>
          <span>
            {counted(
              lines.reduce((sum, { figures }) => sum + (figures.items ?? 0), 0),
              'item',
            )}
          </span>
          <span role={message.isError ? 'alert' : 'status'} className={message.isError ? styles.error : ''}>
            {message.text}
          </span>
        </>
      }
      onActiveChange={row => setCurrentId(row?.id ?? '')}
      onOpen={open}
      openLabel="Open group"
      jumpLabel="Jump to group"
      jumpText={row => jumpText(row, sort)}
      namesOf={({ name, text }) => [text.code ?? '', name]}
      keys={{ new: readOnly ? undefined : { run: add, label: 'Add group' } }}
    />
  );
}

/** The text of a row that typed letters look for: the one that the list is sorted by. */
function jumpText(row: ReportRow, sort: string): string {
  if (row.kind === 'group') return '';
  // Only the first key of the sort counts, with or without its minus: '-technical' looks in the
  // technical name, while 'gst' falls back to the name.
  const column = /^-?(company|technical)/.exec(sort)?.[1] ?? 'name';
  return row.text[column] ?? '';
}

/**
 * Built once, when the module loads. Screen can use it from further up because it runs only after
 * that.
 */
const HELP = (
  <>
    <p>
      A group is one product in all its packings. Find looks in the code, the name, the company, the technical
      name with its active ingredients, and the HSN code; a click on a column title sorts.
    </p>
    <p>
      Enter opens a group, {keyText('new')} adds one and {keyText('delete')} deletes the current one. An item
      that was billed can't be deleted: merge it into another one from its group. Prices are changed quickest
      in Items (3 A).
    </p>
  </>
);
