import { useQuery } from '@tanstack/react-query';
import type { AnyRouter } from '@tanstack/react-router';
import type { ListedEntryDraft } from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import type { StoreDevice } from '@zarvo/native-contract/bridge';
import { useSyncExternalStore } from 'react';
import { askQuestion } from '~/kit/question/question';
import { toast } from '~/kit/toast/toast';
import { deviceFor } from '~/runtime/books/write-headers';
import { activateDraftTab, type DraftPresence, getDraftPresence } from '~/runtime/drafts/draft-presence';
import { entryPathWithDraft } from '~/runtime/navigation/entry-return';
import { activeSession, useActiveSession } from '~/runtime/session/active-session';
import { draftTypist, isTypedElsewhere } from './draft-texts';

/** The page's registry of who types which draft; the component is drawn again when that changes. */
export function useDraftPresence(): DraftPresence {
  const presence = getDraftPresence();
  useSyncExternalStore(presence.subscribe, presence.snapshot);
  return presence;
}

/** This device as the company knows it; null where nobody says, and undefined until that is asked. */
export function useThisDevice(): StoreDevice | null | undefined {
  const storeId = useActiveSession()?.storeId ?? '';
  const { data } = useQuery({
    queryKey: ['this-device', storeId],
    queryFn: () => deviceFor(storeId),
    staleTime: 'static',
  });
  return data;
}

export const ANOTHER_TAB = 'Another tab';

/** Where the entry is being typed now; empty where that is here or nowhere. */
export function draftPlace(
  draft: ListedEntryDraft,
  presence: DraftPresence,
  device: StoreDevice | null | undefined,
): string {
  if (presence.elsewhere(draft.id)) return ANOTHER_TAB;
  return isTypedElsewhere(draft, device) ? (draft.typist?.device ?? '') : '';
}

/** Whether to type a draft here: asks where somebody on another device is likely to be typing it. */
export async function mayTypeHere(draft: ListedEntryDraft): Promise<boolean> {
  if (!isTypedElsewhere(draft, await deviceFor(activeSession()?.storeId ?? ''))) return true;
  return askQuestion(`${draftTypist(draft)} is typing this entry. Open it here all the same?`, 'Open here');
}

/**
 * Opens a draft on its own screen, or brings the tab to the front that is typing it. Answers whether it has opened here.
 */
export async function openDraft(draft: ListedEntryDraft, router: AnyRouter): Promise<boolean> {
  const { id, opener } = draft;
  const where = await getDraftPresence().holder(id);
  if (!where) {
    if (!(await mayTypeHere(draft))) return false;
    await router.navigate({ href: entryPathWithDraft(opener, id) });
    return true;
  }
  if (!(await activateDraftTab(where))) {
    toast.info('That draft is open in another tab or window. Finish it there.', { id: 'draft-elsewhere' });
  }
  return false;
}
