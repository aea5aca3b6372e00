import type { AnyRouter } from '@tanstack/react-router';
import type { ListedEntryDraft } from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import { useSyncExternalStore } from 'react';
import { toast } from '~/kit/toast/toast';
import { activateDraftTab, type DraftPresence, getDraftPresence } from '~/runtime/drafts/draft-presence';
import { entryPathWithDraft } from '~/runtime/navigation/entry-return';

/** The page's registry of who types which draft; the component is drawn again when that changes. */
export function useDraftPresence(): DraftPresence {
  const presence = getDraftPresence();
  useSyncExternalStore(presence.subscribe, presence.snapshot);
  return presence;
}

/** Opens a draft on its own screen, or brings the tab to the front that is typing it. */
export async function openDraft({ id, opener }: ListedEntryDraft, router: AnyRouter): Promise<void> {
  const where = await getDraftPresence().holder(id);
  if (!where) {
    await router.navigate({ href: entryPathWithDraft(opener, id) });
    return;
  }
  if (await activateDraftTab(where)) return;
  toast.info('That draft is open in another tab or window. Finish it there.', { id: 'draft-elsewhere' });
}
