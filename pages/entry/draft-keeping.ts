import { DOCUMENT_CHANGED, DRAFT_GONE } from '@zarvo/native-contract/books/entry-drafts/finished-draft';
import { askedQuestion, askQuestion, askToLeave, type Question } from '~/kit/question/question';
import { toast } from '~/kit/toast/toast';
import { trackDraftCleared, trackDraftHeld } from '~/runtime/analytics/screen-visit';
import { ApiError, isNotFound } from '~/runtime/books/api-error';
import { reloadAccounting } from '~/runtime/books/query-cache';
import {
  DRAFT_TAKEN,
  DraftSourceChangedError,
  type DraftSummary,
  type EntryDraftKeeper,
  type EntryEnd,
  type SaveManner,
} from '~/runtime/drafts/draft-keeper';
import { getDraftPresence } from '~/runtime/drafts/draft-presence';
import {
  addOpenEntry,
  forgetLeftEntry,
  rememberLeftEntry,
  removeOpenEntry,
} from '~/runtime/drafts/open-entries';
import { isUncertainRelayError } from '~/runtime/saves/relay-errors';
import { unconfirmedMessage } from '~/runtime/saves/relay-outcome';
import { onRuntimeChange } from '~/runtime/session/active-session';
import { reportUnsavedWork } from '~/runtime/unsaved-work';
import type { EntryDraftContext } from './draft-context';
import { SAVED_TOAST_MS } from './saved-document';

/** What an entry says of itself for the Drafts page. */
export type EntrySummary = Omit<DraftSummary, 'opener'>;

const AUTOSAVE_AFTER_MS = 800;
/** The books may be starting again. */
const RETRY_AFTER_MS = 5_000;
const UNTIL_CLOSED = 0;

const LOST_TOAST = 'draft-lost';

/** The books come from a backup that is older than the entry. */
const LOST = {
  draft: "The books were replaced meanwhile. This entry isn't in them yet: save it.",
  document: "The books were replaced meanwhile, and this document isn't in them. Enter it anew.",
  left: "The books were replaced meanwhile. What wasn't saved yet is kept in Drafts (1 Z).",
};

/** Keeps the unfinished entry of one screen in Drafts, and sees its draft through to the save. */
export class DraftKeeping {
  #context: EntryDraftContext;
  #party = '';
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** The draft that the address names. */
  #adopted: string | undefined;
  #naming: Promise<void> | undefined;
  /** The browser stands on another address already: naming the draft now would overwrite that one. */
  #isPassing = false;
  #closed = false;
  /** The open question whether its user leaves it, though it isn't kept. */
  #leaving: Question | null = null;
  /** Its books went away under it, and the tab comes back to it. */
  #isAddressed = false;

  constructor(
    readonly keeper: EntryDraftKeeper,
    context: EntryDraftContext,
  ) {
    this.#context = context;
    this.#adopted = context.loaded?.id;
  }

  /** Its screen has closed, or shows another entry. */
  get isClosed(): boolean {
    return this.#closed;
  }

  get dirty(): boolean {
    return this.keeper.dirty;
  }

  get isAway(): boolean {
    return this.keeper.isAway;
  }

  get typed(): string {
    return this.keeper.typed;
  }

  get typedByHand(): unknown {
    return this.keeper.typedByHand;
  }

  open(): void {
    addOpenEntry(this);
    if (this.keeper.id) forgetLeftEntry(this.keeper.id);
  }

  async recover(): Promise<void> {
    const { id = '' } = this.keeper;
    if (this.#closed && getDraftPresence().elsewhere(id)) return forgetLeftEntry(id);
    const isKept = await this.keeper.recover();
    this.#tellLoss();
    if (isKept) return;
    if (!this.keeper.taken && !this.isAway) setTimeout(() => void this.recover(), RETRY_AFTER_MS);
    // Whoever has left the entry hears of its end where he looks for it.
    if (this.keeper.taken && !this.#closed) this.#showError();
  }

  /** Takes the entry as it is on the screen now. */
  stage(context: EntryDraftContext, value: unknown, summary: EntrySummary): void {
    // What other books fill in is none of this entry's.
    if (this.isAway) return;
    this.#context = context;
    this.#party = summary.party;
    this.keeper.stage(value, { ...summary, opener: context.opener });
    if (this.keeper.dirty) this.#flushAfter(AUTOSAVE_AFTER_MS);
    reportUnsavedWork();
  }

  async flush(keepalive = false): Promise<boolean> {
    clearTimeout(this.#timer);
    const isStored = await this.keeper.flush(keepalive);
    reportUnsavedWork();
    this.#tellLoss();
    if (!isStored) this.#showError();
    if (!isStored && !this.keeper.taken) this.#flushAfter(RETRY_AFTER_MS);
    await this.#adopt();
    // Nobody has to decide any more.
    if (!this.keeper.dirty) this.#leaving?.answer(true);
    return isStored;
  }

  /**
   * Sends the save that finishes the entry, by the headers of the screen's save guard:
   * `send: headers => keeping.send(headers, manner => callBooks(createOutwardInvoice, { body, ...manner }))`
   */
  async send<Answer>(
    headers: Record<string, string>,
    request: (manner: SaveManner) => Promise<Answer>,
  ): Promise<Answer> {
    clearTimeout(this.#timer);
    const { mayBeSaved } = this.keeper;
    try {
      return await this.keeper.finishWith(headers, request);
    } catch (error) {
      if (error instanceof ApiError && error.errorCode === DRAFT_GONE) this.#tellTaken(mayBeSaved);
      if (error instanceof ApiError && error.errorCode === DOCUMENT_CHANGED) this.#tellConflict(error);
      // The books may have taken the entry without a word: its draft is then gone, and a write would be refused.
      if (this.keeper.dirty && !isUncertainRelayError(error)) this.#flushAfter(AUTOSAVE_AFTER_MS);
      throw error;
    }
  }

  /** After the save: false when the draft is still in Drafts. */
  async complete(end: EntryEnd = 'saved'): Promise<boolean> {
    clearTimeout(this.#timer);
    toast.close(this.#takenToast);
    toast.close(LOST_TOAST);
    const isRemoved = await this.keeper.complete(end);
    if (!isRemoved && this.keeper.error) this.#toastError(this.keeper.error, UNTIL_CLOSED);
    reportUnsavedWork();
    await this.#context.finish();
    return isRemoved;
  }

  /** Before an edit is sent: fails when the saved document has changed since the edit began. */
  async verify(load: () => Promise<unknown>): Promise<void> {
    const saved = await load().catch((error: unknown) => {
      if (!isNotFound(error)) throw error;
      throw new Error("This document isn't in the books any more. Enter it anew, or discard the changes.");
    });
    try {
      await this.keeper.assertUnchanged(saved);
    } catch (error) {
      if (error instanceof DraftSourceChangedError) this.#tellConflict(error);
      throw error;
    }
  }

  /** Puts the entry aside and starts a fresh one; false when this one stays. */
  async hold(): Promise<boolean> {
    if (!this.keeper.dirty && !this.keeper.kept) {
      toast.info('Nothing is typed to hold.', { id: 'draft-hold' });
      return false;
    }
    if (!(await this.flush())) return false;
    trackDraftHeld(this.keeper.family);
    const party = this.#party.trim();
    if (!this.#warnIfSaved()) {
      toast.success(`Held in Drafts${party && `: ${party}`}. Open it again from there (1 Z).`, {
        id: 'draft-hold',
      });
    }
    this.#context.restart();
    return true;
  }

  /**
   * Stores the entry before the user leaves for a screen that leads back. Gives the draft's id, nothing when
   * there was nothing to keep, and false when it could not be kept.
   */
  async keep(): Promise<string | undefined | false> {
    if (!(await this.flush())) return false;
    // The way back leads to the address, which may still be on its way to the draft's.
    await this.#naming;
    return this.keeper.kept ? this.keeper.id : undefined;
  }

  /**
   * Drops the entry and starts a fresh one; an edit from the document as others have left it. False when its draft
   * is still in Drafts, which the user is told.
   */
  async clear(): Promise<boolean> {
    clearTimeout(this.#timer);
    const isRemoved = await this.keeper.complete('cleared');
    reportUnsavedWork();
    if (!isRemoved) this.#toastError(this.keeper.error, UNTIL_CLOSED);
    trackDraftCleared(this.keeper.family);
    this.#context.restart();
    if (this.keeper.isEdit) reloadAccounting();
    return isRemoved;
  }

  /** Whether a move to another screen must not happen. `inHistory`: by the Back or Forward key. */
  async blocksLeaving(inHistory: boolean): Promise<boolean> {
    if (this.keeper.finished) return false;
    this.#isPassing = inHistory;
    let isStored = await this.flush();
    // Its user has begun another entry in its place meanwhile, and stays with that one.
    if (this.#closed) return true;
    const leaves = isStored || !this.keeper.dirty || (await this.#askToLeave());
    this.#isPassing = false;
    isStored ||= leaves && !this.keeper.dirty && !this.keeper.error;
    if (isStored && this.keeper.kept && !this.#warnIfSaved()) {
      toast.info('The unfinished entry is kept in Drafts (1 Z).', { id: 'draft-kept' });
    }
    return !leaves;
  }

  /** Asks whoever would lose the entry, unless it is kept after all: then he goes where he meant to. */
  async #askToLeave(): Promise<boolean> {
    const leaves = askToLeave(
      'The unfinished entry could not be kept in Drafts. Leave and lose these changes?',
    );
    this.#leaving = askedQuestion();
    const isLeft = await leaves;
    this.#leaving = null;
    return isLeft;
  }

  /** The screen has closed. An entry whose books went away under it waits until they are back. */
  async close(): Promise<void> {
    this.#closed = true;
    this.#leaving?.answer(false);
    toast.close(this.#conflictToast);
    const { id, dirty, kept } = this.keeper;
    // The tab comes back to this address, and there to the entry.
    this.#isAddressed = this.keeper.comesBack;
    if (id && this.#isAddressed) void this.#context.adopt(id);
    if (id && (dirty || kept)) rememberLeftEntry(id, this);
    const isStored = await this.flush();
    if (isStored || !this.isAway) {
      removeOpenEntry(this);
      const { stored, store } = this.keeper;
      if (stored && !this.isAway) await store.putAside(stored);
      return;
    }
    const stopWaiting = onRuntimeChange(async () => {
      if (this.isAway || !(await this.flush())) return;
      stopWaiting();
      removeOpenEntry(this);
    });
  }

  get #conflictToast(): string {
    return `draft-conflict-${this.keeper.family}`;
  }

  get #takenToast(): string {
    return `draft-taken-${this.keeper.family}`;
  }

  /** The books may have taken an entry whose save had no answer: nobody must look for it in Drafts. */
  #warnIfSaved(): boolean {
    const { mayBeSaved, family } = this.keeper;
    if (mayBeSaved)
      toast.warning(unconfirmedMessage(family), { id: 'draft-kept', durationMs: SAVED_TOAST_MS });
    return mayBeSaved;
  }

  #flushAfter(ms: number): void {
    clearTimeout(this.#timer);
    if (!this.#closed) this.#timer = setTimeout(() => void this.flush(), ms);
  }

  async #adopt(): Promise<void> {
    const { id, kept } = this.keeper;
    if (this.#closed || this.#isPassing || !id || !kept || id === this.#adopted) return;
    this.#adopted = id;
    this.#naming = this.#context.adopt(id);
    await this.#naming;
  }

  async #discard(): Promise<void> {
    const agreed = await askQuestion(
      'Discard this unfinished edit and reopen the saved document?',
      'Discard',
    );
    if (agreed && (await this.complete('cleared'))) reloadAccounting();
  }

  #showError(): void {
    const { error, mayBeSaved, taken } = this.keeper;
    if (taken) this.#tellTaken(mayBeSaved);
    else this.#toastError(error);
  }

  #tellLoss(): void {
    const lost = this.keeper.takeLoss();
    if (!lost) return;
    const { mayBeSaved, family } = this.keeper;
    const isInSight = !this.#closed || this.#isAddressed;
    const sentence = mayBeSaved ? unconfirmedMessage(family) : LOST[isInSight ? lost : 'left'];
    toast.warning(sentence, { id: isInSight ? LOST_TOAST : 'draft-lost-left', durationMs: UNTIL_CLOSED });
  }

  /** The saved document is no longer as the edit found it. */
  #tellConflict({ message }: Error): void {
    toast.error(message, {
      id: this.#conflictToast,
      durationMs: UNTIL_CLOSED,
      action: { label: 'Discard draft', run: () => void this.#discard() },
    });
  }

  #tellTaken(mayBeSaved: boolean): void {
    const { family } = this.keeper;
    const id = this.#takenToast;
    if (mayBeSaved) {
      // Then it was this entry's own save that finished the draft: a new one would be booked again.
      toast.warning(unconfirmedMessage(family), { id, durationMs: SAVED_TOAST_MS });
      return;
    }
    const keepAsNew = () => {
      toast.close(id);
      this.keeper.keepAsNew();
      void this.flush();
    };
    toast.error(DRAFT_TAKEN, {
      id,
      durationMs: UNTIL_CLOSED,
      action: { label: 'Keep as a new draft', run: keepAsNew },
    });
  }

  #toastError(sentence: string, durationMs?: number): void {
    toast.error(sentence, {
      id: `draft-error-${this.keeper.family}`,
      ...(durationMs !== undefined && { durationMs }),
    });
  }
}
