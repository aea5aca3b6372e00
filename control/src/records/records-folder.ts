import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { lockFolder } from '@zarvo/service/folder-lock';
import { discard } from '@zarvo/service/held-files';
import { Refusal } from '@zarvo/service/refusal';
import { refusalOf, sentencesAbout } from '@zarvo/service/storage-refusal';
import { messageOf } from '@zarvo/values/message-of';
import { isDamage } from './damage';
import { fileAt, recordsFile } from './file-place';
import { type OpenRecords, openSoundRecords, type RescueOptions, UNREADABLE } from './open-records';
import { RecordsCopy } from './records-copy';

export interface RecordsFolderOptions extends Omit<RescueOptions, 'signal'> {
  lockPatienceMs: number;
  /** How soon records that can't be read are tried again; each time it takes twice as long. */
  retryMs: number;
}

interface InUse extends OpenRecords {
  copy: RecordsCopy | null;
  /** The file that was opened, wherever its name leads later. */
  place: string;
}

const LONGEST_RETRY_MS = 5 * 60_000;
const ABOUT_RECORDS = { ...sentencesAbout('the accounts of this service'), damaged: UNREADABLE };
const OPENING = 'The accounts of this service are being opened. Try again in a moment.';

/**
 * The folder of a running service. Where its records can't be read, or are damaged or taken away while it runs, all
 * calls are refused as by a service that is down, until they can be read again: main devices go on without it.
 */
export class RecordsFolder {
  /** A folder for files that live as long as one call. */
  readonly scratch: string;
  readonly #options: RecordsFolderOptions;
  #lock: { release(): void } | null = null;
  #inUse: InUse | null = null;
  #closedBecause = OPENING;
  #opening: Promise<void> | null = null;
  #retry: NodeJS.Timeout | undefined;
  readonly #closing = new AbortController();

  constructor(options: RecordsFolderOptions) {
    this.#options = options;
    this.scratch = join(options.folder, 'scratch');
  }

  get records(): InUse {
    if (this.#inUse) return this.#inUse;
    throw new Refusal(503, this.#closedBecause);
  }

  get isCopied(): boolean {
    return this.#inUse?.copy?.isWhole ?? false;
  }

  /** Refuses a folder that another process works with. */
  async lock(): Promise<void> {
    const { folder, lockPatienceMs } = this.#options;
    await mkdir(folder, { recursive: true, mode: 0o700 });
    this.#lock = await lockFolder(folder, lockPatienceMs, 'these accounts');
  }

  /** Settles after the first try; others follow by themselves. */
  open(retryMs = this.#options.retryMs): Promise<void> {
    this.#opening ??= this.#tryToOpen(retryMs).finally(() => {
      this.#opening = null;
    });
    return this.#opening;
  }

  /** Has `look` find out whether a call may be made; refuses it while the records can't be read. */
  admit<Answer>(look: () => Answer): Answer {
    this.#requireInPlace();
    const used = this.records;
    try {
      return look();
    } catch (error) {
      throw this.#met(error, used);
    }
  }

  /** Makes the call. The caller hears of his change only when the copy of the records has it, too. */
  async answer<Answer>(call: () => Promise<Answer>): Promise<Answer> {
    const used = this.records;
    const { copy } = used;
    try {
      const before = copy?.revision;
      const answer = await call();
      if (copy && this.#inUse === used) {
        const { revision } = copy;
        const copied = copy.reach(revision);
        if (revision !== before) await copied;
      }
      return answer;
    } catch (error) {
      throw this.#met(error, used);
    }
  }

  /** Notices files that were taken away while nobody asked for them. */
  async lookAfter(): Promise<void> {
    this.#requireInPlace();
    this.records.pages.forgetLost();
    await this.records.copy?.renewIfLost();
  }

  async close(): Promise<void> {
    this.#closing.abort();
    clearTimeout(this.#retry);
    await this.#opening;
    this.#letGo();
    this.#lock?.release();
  }

  /**
   * Refuses calls once the records were taken away: the open database would go on answering from a file that is no
   * longer there, and all new backups would go with it.
   */
  #requireInPlace(): void {
    if (this.records.place === fileAt(recordsFile(this.#options.folder))) return;
    console.error('The accounts were taken away while they were in use.');
    this.#reopen();
    throw new Refusal(503, OPENING);
  }

  /** Turns the failure of a call into a refusal for now where the records themselves have failed. */
  #met(error: unknown, used: InUse): unknown {
    if (error instanceof Refusal) return error;
    if (isDamage(error) && this.#inUse === used) {
      console.error('The accounts are damaged:', error);
      this.#reopen();
    }
    return this.#inUse === used ? error : new Refusal(503, this.#closedBecause);
  }

  #reopen(): void {
    this.#letGo();
    this.#closedBecause = OPENING;
    this.#lock?.release();
    this.#lock = null;
    void this.open();
  }

  #letGo(): void {
    this.#inUse?.pages.close();
    this.#inUse?.database.close();
    this.#inUse = null;
  }

  async #tryToOpen(retryMs: number): Promise<void> {
    try {
      if (!this.#lock) await this.lock();
      await discard(this.scratch, { recursive: true });
      await mkdir(this.scratch, { recursive: true, mode: 0o700 });
      const { copied, ...opened } = await openSoundRecords({
        ...this.#options,
        signal: this.#closing.signal,
      });
      const { copy, folder } = this.#options;
      this.#inUse = {
        ...opened,
        copy: copy ? new RecordsCopy(copy, opened.database, copied) : null,
        place: fileAt(recordsFile(folder)),
      };
      this.#inUse.pages.forgetLost();
      await this.#inUse.copy?.renewIfLost();
    } catch (error) {
      this.#letGo();
      if (this.#closing.signal.aborted) return;
      const reason = refusalOf(error, ABOUT_RECORDS)?.message ?? messageOf(error);
      // Later tries fail for the same reason for as long as, say, the disk is full.
      if (reason !== this.#closedBecause) console.error('The accounts could not be opened:', error);
      this.#closedBecause = reason;
      this.#retry = setTimeout(() => void this.open(Math.min(retryMs * 2, LONGEST_RETRY_MS)), retryMs);
      this.#retry.unref();
    }
  }
}
