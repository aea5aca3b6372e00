import { useQuery } from '@tanstack/react-query';
import { type AnyRouter, useRouter, useSearch } from '@tanstack/react-router';
import type { ListedEntryDraft } from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import { DRAFT_MAY_BE_LOST } from '@zarvo/native-contract/books/entry-drafts/finished-draft';
import { useEffect, useEffectEvent, useState } from 'react';
import { keysAhead } from '~/kit/keyboard/keys-ahead';
import { toast } from '~/kit/toast/toast';
import { track } from '~/runtime/analytics/events';
import { ApiError, isNotFound } from '~/runtime/books/api-error';
import { queryClient } from '~/runtime/books/query-cache';
import { getDraftPresence } from '~/runtime/drafts/draft-presence';
import { type EntryDraftFamily, entryDraftsApi } from '~/runtime/drafts/entry-drafts-api';
import { DraftElsewhereError, loadEntryDraft } from '~/runtime/drafts/load-draft';
import { parseDraftSearch } from '~/runtime/search/draft-search';
import type { EntryDraftContext } from './draft-context';
import { mayTypeHere } from './open-draft';

export const SWITCHER_KEY = ['entry-drafts', 'switcher'];

/** A draft is read once and never again on its own: the entry on the screen is newer than what is stored. */
const READ_ONCE = { staleTime: 'static', gcTime: 0, refetchOnWindowFocus: false } as const;
const MOST_RETRIES = 2;

interface HostState {
  /** Rises whenever the entry starts again, from another draft or from nothing. */
  round: number;
  /** The draft to read. */
  id: string | undefined;
  /** The last draft that the host put into the address or learned from it. */
  known: string | undefined;
  address: string | undefined;
  /** The drafts of an edited document have been looked for. */
  looked: boolean;
}

/** Which draft the entry on this screen begins from. */
export function useHostDraft(family: EntryDraftFamily, document: string | undefined) {
  const router: AnyRouter = useRouter();
  const address = parseDraftSearch(useSearch({ strict: false })).draft;
  const [state, setState] = useState<HostState>(() => ({
    round: 0,
    id: address,
    known: address,
    address,
    looked: !document || address !== undefined,
  }));
  // Another draft was opened on this same screen.
  if (address !== state.address) {
    const isOther = address !== state.known;
    setState({ ...state, address, ...(isOther && { ...nextRound(state, address), looked: true }) });
  }

  const [steps] = useState(() => {
    const opener = openerOf(router);
    const nameDraft = (draft: string | undefined) => writeDraft(router, opener.path, draft);
    const restart = () => {
      setState(before => ({ ...before, ...nextRound(before, undefined) }));
      void nameDraft(undefined);
    };
    return {
      opener,
      nameDraft,
      restart,
      adopt: (id: string) => {
        setState(before => ({ ...before, known: id }));
        return nameDraft(id);
      },
      finish: async (draft: string | undefined) => {
        // By now the address may name the entry that its user has opened in place of the saved one.
        const named = parseDraftSearch(router.latestLocation.search).draft;
        if (named !== undefined && named !== draft) return;
        setState(before => ({ ...before, known: undefined, id: undefined }));
        await nameDraft(undefined);
      },
    };
  });

  const search = useQuery({
    queryKey: ['entry-drafts', 'document', document],
    queryFn: () => findDocumentDraft(document),
    enabled: !state.looked,
    retry: false,
    ...READ_ONCE,
  });
  const reopen = useEffectEvent(async (draft: ListedEntryDraft | null | undefined) => {
    const id = draft?.id;
    const isInAnotherTab = id !== undefined && getDraftPresence().elsewhere(id);
    if (draft && !isInAnotherTab && !(await mayTypeHere(draft))) return leaveEdit(router, steps.opener.path);
    setState(before => ({ ...before, ...(id && nextRound(before, id)), looked: true }));
    if (!id) return;
    void steps.nameDraft(id);
    if (isInAnotherTab) return;
    toast.info('The unfinished edit of this document is reopened from Drafts.', {
      id: `draft-reopened-${id}`,
    });
  });
  const { isFetched } = search;
  const found = search.data;
  useEffect(() => {
    if (!state.looked && isFetched) void reopen(found);
  }, [state.looked, isFetched, found]);

  const { id, round } = state;
  const read = useQuery({
    queryKey: ['entry-draft', id, round],
    queryFn: () => loadEntryDraft(id ?? ''),
    enabled: id !== undefined,
    retry: (failures, error) => failures < MOST_RETRIES && !isNotFound(error) && !heldElsewhere(error),
    ...READ_ONCE,
  });
  const error = id === undefined ? null : read.error;
  const isGone = isNotFound(error);
  const lost = error instanceof ApiError && error.errorCode === DRAFT_MAY_BE_LOST ? error.message : '';
  const where = heldElsewhere(error);
  const isTaken = where !== null && !document;
  useEffect(() => {
    if (isGone) {
      const ended = 'That draft is no longer in Drafts; it was saved or deleted.';
      toast.error(lost || ended, { id: 'draft-missing' });
    } else if (isTaken) {
      toast.info('That draft is open in another tab, so a new entry starts here.', { id: 'draft-elsewhere' });
    } else return;
    steps.restart();
  }, [isGone, lost, isTaken, steps]);

  const draft = id === undefined ? undefined : read.data;
  const isReopened = draft?.family === family;
  useEffect(() => {
    if (isReopened) track('draft_reopened', { family });
  }, [isReopened, family]);

  return {
    steps,
    round,
    /** The draft on the screen, also before the address names it. */
    current: address ?? id,
    draft,
    error,
    where,
    retry: read.refetch,
    isWaiting: !state.looked || (id !== undefined && read.isPending) || isGone || isTaken,
  };
}

function nextRound(before: HostState, id: string | undefined) {
  return { round: before.round + 1, id, known: id };
}

/** Goes back to where the edit was begun, unless the user has left already. */
function leaveEdit(router: AnyRouter, path: string): void {
  if (router.latestLocation.pathname !== path) return;
  keysAhead.drop();
  if (router.history.canGoBack()) router.history.back();
  else void router.navigate({ href: path.replace(/\/edit\/?$/, ''), replace: true });
}

/** The newest draft of an edited document, which the books list first. */
async function findDocumentDraft(document: string | undefined) {
  await getDraftPresence().ready();
  const [first] = await entryDraftsApi.list({ document });
  return first ?? null;
}

function heldElsewhere(error: unknown) {
  return error instanceof DraftElsewhereError ? error.where : null;
}

/** The address as it opened the entry, every choice as a text. */
function openerOf(router: AnyRouter): EntryDraftContext['opener'] {
  const { pathname, search } = router.state.location;
  const choices = Object.entries(search).filter(
    ([key, value]) => key !== 'draft' && (typeof value === 'string' || typeof value === 'number'),
  );
  return { path: pathname, search: Object.fromEntries(choices.map(([key, value]) => [key, String(value)])) };
}

/**
 * Writes the draft into the entry's address, which stays where it is in the history, with all that it carries. The
 * address of another screen is left alone.
 */
async function writeDraft(router: AnyRouter, path: string, draft: string | undefined): Promise<void> {
  void queryClient.invalidateQueries({ queryKey: SWITCHER_KEY });
  const { pathname, search, state } = router.latestLocation;
  if (pathname !== path) return;
  await router.navigate({
    // Left out, all three would be those of the screen for which the user is leaving the entry right now.
    to: path,
    search: { ...search, draft },
    state,
    replace: true,
    resetScroll: false,
  });
}
