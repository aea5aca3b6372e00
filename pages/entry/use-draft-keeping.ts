import { useBlocker } from '@tanstack/react-router';
import { useEffect, useLayoutEffect, useState } from 'react';
import { keysAhead } from '~/kit/keyboard/keys-ahead';
import { tellNotTaken } from '~/kit/toast/tell-not-taken';
import { YearBooks } from '~/runtime/books/open-books';
import { deviceFor } from '~/runtime/books/write-headers';
import { EntryDraftKeeper } from '~/runtime/drafts/draft-keeper';
import { getDraftPresence } from '~/runtime/drafts/draft-presence';
import { type EntryDraftFamily, EntryDraftsApi } from '~/runtime/drafts/entry-drafts-api';
import { stableStringify } from '~/runtime/drafts/stable-json';
import { tabsBridge } from '~/runtime/host/bridges';
import { onNextAsked } from '~/runtime/navigation/asked-again';
import { parseDraftSearch } from '~/runtime/search/draft-search';
import { activeSession } from '~/runtime/session/active-session';
import type { EntryDraftContext } from './draft-context';
import { DraftKeeping, type EntrySummary } from './draft-keeping';

/** The keeper of the entry on this screen; `saved` is the document that an edit begins from. */
export function useDraftSession(
  family: EntryDraftFamily,
  context: EntryDraftContext,
  saved?: unknown,
): EntryDraftKeeper {
  const [keeper] = useState(
    () => new EntryDraftKeeper(new EntryDraftsApi(new YearBooks()), family, context.loaded, saved),
  );
  useEffect(() => claimWhileOpen(keeper), [keeper]);
  useEffect(() => {
    // The name of this device is asked for ahead: a draft says where it is typed, but no write of it waits for that
    // name.
    void deviceFor(activeSession()?.storeId ?? '');
  }, []);
  return keeper;
}

/** Tells the other pages which draft this one types, until the screen closes. */
function claimWhileOpen(keeper: EntryDraftKeeper): () => void {
  let claimed: string | undefined;
  let release = () => {};
  const follow = () => {
    const { id } = keeper;
    if (id === claimed) return;
    release();
    claimed = id;
    release = id ? getDraftPresence().claim(id) : () => {};
  };
  follow();
  const stop = keeper.subscribe(follow);
  return () => {
    stop();
    release();
  };
}

/** Whether the user has typed into a form. */
export function useTouchedMarker() {
  const [touched, setTouched] = useState(false);
  const [marker] = useState({ markTouched: () => setTouched(true), clear: () => setTouched(false) });
  return { ...marker, touched };
}

/**
 * Keeps the entry before its user gets to another screen, and answers whether he stays after all. However long it takes,
 * whoever types on means the next screen.
 */
export async function staysOnEntry(keeping: DraftKeeping, inHistory = false): Promise<boolean> {
  const stay = keysAhead.holdWhileKept();
  const stays = await keeping.blocksLeaving(inHistory);
  if (stays && keeping.isClosed) stay();
  else if (stays) tellNotTaken(keysAhead.drop(), 'screen');
  return stays;
}

/** Keeps the entry in Drafts while it is typed, and before the user leaves it in any way. */
export function useDraftKeeping(
  keeper: EntryDraftKeeper,
  context: EntryDraftContext,
  value: unknown,
  summary: EntrySummary,
): DraftKeeping {
  const [keeping] = useState(() => new DraftKeeping(keeper, context));
  const { opener } = context;
  const { kind, document_id, party, number, lines, amount } = summary;

  useLayoutEffect(() => {
    keeping.open();
    return () => void keeping.close();
  }, [keeping]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the entry is staged when its content changes.
  useLayoutEffect(() => {
    keeping.stage(context, value, summary);
  }, [keeping, value, opener, kind, document_id, party, number, lines, amount]);

  useEffect(
    () =>
      onNextAsked(() => {
        // Behind an entry that is being saved the next one comes by itself.
        if (!keysAhead.awaitsSave) keeping.beginNext();
      }),
    [keeping],
  );

  useEffect(() => {
    const storeNow = () => void keeping.flush(true);
    const storeWhenHidden = () => document.visibilityState === 'hidden' && storeNow();
    window.addEventListener('beforeunload', storeNow);
    document.addEventListener('visibilitychange', storeWhenHidden);
    return () => {
      window.removeEventListener('beforeunload', storeNow);
      document.removeEventListener('visibilitychange', storeWhenHidden);
    };
  }, [keeping]);

  useBlocker({
    shouldBlockFn: async ({ current, next, action }) => {
      if (current.pathname === next.pathname) {
        const { draft } = parseDraftSearch({ ...next.search });
        const isSame = stableStringify(current.search) === stableStringify(next.search);
        if (!isSame && draft !== keeper.id) keeping.giveWay();
        return false;
      }
      return staysOnEntry(keeping, action === 'BACK' || action === 'FORWARD' || action === 'GO');
    },
    // The desktop asks by itself before it closes a tab.
    enableBeforeUnload: () => keeper.dirty && !tabsBridge(),
  });
  return keeping;
}
