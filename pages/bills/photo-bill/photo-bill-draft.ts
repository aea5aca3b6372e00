import { errorMessage } from '~/runtime/books/api-error';
import { YearBooks } from '~/runtime/books/open-books';
import { type DraftSummary, EntryDraftKeeper, type SaveManner } from '~/runtime/drafts/draft-keeper';
import { EntryDraftsApi } from '~/runtime/drafts/entry-drafts-api';
import { emptyPhotoBill } from '~/runtime/photo-bill/photo-bill';
import { photoBillState, subscribePhotoBill, updatePhotoBill } from '~/runtime/photo-bill/photo-bill-store';

// A read bill stands in Drafts, too, so that it isn't lost with the device and can be finished where bills are typed.
// Its draft belongs to the photo bill and not to the screen, which may close while it is being written.

interface KeptEntry {
  value: unknown;
  summary: DraftSummary;
}

/** Makes the entry as it is now; nothing as long as it can't be kept. */
type MakeEntry = () => KeptEntry | undefined;

let keeper: EntryDraftKeeper | null = null;
let writes: Promise<unknown> = Promise.resolve();

// The draft of a bill that was saved, put aside or started over isn't that of the next one.
subscribePhotoBill(() => {
  if (photoBillState() === emptyPhotoBill) keeper = null;
});

/** The keeper of the bill's draft. Where another tab has written that meanwhile, this one goes on from there. */
function ownKeeper(): EntryDraftKeeper {
  const { draft } = photoBillState();
  const stored = keeper?.stored;
  const isBehind = draft !== null && (stored?.id !== draft.id || stored.revision !== draft.revision);
  if (!keeper || isBehind) keeper = openKeeper();
  return keeper;
}

function openKeeper(): EntryDraftKeeper {
  const { draft } = photoBillState();
  const loaded = draft ? { ...draft, value: undefined, source: null, updated: '' } : undefined;
  const opened = new EntryDraftKeeper(new EntryDraftsApi(new YearBooks()), 'bill', loaded);
  opened.subscribe(() => {
    const { stored } = opened;
    if (keeper === opened && stored) updatePhotoBill(bill => ({ ...bill, draft: stored }));
  });
  return opened;
}

/** Writes the bill into its draft, one write after the other. Gives the draft's id; nothing without an entry. */
export function keepPhotoBillDraft(make: MakeEntry): Promise<string | undefined> {
  const write = writes.then(async () => {
    const entry = make();
    if (!entry) return undefined;
    const draft = ownKeeper();
    draft.touch();
    draft.stage(entry.value, entry.summary);
    if (!(await draft.flush())) throw new Error(draft.error);
    return draft.id;
  });
  writes = write.catch(() => undefined);
  return write;
}

/** Keeps the draft without a word to the user, who goes on even if that fails. */
export async function keepPhotoBillDraftQuietly(make: MakeEntry, onlyFirst = false): Promise<void> {
  try {
    await keepPhotoBillDraft(() => (onlyFirst && photoBillState().draft ? undefined : make()));
  } catch (error) {
    console.warn('The bill read from photos was not kept in Drafts:', errorMessage(error));
  }
}

export async function removeDraft(): Promise<void> {
  await writes;
  if (!keeper && !photoBillState().draft) return;
  const { id, store } = ownKeeper();
  if (id) await store.remove(id);
}

/**
 * Sends the finished bill, once no write of its draft is on its way: the books drop the draft in the step in which they
 * take the bill.
 */
export async function sendFinished<Answer>(
  { value, summary }: KeptEntry,
  headers: Record<string, string>,
  request: (manner: SaveManner) => Promise<Answer>,
): Promise<Answer> {
  await writes;
  const draft = ownKeeper();
  if (!draft.kept && !draft.dirty) draft.touch();
  draft.stage(value, summary);
  return draft.finishWith(headers, request);
}

/** Called after the save: removes what a lost answer may have left in Drafts. */
export async function completeDraft(): Promise<boolean> {
  return keeper ? keeper.complete('saved') : true;
}
