import { toast } from '~/kit/toast/toast';
import { DRAFT_TAKEN, type EntryDraftKeeper } from '~/runtime/drafts/draft-keeper';
import { unconfirmedMessage } from '~/runtime/saves/relay-outcome';
import { SAVED_TOAST_MS } from './saved-document';

const UNTIL_CLOSED = 0;
const LOST_TOAST = 'draft-lost';

/** The books come from a backup that is older than the entry. */
const LOST = {
  draft: "The books were replaced meanwhile. This entry isn't in them yet: save it.",
  document: "The books were replaced meanwhile, and this document isn't in them. Enter it anew.",
  left: "The books were replaced meanwhile. What wasn't saved yet is kept in Drafts (1 Z).",
};

let entries = 0;

/** The toasts about the draft of one entry, which those of another one leave alone. */
export class DraftToasts {
  readonly #entry = ++entries;
  readonly #keeper: EntryDraftKeeper;
  #hasFailed = false;

  constructor(keeper: EntryDraftKeeper) {
    this.#keeper = keeper;
  }

  /** The entry is finished. */
  closeAll(): void {
    toast.close(this.#id('taken'));
    toast.close(LOST_TOAST);
  }

  closeConflict(): void {
    toast.close(this.#id('conflict'));
  }

  tellHeld(party: string): void {
    toast.success(`Held in Drafts${party && `: ${party}`}. Open it again from there (1 Z).`, {
      id: 'draft-hold',
    });
  }

  tellNothingToHold(): void {
    toast.info('Nothing is typed to hold.', { id: 'draft-hold' });
  }

  /** Where the books may have taken the entry, nobody must look for it in Drafts: its save tells what to do. */
  tellKept(): void {
    const { kept, mayBeSaved } = this.#keeper;
    if (kept && !mayBeSaved) {
      toast.info('The unfinished entry is kept in Drafts (1 Z).', { id: 'draft-kept' });
    }
  }

  /** Tells once what the books didn't know. */
  tellLoss(isInSight: boolean): void {
    const lost = this.#keeper.takeLoss();
    if (!lost) return;
    const { mayBeSaved, family } = this.#keeper;
    const sentence = mayBeSaved ? unconfirmedMessage(family) : LOST[isInSight ? lost : 'left'];
    toast.warning(sentence, { id: isInSight ? LOST_TOAST : 'draft-lost-left', durationMs: UNTIL_CLOSED });
  }

  /** The saved document is no longer as the edit found it. */
  tellConflict({ message }: Error, discard: () => void): void {
    toast.error(message, {
      id: this.#id('conflict'),
      durationMs: UNTIL_CLOSED,
      action: { label: 'Discard draft', run: discard },
    });
  }

  /** Another window has the draft by now. */
  tellTaken(mayBeSaved: boolean, keepAsNew: () => void): void {
    const id = this.#id('taken');
    if (mayBeSaved) {
      // Then it was this entry's own save that finished the draft: a new one would be booked again.
      toast.warning(unconfirmedMessage(this.#keeper.family), { id, durationMs: SAVED_TOAST_MS });
      return;
    }
    toast.error(DRAFT_TAKEN, {
      id,
      durationMs: UNTIL_CLOSED,
      action: { label: 'Keep as a new draft', run: keepAsNew },
    });
  }

  /** The draft couldn't be written, or not be removed: then that is told until it is closed. */
  tellFailure(isRemoval = false): void {
    this.#hasFailed = true;
    toast.error(this.#keeper.error, {
      id: this.#id('error'),
      ...(isRemoval && { durationMs: UNTIL_CLOSED }),
    });
  }

  /** The draft is written after all. */
  closeFailure(): void {
    if (this.#hasFailed) toast.close(this.#id('error'));
    this.#hasFailed = false;
  }

  #id(what: string): string {
    return `draft-${what}-${this.#entry}`;
  }
}
