import type { EntryDraft, NewEntryDraft } from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import type { DraftRevision } from '@zarvo/native-contract/books/entry-drafts/finished-draft';
import { ApiError } from '../books/api-error';
import type { BooksRequest } from '../books/books-client';
import { newRequestId } from '../books/write-headers';
import { isUncertainRelayError } from '../saves/relay-errors';
import { type DraftStore, type EntryDraftFamily, newDraftId } from './entry-drafts-api';
import { stableStringify } from './stable-json';

/** What the Drafts page shows of an entry. */
export type DraftSummary = Omit<NewEntryDraft, 'family' | 'value' | 'source' | 'revision'>;

/** The draft that an entry goes on with. */
export type LoadedEntryDraft = Pick<EntryDraft, 'id' | 'revision' | 'value' | 'source'>;

/** How a save goes out that finishes an entry. */
export type SaveManner = Pick<BooksRequest, 'headers' | 'draft'>;

export const DRAFT_TAKEN =
  'This draft was changed or finished in another window, so this window stopped keeping it.';
const REQUEST_ID = 'X-Zarvo-Request-ID';
const NOT_KEPT =
  'The unfinished entry could not be kept in Drafts. Keep this window open until the entry is saved.';
const NOT_REMOVED =
  'The entry is saved, but its draft could not be removed from Drafts (1 Z). Delete it there; do not save it again.';

export class DraftSourceChangedError extends Error {
  override readonly name = 'DraftSourceChangedError';

  constructor() {
    super(
      'This document changed after this edit started. Your draft is kept. Compare it with the saved document in another tab, or discard the draft and reopen the current version.',
    );
  }
}

interface Staged {
  value: unknown;
  summary: DraftSummary;
}

/** Keeps the unfinished entry of one screen with the books, and nobody else's. */
export class EntryDraftKeeper {
  /** The value of the draft that the entry goes on with. */
  readonly restored: unknown;
  #id: string | undefined;
  /** The last that the books gave; 0 for a draft that was never stored. */
  #revision: number;
  /** The saved document as it was when the edit began. */
  readonly #source: string | null;
  #changed = false;
  #completed = false;
  #taken = false;
  #latest: Staged | null = null;
  #version = 0;
  #written = 0;
  /** A write or the save itself: one at a time. */
  #writing: Promise<unknown> | null = null;
  /** Texts of values that the books may or may not have stored. */
  readonly #unsure = new Set<string>();
  /** The save that was taken, or may have been: the same entry goes out under its id again. */
  #sent: { version: number; value: unknown; requestId: string } | null = null;
  #error = '';
  readonly #listeners = new Set<() => void>();

  constructor(
    readonly store: DraftStore,
    readonly family: EntryDraftFamily,
    loaded?: LoadedEntryDraft,
    saved?: unknown,
  ) {
    this.restored = loaded?.value;
    this.#id = loaded?.id;
    this.#revision = loaded?.revision ?? 0;
    this.#source = loaded ? loaded.source : saved === undefined ? null : stableStringify(saved);
  }

  get id(): string | undefined {
    return this.#id;
  }

  get error(): string {
    return this.#error;
  }

  get taken(): boolean {
    return this.#taken;
  }

  get finished(): boolean {
    return this.#completed;
  }

  /** Something is typed that the books don't hold. */
  get dirty(): boolean {
    return this.#changed && !this.#completed && (!this.#revision || this.#version !== this.#written);
  }

  get kept(): boolean {
    return this.#revision > 0 && !this.#completed && !this.#taken;
  }

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  /** The user has changed something. */
  readonly touch = (): void => {
    if (this.#completed) return;
    this.#changed = true;
    this.#version += 1;
  };

  stage(value: unknown, summary: DraftSummary): void {
    const before = this.#latest;
    this.#latest = { value, summary };
    const isSame = before?.value === value && JSON.stringify(before?.summary) === JSON.stringify(summary);
    if (this.#changed && !isSame) this.#version += 1;
  }

  /** Stores what is new; false when that failed. */
  async flush(keepalive = false): Promise<boolean> {
    while (this.#writing) await this.#writing;
    if (!this.dirty || !this.#latest) return !this.#error;
    if (this.#taken) return false;
    return this.#alone(this.#write(this.#latest, keepalive));
  }

  /** Goes on under another id, beside the draft that another window has. */
  keepAsNew(): void {
    this.#id = undefined;
    this.#revision = 0;
    this.#unsure.clear();
    this.#taken = false;
    this.#error = '';
    this.#version += 1;
    this.#notify();
  }

  assertUnchanged(saved: unknown): void {
    if (this.#source !== null && stableStringify(saved) !== this.#source) throw new DraftSourceChangedError();
  }

  /**
   * Sends the save that finishes the entry. The books drop its draft together with taking the document, so that
   * neither a crash nor a second window can book it twice: an entry without a draft gets one first. One that has
   * it isn't written again, which would take as long as the save.
   */
  async finishWith<Answer>(
    headers: Record<string, string>,
    send: (manner: SaveManner) => Promise<Answer>,
  ): Promise<Answer> {
    if (!this.#revision || this.#unsure.size) await this.flush();
    while (this.#writing) await this.#writing;
    const draft: DraftRevision | undefined =
      this.#id && this.#revision > 0 ? { id: this.#id, revision: this.#revision } : undefined;
    const requestId = this.#requestIdOfSave(headers[REQUEST_ID]);
    try {
      const answer = await this.#alone(send({ headers: { ...headers, [REQUEST_ID]: requestId }, draft }));
      this.#completed = true;
      this.#revision = 0;
      this.#notify();
      return answer;
    } catch (error) {
      if (!isUncertainRelayError(error)) this.#sent = null;
      throw error;
    }
  }

  /** A guard that names its requests is followed, until the entry is saved: then it is a repeat in any case. */
  #requestIdOfSave(named: string | undefined): string {
    const version = this.#version;
    const value = this.#latest?.value;
    const isSame = this.#sent?.version === version && this.#sent.value === value;
    if (!this.#sent || !isSame || (named && !this.#completed)) {
      this.#sent = { version, value, requestId: named ?? newRequestId() };
    }
    return this.#sent.requestId;
  }

  /** The entry is saved or cleared: its draft goes. */
  async complete(): Promise<boolean> {
    this.#completed = true;
    this.#changed = false;
    while (this.#writing) await this.#writing;
    const isStored = this.#revision > 0 || this.#unsure.size > 0;
    if (!this.#id || !isStored || this.#taken) return true;
    try {
      await this.store.remove(this.#id);
      this.#error = '';
      return true;
    } catch {
      this.#error = NOT_REMOVED;
      return false;
    } finally {
      this.#notify();
    }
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

  async #write(staged: Staged, keepalive: boolean): Promise<boolean> {
    const version = this.#version;
    this.#id ??= newDraftId();
    const id = this.#id;
    try {
      this.#revision = await this.#save(id, staged, keepalive);
      this.#unsure.clear();
      if (!this.#completed) {
        this.#written = version;
        this.#error = '';
      }
      return true;
    } catch (error) {
      this.#noteFailure(error, staged);
      return false;
    } finally {
      this.#notify();
    }
  }

  async #save(id: string, { value, summary }: Staged, keepalive: boolean): Promise<number> {
    const body = { ...summary, family: this.family, value, source: this.#source };
    try {
      return await this.store.save(id, { ...body, revision: this.#revision }, keepalive);
    } catch (error) {
      if (!isConflict(error) || !this.#unsure.size) throw error;
      const landed = await this.#landedRevision(id);
      if (landed === null) throw error;
      this.#revision = landed;
      this.#unsure.clear();
      return this.store.save(id, { ...body, revision: landed }, keepalive);
    }
  }

  /** The revision of an earlier write of ours that was stored without an answer; null when it is another's. */
  async #landedRevision(id: string): Promise<number | null> {
    const stored = await this.store.read(id);
    const isOurs =
      stored?.family === this.family &&
      stored.revision === this.#revision + 1 &&
      this.#unsure.has(stableStringify(stored.value));
    return isOurs ? stored.revision : null;
  }

  #noteFailure(error: unknown, { value }: Staged): void {
    if (isConflict(error)) {
      this.#taken = true;
      this.#error = DRAFT_TAKEN;
      return;
    }
    if (!(error instanceof ApiError) || isUncertainRelayError(error))
      this.#unsure.add(stableStringify(value));
    this.#error = NOT_KEPT;
  }

  #notify(): void {
    for (const listener of [...this.#listeners]) listener();
  }
}

function isConflict(error: unknown): boolean {
  return error instanceof ApiError && error.status === 409;
}
