/*
 * Shows the unfinished entries as a grid to search, open and delete from. The choices live in the
 * address: the fields patch it, the search read from it filters the fetched list, and the columns,
 * total and count all come from that filtered list. Presence and the device's identity tell which
 * drafts are being typed elsewhere, which decides where the cursor starts and what the question
 * before a deletion says. Opening writes the row to the address before it leaves; deleting moves
 * the cursor on before the list is fetched again.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { type AnyRouter, useRouter } from '@tanstack/react-router';
import type { ListedEntryDraft } from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import { counted, formatMoney } from '@zarvo/values/format';
import { useRef, useState } from 'react';
import { draftTitle, draftTypist } from '~/entry/draft-texts';
import { ANOTHER_TAB, draftPlace, openDraft, useDraftPresence, useThisDevice } from '~/entry/open-draft';
import { ConfirmAction } from '~/kit/document/confirm-action';
import { SelectField } from '~/kit/fields/select';
import { usePausedFields } from '~/kit/form/paused-fields';
import { ReportGrid } from '~/kit/grid/report-grid';
import { handleFormKeyDown } from '~/kit/keyboard/enter-navigation';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { keysAhead } from '~/kit/keyboard/keys-ahead';
import { KeyLegend } from '~/kit/legend/key-legend';
import { FindField } from '~/kit/report/find-field';
import { useSearchPatch } from '~/kit/report/report-search';
import { SimilarNote } from '~/kit/report/similar-note';
import { useAwaitedLists } from '~/kit/screen/awaited-lists';
import { ErrorLine } from '~/kit/screen/error-line';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { tellNotTaken } from '~/kit/toast/tell-not-taken';
import { toast } from '~/kit/toast/toast';
import { entryDraftsApi } from '~/runtime/drafts/entry-drafts-api';
import { forgetLeftEntry, isEndingHere } from '~/runtime/drafts/open-entries';
import { keyText } from '~/runtime/keyboard/key-text';
import { PageTitle } from '~/runtime/page-title';
import { useNextRow } from '../next-row';
import { draftColumns } from './columns';
import { shownDrafts } from './model';
import { draftsShowOptions, parseDraftsSearch, AppTransactionsDraftsRoute as Route } from './route';
import styles from './screen.module.css';

const TITLE = 'Drafts (Unfinished Entries)';
/**
 * Used both to read the list and to invalidate it after a deletion. The two must stay the same, or
 * a deleted draft stays on the screen until the next fetch.
 */
const DRAFTS_KEY = ['entry-drafts'];

export function Screen() {
  const search = Route.useSearch();
  const patch = useSearchPatch(parseDraftsSearch);
  const router: AnyRouter = useRouter();
  const queryClient = useQueryClient();
  const presence = useDraftPresence();
  const grid = useRef<HTMLDivElement>(null);
  // The draft under the cursor, as the grid last reported it. The delete action works on this one,
  // and is disabled while there is none.
  const [current, setCurrent] = useState<ListedEntryDraft>();
  const { data, error, isPending, isSuccess, isFetching, isFetchedAfterMount } = useQuery({
    queryKey: DRAFTS_KEY,
    // The query's context is handed on as `asking`; it carries the signal that aborts the request.
    queryFn: asking => entryDraftsApi.list({ asking }),
    staleTime: 0,
    refetchOnWindowFocus: 'always',
  });
  const drafts = data ?? [];
  const shown = shownDrafts(drafts, search);
  const device = useThisDevice();
  const placeOf = (draft: ListedEntryDraft) => draftPlace(draft, presence, device);
  // Whoever types blind means the newest drafts, and not those of his last visit.
  const isRead = isFetchedAfterMount && isSuccess && device !== undefined;
  // Free means that nobody else has the draft open and that it isn't just being ended in this
  // window. Such a draft can be typed on at once.
  const isFree = (draft: ListedEntryDraft) => !placeOf(draft) && !isEndingHere(draft.id);
  // Set while rendering, which React allows for a component's own state: it renders again at once,
  // before anything is painted. The test for an empty start ends that after one round. With rows
  // A, B and C, of which A is open elsewhere, start becomes B; if all three are taken, it becomes
  // A. While no row is shown it stays empty, and the first row to appear later decides it.
  const [start, setStart] = useState('');
  // The cursor begins there, and no later change of the list moves it.
  if (isRead && !start && shown[0]) setStart((shown.find(isFree) ?? shown[0]).id);
  const columns = draftColumns(shown, placeOf);
  // The row named in the address goes before the computed start, so whoever comes back from a
  // draft finds the cursor on it.
  const { activeKey, leaveRow, hearCurrent } = useNextRow(shown, search.at || start);

  // Waits for isRead and not just for the query's success: a cached list from an earlier visit, or
  // a device not known yet, doesn't count as ready.
  const { loadError, askAgain } = useAwaitedLists(isRead, error);
  usePausedFields();

  // Holding the keys has to come before the first await, or those typed meanwhile would still go
  // to this list. If the draft doesn't open, the held keys are dropped and the user is told so.
  const open = async (draft: ListedEntryDraft) => {
    // Whoever types on means the draft.
    keysAhead.holdWhileKept();
    // The way back from the draft leads to this row.
    await patch({ at: draft.id });
    if (!(await openDraft(draft, router))) tellNotTaken(keysAhead.drop(), 'screen');
  };
  // The server's answer comes first: if it refuses, nothing below runs, the row stays, and the
  // rejection reaches ConfirmAction through the returned promise. The cursor leaves the row before
  // the new fetch takes it out of the list. The invalidation is awaited, so the toast appears once
  // the fetch has ended and the row is gone.
  const remove = async ({ id }: ListedEntryDraft) => {
    await entryDraftsApi.remove(id);
    leaveRow(id);
    forgetLeftEntry(id);
    await queryClient.invalidateQueries({ queryKey: DRAFTS_KEY });
    toast.success('Draft deleted');
  };

  return (
    <div className={styles.screen}>
      <PageTitle title={TITLE} />
      <WorkbenchHeader title={TITLE} help={<Help />}>
        <ConfirmAction
          job="delete"
          label="Delete draft"
          question="Delete this draft?"
          detail={current && deletionDetail(current, placeOf(current))}
          confirmLabel="Delete"
          busyLabel="Deleting…"
          failure="Could not delete. Try again."
          when={focusWhen.list}
          enabled={current !== undefined}
          onConfirm={() => current && remove(current)}
        />
      </WorkbenchHeader>
      <form
        aria-label="Draft choices"
        className={styles.choices}
        onKeyDown={handleFormKeyDown}
        onSubmit={event => event.preventDefault()}
      >
        <SelectField
          label="Show"
          fieldWidth="16rem"
          value={search.show}
          options={draftsShowOptions}
          onValueChange={show => void patch({ show })}
        />
        <FindField
          id="drafts-find"
          placeholder="Party, number, entry…"
          value={search.q}
          onFind={q => void patch({ q })}
          onLeave={() => grid.current?.focus({ preventScroll: true })}
        />
      </form>
      <ErrorLine error={loadError} onRetry={askAgain} />
      <ReportGrid
        label={TITLE}
        columns={columns}
        rows={shown}
        rowKey={({ id }) => id}
        onOpen={draft => void open(draft)}
        activeKey={activeKey}
        sought={search.q}
        namesOf={({ number, party }) => [number, party]}
        onActiveChange={draft => {
          // Both need to hear of each move: the state feeds the delete action, and useNextRow
          // follows the cursor. The draft is undefined when no row is active.
          setCurrent(draft);
          hearCurrent(draft?.id);
        }}
        jumpText={draft => draft.party || draftTitle(draft)}
        autoFocus
        loading={isPending}
        totalsLabel="Total"
        emptyText={data ? emptyText(drafts.length > 0) : ''}
        gridRef={grid}
      />
      <div className={styles.status}>
        <SimilarNote things="drafts" rows={shown} find={search.q} />
        {data && <span>{counted(shown.length, 'draft')}</span>}
        {isFetching && !isPending && <span>Updating…</span>}
      </div>
      <KeyLegend keys={['move', ['jump', 'Jump to party'], ['open', 'Open the draft'], 'back']} />
    </div>
  );
}

/**
 * Asked with the count before filtering, to tell a list emptied by the choices from one that holds
 * no drafts. The caller passes no text at all until data has come.
 */
function emptyText(hasDrafts: boolean): string {
  return hasDrafts
    ? 'No draft matches these choices.'
    : `No drafts. An unfinished entry is kept here when you leave it or hold it (${keyText('hold')}).`;
}

/**
 * Empty facts are filtered out, so a draft without a party reads as title and amount with one dot
 * between them. An empty place drops the sentence about typing altogether; otherwise ANOTHER_TAB
 * gets its own wording, and any other place names the typist.
 */
function deletionDetail(draft: ListedEntryDraft, place: string): string {
  const facts = [draftTitle(draft), draft.party, formatMoney(draft.amount)].filter(Boolean).join(' · ');
  const typed = place === ANOTHER_TAB ? 'It is open in another tab' : `${draftTypist(draft)} is typing it`;
  return `${facts}. ${place && `${typed} at this moment. `}It was never saved, so nothing in the accounts changes.`;
}

/**
 * Key names come from keyText, as in emptyText, except for Enter, which is written out.
 */
function Help() {
  return (
    <>
      <p>
        A bill, note, other purchase, receipt, payment or journal entry is kept here as you type it, until it
        is saved. Leaving it unfinished keeps it. Hold ({keyText('hold')}) on the entry screen puts it aside
        and starts a fresh entry for the next customer. Drafts are kept in the books, so every window and
        device of this company and year sees them.
      </p>
      <p>
        Enter opens the draft on its own screen to finish and save it. Saving removes it from this list. A
        draft being typed in another tab is opened only there (Enter goes to that tab). {keyText('delete')}{' '}
        deletes the draft under the cursor after asking. Nothing in the accounts changes until an entry is
        saved.
      </p>
      <p>
        On an entry screen, {keyText('drafts')} lists the other drafts of its kind to switch to, or starts a
        new entry; the one being typed stays here.
      </p>
    </>
  );
}
