import { DOCUMENT_CHANGED, DRAFT_GONE } from '@zarvo/native-contract/books/entry-drafts/finished-draft';
import { pause } from '@zarvo/values/pause';
import { nextFrameDrawn } from '~/kit/keyboard/next-frame';
import { askedQuestion, askQuestion, askToLeave, type Question } from '~/kit/question/question';
import { trackDraftCleared, trackDraftHeld } from '~/runtime/analytics/screen-visit';
import { ApiError, isNotFound } from '~/runtime/books/api-error';
import { reloadAccounting } from '~/runtime/books/query-cache';
import {
  DraftSourceChangedError,
  type DraftSummary,
  type EntryDraftKeeper,
  type EntryEnd,
  type SaveManner,
} from '~/runtime/drafts/draft-keeper';
import { getDraftPresence } from '~/runtime/drafts/draft-presence';
import {
  addOpenEntry,
  endReopened,
  forgetLeftEntry,
  rememberLeftEntry,
  removeOpenEntry,
} from '~/runtime/drafts/open-entries';
import { entryPathWithDraft } from '~/runtime/navigation/entry-return';
import { isUncertainRelayError } from '~/runtime/saves/relay-errors';
import { onRuntimeChange } from '~/runtime/session/active-session';
import { reportUnsavedWork } from '~/runtime/unsaved-work';
import type { EntryDraftContext } from './draft-context';
import { DraftToasts } from './draft-toasts';

/** What an entry says of itself for the Drafts page. */
export type EntrySummary = Omit<DraftSummary, 'opener'>;

const AUTOSAVE_AFTER_MS = 800;
/** The books may be starting again. */
const RETRY_AFTER_MS = 5_000;

/** Keeps the unfinished entry of one screen in Drafts, and sees its draft through to the save. */
export class DraftKeeping {
  readonly #toasts: DraftToasts;
  #context: EntryDraftContext;
  #party = '';
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** The draft that the address names. */
  #adopted: string | undefined;
  #naming: Promise<void> | undefined;
  /** The browser stands on another address already: naming the draft now would overwrite that one. */
  #isPassing = false;
  #closed = false;
  /** The entry is on its way into the books. What becomes of it is told at the end, and nothing before. */
  #isSaving = false;
  #isLeaving = false;
  /** Another entry has been opened on this same screen, without a word about this one. */
  #givesWay = false;
  #isPutAside = false;
  /** The draft as which the entry was left. */
  #leftDraft: string | undefined;
  /** The open question whether its user leaves it, though it isn't kept. */
  #leaving: Question | null = null;
  /** Its books went away under it, and the tab comes back to it. */
  #isAddressed = false;

  constructor(
    readonly keeper: EntryDraftKeeper,
    context: EntryDraftContext,
  ) {
    this.#toasts = new DraftToasts(keeper);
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

  get isEnding(): boolean {
    return this.#isSaving || this.keeper.finished;
  }

  get typed(): string {
    return this.keeper.typed;
  }

  get typedByHand(): unknown {
    return this.keeper.typedByHand;
  }

  /** Whether the user is on his way to another screen. */
  get isLeaving(): boolean {
    return this.#isLeaving;
  }

  /** Whose entry it is. */
  get party(): string {
    return this.#party.trim();
  }

  /** Whether its user has put it aside himself, and knows that it isn't saved. */
  get isPutAside(): boolean {
    return this.#isPutAside;
  }

  /** Where the entry opens again. */
  get address(): string {
    return entryPathWithDraft(this.#context.opener, this.keeper.id);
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
    if (isStored) this.#toasts.closeFailure();
    else this.#showError();
    if (!isStored && !this.keeper.taken) this.#flushAfter(RETRY_AFTER_MS);
    await this.#adopt();
    // Nobody has to decide any more.
    if (!this.keeper.dirty) this.#leaving?.answer(true);
    return isStored;
  }

  /** Runs all that the save of the entry takes. */
  async whileSaving<Result>(save: () => Promise<Result>): Promise<Result> {
    this.#isSaving = true;
    try {
      return await save();
    } finally {
      this.#isSaving = false;
      // What was typed last is in the draft only now, if the entry wasn't saved.
      if (this.#closed) void this.flush();
    }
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
      // Whoever has left the entry is told by its save.
      const { errorCode = '' } = error instanceof ApiError && !this.#closed ? error : {};
      if (errorCode === DRAFT_GONE) this.#tellTaken(mayBeSaved);
      if (error instanceof Error && errorCode === DOCUMENT_CHANGED) this.#tellConflict(error);
      // The books may have taken the entry without a word: its draft is then gone, and a write would be refused.
      if (this.keeper.dirty && !isUncertainRelayError(error)) this.#flushAfter(AUTOSAVE_AFTER_MS);
      throw error;
    }
  }

  /** After the save: false when the draft is still in Drafts. */
  async complete(end: EntryEnd = 'saved'): Promise<boolean> {
    clearTimeout(this.#timer);
    this.#toasts.closeAll();
    const isRemoved = await this.keeper.complete(end);
    if (!isRemoved && this.keeper.error) this.#toasts.tellFailure(true);
    reportUnsavedWork();
    if (!this.#closed) await this.#context.finish(this.#adopted);
    else if (this.#leftDraft) endReopened(this.#leftDraft);
    return isRemoved;
  }

  async endSaved(draft: string): Promise<void> {
    // Whoever has typed on in it decides himself what becomes of that.
    if (this.keeper.id !== draft || this.keeper.dirty || this.#closed) return;
    await this.keeper.complete('saved');
    this.#restart();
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
      this.#toasts.tellNothingToHold();
      return false;
    }
    if (!(await this.flush())) return false;
    trackDraftHeld(this.keeper.family);
    if (!this.keeper.mayBeSaved) this.#toasts.tellHeld(this.party);
    this.#restart();
    return true;
  }

  /**
   * Puts the entry aside for a screen that leads back, once nothing blocks the way there. Gives the id of its draft, where
   * the books have one.
   */
  async keep(): Promise<string | undefined> {
    this.#isPutAside = !this.keeper.dirty;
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
    if (!isRemoved) this.#toasts.tellFailure(true);
    trackDraftCleared(this.keeper.family);
    this.#restart();
    if (this.keeper.isEdit) reloadAccounting();
    return isRemoved;
  }

  /** Whether a move to another screen must not happen. `inHistory`: by the Back or Forward key. */
  async blocksLeaving(inHistory: boolean): Promise<boolean> {
    if (this.keeper.finished) return false;
    const wasSaving = this.#isSaving;
    this.#isLeaving = true;
    this.#isPassing = inHistory;
    let isStored = await this.flush();
    // Its user has begun another entry in its place meanwhile, and stays with that one.
    if (this.#closed) return true;
    const leaves = isStored || !this.keeper.dirty || (await this.#askToLeave());
    this.#isPassing = false;
    isStored ||= leaves && !this.keeper.dirty && !this.keeper.error;
    if (isStored && !wasSaving) this.#toasts.tellKept();
    // By the next frame the address is that of the other screen.
    void nextFrameDrawn().then(() => {
      this.#isLeaving = false;
    });
    return !leaves;
  }

  /** The user opens another entry on this same screen. */
  giveWay(): void {
    this.#givesWay = !this.#isPutAside;
  }

  /** Begins the next entry in place of a typed one, whose address doesn't name its draft yet. */
  beginNext(): void {
    if (!this.keeper.dirty && !this.keeper.kept) return;
    this.giveWay();
    this.#context.restart();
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
    this.#toasts.closeConflict();
    const { id, dirty, kept } = this.keeper;
    // The tab comes back to this address, and there to the entry.
    this.#isAddressed = this.keeper.comesBack;
    if (id && this.#isAddressed) void this.#context.adopt(id);
    if (id && (dirty || kept)) rememberLeftEntry(id, this);
    this.#leftDraft = id;
    const wasSaving = this.#isSaving;
    let isStored = await this.flush();
    // Nobody was asked whether he loses an entry that has given way to another one.
    while (this.#givesWay && !wasSaving && this.keeper.dirty && !this.keeper.taken && !this.isAway) {
      await pause(RETRY_AFTER_MS);
      isStored = await this.flush();
    }
    if (this.#givesWay && isStored && !wasSaving) this.#toasts.tellKept();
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

  /** Begins a fresh entry, unless the user has done so himself. */
  #restart(): void {
    if (this.#closed) return;
    this.#isPutAside = true;
    // Whoever is on his way to another screen gets there.
    if (!this.#isLeaving) this.#context.restart();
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
    if (this.#isSaving) return;
    const { mayBeSaved, taken } = this.keeper;
    if (taken) this.#tellTaken(mayBeSaved);
    else this.#toasts.tellFailure();
  }

  #tellLoss(): void {
    if (!this.#isSaving) this.#toasts.tellLoss(!this.#closed || this.#isAddressed);
  }

  #tellConflict(error: Error): void {
    this.#toasts.tellConflict(error, () => void this.#discard());
  }

  #tellTaken(mayBeSaved: boolean): void {
    this.#toasts.tellTaken(mayBeSaved, () => {
      this.keeper.keepAsNew();
      void this.flush();
    });
  }
}
