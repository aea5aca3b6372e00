import type {
  EntryDraft,
  NewEntryDraft,
  StoredDraft,
} from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import {
  DOCUMENT_CHANGED_SENTENCE,
  type DraftRevision,
} from '@zarvo/native-contract/books/entry-drafts/finished-draft';
import { REQUEST_ID_HEADER } from '@zarvo/native-contract/headers';
import { ApiError } from '../books/api-error';
import type { BooksRequest } from '../books/books-client';
import { newRequestId } from '../books/write-headers';
import { ChangeListeners } from '../change-listeners';
import { isUncertainRelayError } from '../saves/relay-errors';
import { activeSession } from '../session/active-session';
import { type DraftStore, ENTRY_ANSWER_MS, type EntryDraftFamily, newDraftId } from './entry-drafts-api';
import { stableStringify } from './stable-json';

/** What the Drafts page shows of an entry. */
export type DraftSummary = Omit<NewEntryDraft, 'family' | 'value' | 'source' | 'revision' | 'kept'>;

/** The draft that an entry goes on with. */
export type LoadedEntryDraft = Pick<EntryDraft, 'id' | 'revision' | 'kept' | 'value' | 'source' | 'updated'>;

/** How a save goes out that finishes an entry. */
export type SaveManner = Pick<BooksRequest, 'headers' | 'draft' | 'books' | 'answerWithinMs'>;

export const DRAFT_TAKEN =
  'This draft was changed or finished in another window, so this window stopped keeping it.';
export const NOT_KEPT = 'The unfinished entry could not be kept in Drafts. Keep it open until it is saved.';
const NOT_REMOVED = {
  saved:
    'The entry is saved, but its draft could not be removed from Drafts (1 Z). Delete it there; do not save it again.',
  cleared: 'The entry is cleared, but its draft could not be removed from Drafts (1 Z). Delete it there.',
};

/** What became of a finished entry. */
export type EntryEnd = keyof typeof NOT_REMOVED;

export class DraftSourceChangedError extends Error {
  override readonly name = 'DraftSourceChangedError';

  constructor() {
    super(DOCUMENT_CHANGED_SENTENCE);
  }
}

interface Staged {
  value: unknown;
  summary: DraftSummary;
}

/** By the last revision that the books gave; 0 before the first. */
type NamedDraft = DraftRevision;

/** How the entry stands with the books. */
type DraftState =
  /** The entry's draft is this window's to write. */
  | (NamedDraft & {
      kind: 'open';
      /** Texts of values that the books may or may not have stored. */
      unsure: ReadonlySet<string>;
      isFailing: boolean;
    })
  /** Another window has changed or finished the entry's draft. */
  | (NamedDraft & { kind: 'taken' })
  | {
      kind: 'finished';
      end: EntryEnd;
      /** The id of the draft that the books may still hold; else empty. */
      leftover: string;
      isFailing: boolean;
    };

type OpenDraft = Extract<DraftState, { kind: 'open' }>;

const NOTHING: ReadonlySet<string> = new Set();

/** Keeps the unfinished entry of one screen with the books that it began with, and nobody else's. */
export class EntryDraftKeeper {
  /** The value of the draft that the entry goes on with. */
  readonly restored: unknown;
  #state: DraftState;
  /** The saved document as it was when the edit began. */
  readonly #source: string | null;
  #latest: Staged | null = null;
  #typedByHand: unknown;
  #isTouched = false;
  /** Counts the changes, beginning with the user's first. */
  #version = 0;
  #written = 0;
  /** The write or the save that is under way: there is one at a time. */
  #writing: Promise<unknown> | null = null;
  #lost: StoredDraft['lost'];
  /** The save that was taken, or may have been: the same entry goes out under its id again. */
  #sent: { version: number; requestId: string } | null = null;
  readonly #listeners = new ChangeListeners();

  constructor(
    readonly store: DraftStore,
    readonly family: EntryDraftFamily,
    loaded?: LoadedEntryDraft,
    saved?: unknown,
  ) {
    this.restored = loaded?.value;
    this.#state = openDraft(loaded);
    this.#source = loaded ? loaded.source : saved === undefined ? null : stableStringify(saved);
  }

  /** The draft that is this window's; none once the entry is finished, or taken by another window. */
  get id(): string | undefined {
    return this.#state.kind === 'open' ? this.#state.id : undefined;
  }

  /** The sentence about what went wrong last; empty while all is well. */
  get error(): string {
    const state = this.#state;
    if (state.kind === 'taken') return DRAFT_TAKEN;
    if (!state.isFailing) return '';
    return state.kind === 'finished' ? NOT_REMOVED[state.end] : NOT_KEPT;
  }

  /** A saved document is changed, and nothing new is made. */
  get isEdit(): boolean {
    return this.#source !== null;
  }

  get taken(): boolean {
    return this.#state.kind === 'taken';
  }

  get finished(): boolean {
    return this.#state.kind === 'finished';
  }

  /** Whether something is typed that the books don't hold. */
  get dirty(): boolean {
    // The books have dropped the draft with a save that had no answer: the entry is in them.
    const isSaved = this.taken && this.#isAsSent;
    return !this.finished && !isSaved && this.#version !== this.#written;
  }

  get kept(): boolean {
    return this.#state.kind === 'open' && this.#state.revision > 0;
  }

  /** The draft of this window, as the books hold it. */
  get stored(): DraftRevision | undefined {
    return this.#state.kind === 'open' && this.kept ? revisionOf(this.#state) : undefined;
  }

  /** The entry as a text, which tells whether two states of it are the same. */
  get typed(): string {
    return stableStringify(this.#latest?.value);
  }

  /** The entry as it was after the user's last change: what the program fills in since leaves it as it is. */
  get typedByHand(): unknown {
    return this.#typedByHand;
  }

  /** Whether the page shows other books than the entry's, or none. */
  get isAway(): boolean {
    return this.store.year?.isOpen === false;
  }

  /** Whether the books have gone away under the entry, to which the tab comes back with them. */
  get comesBack(): boolean {
    return this.isAway && !activeSession() && (this.dirty || this.kept);
  }

  /** Whether a save went out of which nobody knows what became. */
  get mayBeSaved(): boolean {
    return !this.finished && this.#sent !== null;
  }

  readonly subscribe = this.#listeners.subscribe;

  /** Notes that the user has changed something. */
  readonly touch = (): void => {
    this.#isTouched = true;
    if (!this.finished) this.#version += 1;
  };

  stage(value: unknown, summary: DraftSummary): void {
    if (this.#isTouched) this.#typedByHand = value;
    this.#isTouched = false;
    // Stock that follows the books is no part of the entry, which goes out again as it was.
    if (this.#isAsSent) return;
    const before = this.#latest;
    this.#latest = { value, summary };
    const isSame = before?.value === value && JSON.stringify(before?.summary) === JSON.stringify(summary);
    if (this.#version > 0 && !isSame) this.#version += 1;
  }

  /** Stores what is new; false when that failed. */
  async flush(keepalive = false): Promise<boolean> {
    while (this.#writing) await this.#writing;
    if (!this.dirty || !this.#latest) return !this.error;
    if (this.#state.kind !== 'open') return false;
    return this.#alone(this.#write(this.#state, this.#latest, keepalive));
  }

  /**
   * The year's books may be others by now, from a backup that is older than the draft: then they get it. False when nobody
   * could tell.
   */
  async recover(): Promise<boolean> {
    while (this.#writing) await this.#writing;
    if (this.dirty) return this.flush();
    const state = this.#state;
    if (state.kind !== 'open' || !this.kept || !this.#latest) return true;
    return this.#alone(this.#recover(state, this.#latest));
  }

  /** What the books didn't know when the draft was written last; told once. */
  takeLoss(): StoredDraft['lost'] {
    const lost = this.#lost;
    this.#lost = undefined;
    return lost;
  }

  /** Goes on under another id, beside the draft that another window has. */
  keepAsNew(): void {
    this.#state = openDraft();
    this.#version += 1;
    this.#notify();
  }

  /** Called before an edit goes out. Fails when the saved document has changed since the edit began. */
  async assertUnchanged(saved: unknown): Promise<void> {
    if (this.#source === null || stableStringify(saved) === this.#source) return;
    if (!(await this.#isOwnSave())) throw new DraftSourceChangedError();
  }

  /**
   * Sends the save that finishes the entry. The books drop its draft together with taking the document, so that
   * neither a crash nor a second window can book it twice: an entry without a draft gets one first. One that has
   * it isn't written again, which would take as long as the save. An edit gets one even if nothing was typed: by it the
   * books see whether somebody else has changed the document since.
   */
  async finishWith<Answer>(
    headers: Record<string, string>,
    send: (manner: SaveManner) => Promise<Answer>,
  ): Promise<Answer> {
    if (this.isEdit && !this.kept && this.#version === 0) this.#version = 1;
    // A write that is under way may lose its answer, and only another one tells then what the books have.
    while (this.#writing) await this.#writing;
    if (!this.kept || this.#isUnsure) await this.flush();
    while (this.#writing) await this.#writing;
    const state = this.#state;
    const draft = state.kind !== 'finished' && state.revision > 0 ? revisionOf(state) : undefined;
    const leftover = !draft && this.#isUnsure ? (this.id ?? '') : '';
    const requestId = this.#requestIdOfSave(headers[REQUEST_ID_HEADER]);
    const manner = {
      headers: { ...headers, [REQUEST_ID_HEADER]: requestId },
      draft,
      books: this.store.year?.access,
      answerWithinMs: ENTRY_ANSWER_MS,
    };
    const finish = async () => {
      const answer = await send(manner);
      // The state changes before whoever waits for the save goes on, who would have the draft written once more.
      this.#state = { kind: 'finished', end: 'saved', leftover, isFailing: false };
      return answer;
    };
    try {
      const answer = await this.#alone(finish());
      this.#notify();
      return answer;
    } catch (error) {
      if (!isUncertainRelayError(error)) this.#sent = null;
      throw error;
    }
  }

  /** Removes the draft of an entry that was saved or cleared. */
  async complete(end: EntryEnd): Promise<boolean> {
    while (this.#writing) await this.#writing;
    const leftover = this.#leftover;
    this.#state = { kind: 'finished', end, leftover, isFailing: false };
    if (!leftover) return true;
    try {
      await this.store.remove(leftover);
      this.#state = { kind: 'finished', end, leftover: '', isFailing: false };
      return true;
    } catch {
      this.#state = { kind: 'finished', end, leftover, isFailing: true };
      return false;
    } finally {
      this.#notify();
    }
  }

  /** Whether the user has changed nothing since a save that was taken, or may have been. */
  get #isAsSent(): boolean {
    return this.#sent?.version === this.#version;
  }

  get #isUnsure(): boolean {
    return this.#state.kind === 'open' && this.#state.unsure.size > 0;
  }

  /** The id of this window's draft, where the books may hold it; else empty. */
  get #leftover(): string {
    const state = this.#state;
    if (state.kind === 'finished') return state.leftover;
    return this.kept || this.#isUnsure ? state.id : '';
  }

  /** Whether a save without an answer was taken: the books then dropped the draft with it. */
  async #isOwnSave(): Promise<boolean> {
    const state = this.#state;
    if (!this.#sent) return false;
    return state.kind === 'finished' || (await this.store.read(state.id)) === null;
  }

  /**
   * The id under which the save goes out. Where a guard names it, that is followed until the entry is saved: from then
   * on the save is a repeat in any case.
   */
  #requestIdOfSave(named: string | undefined): string {
    if (!this.#sent || !this.#isAsSent || (named && !this.finished)) {
      this.#sent = { version: this.#version, requestId: named ?? newRequestId() };
    }
    return this.#sent.requestId;
  }

  async #alone<Result>(work: Promise<Result>): Promise<Result> {
    const running = work.catch(() => undefined);
    this.#writing = running;
    try {
      return await work;
    } finally {
      if (this.#writing === running) this.#writing = null;
    }
  }

  async #recover(draft: OpenDraft, staged: Staged): Promise<boolean> {
    const stored = await this.store.read(draft.id).catch(() => undefined);
    if (stored === undefined) return false;
    // Somebody else may have gone on with it.
    if (stored && stored.revision >= draft.revision) return true;
    return this.#write(draft, staged, false);
  }

  async #write(draft: OpenDraft, staged: Staged, keepalive: boolean): Promise<boolean> {
    const version = this.#version;
    try {
      await this.#save(draft, staged, keepalive);
      this.#written = version;
      return true;
    } catch (error) {
      if (this.#state.kind === 'open') this.#state = afterFailure(this.#state, error, staged.value);
      return false;
    } finally {
      this.#notify();
    }
  }

  async #save(draft: OpenDraft, staged: Staged, keepalive: boolean): Promise<void> {
    this.#state = draft;
    const { id, revision, kept } = draft;
    const { value, summary } = staged;
    const body = { ...summary, family: this.family, value, source: this.#source, revision, kept };
    try {
      const { lost, ...stored } = await this.store.save(id, body, keepalive);
      this.#lost ??= lost;
      this.#state = openDraft({ id, ...stored });
    } catch (error) {
      const landed = isConflict(error) && (await this.#landedDraft(draft));
      if (!landed) throw error;
      await this.#save(landed, staged, keepalive);
    }
  }

  /** The draft to go on from, where the books hold an earlier write of ours that had no answer. */
  async #landedDraft({ id, revision, unsure }: OpenDraft): Promise<OpenDraft | null> {
    if (!unsure.size) return null;
    const stored = await this.store.read(id);
    const isOurs =
      stored?.family === this.family &&
      stored.revision === revision + 1 &&
      unsure.has(stableStringify(stored.value));
    return isOurs ? openDraft(stored) : null;
  }

  #notify(): void {
    this.#listeners.tell();
  }
}

/** The page names a new draft itself, so that a repeated first write makes no second one. */
function openDraft(draft: NamedDraft = { id: newDraftId(), revision: 0 }): OpenDraft {
  return { kind: 'open', ...revisionOf(draft), unsure: NOTHING, isFailing: false };
}

function afterFailure(draft: OpenDraft, error: unknown, value: unknown): DraftState {
  if (isConflict(error)) return { kind: 'taken', ...revisionOf(draft) };
  const isUnsure = !(error instanceof ApiError) || isUncertainRelayError(error);
  const unsure = isUnsure ? new Set([...draft.unsure, stableStringify(value)]) : draft.unsure;
  return { ...draft, unsure, isFailing: true };
}

function revisionOf({ id, revision, kept }: NamedDraft): DraftRevision {
  return { id, revision, kept };
}

function isConflict(error: unknown): boolean {
  return error instanceof ApiError && error.status === 409;
}
