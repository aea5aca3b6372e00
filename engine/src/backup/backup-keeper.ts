import type { BackupRecord, BackupStatus } from '@zarvo/native-contract/backup-record';
import { SerialQueue } from '@zarvo/service/serial-queue';
import { messageOf } from '@zarvo/values/message-of';
import { timeLeftMs } from '@zarvo/values/time-left';
import type { BackupTask } from './backup-task';

type Kind = BackupTask['kind'];

interface BackupKeeperOptions {
  /** Copies the books and sends what the control service lacks. */
  take(kind: Kind, last: BackupRecord | null): Promise<BackupRecord>;
  /** The backup taken last, kept beside the books: inside, each backup would call for the next. */
  last: BackupRecord | null;
  keep(record: BackupRecord): Promise<void>;
  /** While it is false nothing is sent by itself: the control service would refuse it. */
  mayRun(): boolean;
  now(): number;
  /** Runs the task later; the returned function calls it off. */
  later(task: () => void, delayMs: number): () => void;
}

const AFTER_CHANGE_MS = 30_000;
/** What is still being typed is in its tab, too. */
const AFTER_DRAFT_MS = 10 * 60_000;
/** However large the books and slow the line, backups take a twentieth of the time at most. */
const REST_FACTOR = 20;
const LONGEST_REST_MS = 10 * 60_000;
/** The first screens come first. */
const AFTER_START_MS = 5_000;
const RETRY_MS = [1, 2, 4, 8, 10].map(minutes => minutes * 60_000);

/** Backs the books up by itself, and when asked to; one backup runs at a time. */
export class BackupKeeper {
  readonly #options: BackupKeeperOptions;
  readonly #queue = new SerialQueue();
  #last: BackupRecord | null;
  /** Rises with each change, so that one made during a backup isn't taken for backed up. */
  #revision = 0;
  #changedAt: number | null = null;
  /** When what has changed since the last backup is to be backed up. */
  #dueAt = Number.POSITIVE_INFINITY;
  #restsUntil = 0;
  #isAssumed = true;
  #isRunning = false;
  #failures = 0;
  #lastError = '';
  #nextAt: number | null = null;
  /** Since the last backup the control service has said that it has none. */
  #isLost = false;
  #callOff: () => void = () => undefined;

  constructor(options: BackupKeeperOptions) {
    this.#options = options;
    this.#last = options.last;
    this.#schedule(AFTER_START_MS);
  }

  /** The books have changed, or only the drafts in them. */
  changed(what: 'books' | 'drafts' = 'books'): void {
    const now = this.#options.now();
    this.#revision += 1;
    this.#isAssumed = false;
    this.#changedAt ??= now;
    // A clock that was put back by hours since the last backup makes none of them wait for hours.
    const restMs = timeLeftMs(this.#restsUntil, now, LONGEST_REST_MS);
    const dueAt = now + (what === 'drafts' ? AFTER_DRAFT_MS : Math.max(AFTER_CHANGE_MS, restMs));
    this.#dueAt = Math.min(this.#dueAt, dueAt);
    // After a failure the next try stays where it is.
    if (this.#failures === 0 && !this.#isRunning) this.#scheduleBy(this.#dueAt);
  }

  /** The control service has no backup of these books, whatever it had: the next one doesn't wait for a change. */
  lost(): void {
    if (this.#isLost || this.#isRunning) return;
    this.#isLost = true;
    this.#last = null;
    this.#isAssumed = true;
    this.#schedule(0);
  }

  backUp(kind: Kind): Promise<BackupRecord> {
    return this.#queue.run(() => {
      // Whoever waited for another backup that holds everything needs none of his own.
      if (kind === 'auto' && this.#last && !this.#isDirty) return this.#last;
      return this.#run(kind);
    });
  }

  get status(): BackupStatus {
    return {
      unavailable: false,
      backing_up: this.#isRunning,
      dirty: this.#isDirty,
      assumed: this.#isAssumed,
      failures: this.#failures,
      last_error: this.#lastError,
      dirty_since: timeText(this.#changedAt),
      next_at: timeText(this.#nextAt),
      last_at: this.#last?.captured_at ?? '',
    };
  }

  close(): void {
    this.#callOff();
  }

  get #isDirty(): boolean {
    return this.#isAssumed || this.#changedAt !== null;
  }

  async #run(kind: Kind): Promise<BackupRecord> {
    const revision = this.#revision;
    const changedAt = this.#changedAt;
    const startedAt = this.#options.now();
    this.#unschedule();
    this.#isRunning = true;
    this.#changedAt = null;
    this.#dueAt = Number.POSITIVE_INFINITY;
    try {
      const record = await this.#options.take(kind, this.#last);
      this.#last = record;
      this.#isLost = false;
      this.#failures = 0;
      this.#lastError = '';
      this.#isAssumed = false;
      const endedAt = this.#options.now();
      this.#restsUntil = endedAt + Math.min((endedAt - startedAt) * REST_FACTOR, LONGEST_REST_MS);
      await this.#options.keep(record);
      return record;
    } catch (error) {
      this.#failures += 1;
      this.#lastError = messageOf(error);
      this.#changedAt = changedAt ?? this.#changedAt;
      throw error;
    } finally {
      this.#isRunning = false;
      if (this.#failures > 0) this.#schedule(RETRY_MS[Math.min(this.#failures, RETRY_MS.length) - 1] ?? 0);
      else if (revision !== this.#revision) this.#scheduleBy(Math.max(this.#dueAt, this.#restsUntil));
    }
  }

  #scheduleBy(time: number): void {
    if (this.#nextAt !== null && this.#nextAt <= time) return;
    this.#schedule(time - this.#options.now());
  }

  #schedule(delayMs: number): void {
    this.#unschedule();
    this.#nextAt = this.#options.now() + delayMs;
    this.#callOff = this.#options.later(() => {
      this.#nextAt = null;
      if (this.#options.mayRun()) this.backUp('auto').catch(() => undefined);
      else this.#schedule(AFTER_CHANGE_MS);
    }, delayMs);
  }

  #unschedule(): void {
    this.#callOff();
    this.#nextAt = null;
  }
}

function timeText(time: number | null): string {
  return time === null ? '' : new Date(time).toISOString();
}
