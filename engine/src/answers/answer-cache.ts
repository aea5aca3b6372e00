import type { HttpAnswer } from '@zarvo/service/http-message';
import type { AnswerOutline } from './answer-outline';
import { areUnchanged, type ReadFiles } from './read-files';

/** The headers of an answer that holds for one request alone. */
export const NEVER_KEPT = { 'cache-control': 'no-store' };

/** An answer with all that is known of it. */
export interface ReadAnswer {
  answer: HttpAnswer;
  /** Those that it was read from: it holds until one of them changes. */
  tables: readonly string[];
  /** Those of other books, whose changes nobody tells: they are looked at whenever somebody asks. */
  files: ReadFiles;
  outline: AnswerOutline | null;
}

interface AnswerCacheOptions {
  maxAnswers: number;
  maxBytes: number;
  maxAnswerBytes: number;
}

interface KeptAnswer {
  /** None where it is too long to be kept: then only its tag is known. */
  read: Promise<ReadAnswer> | null;
  /** None while it is being worked out. */
  ended?: Pick<ReadAnswer, 'tables' | 'files'> & { tag: string | undefined; bytes: number };
}

/**
 * Answers as they were since the last change of the tables and files that they are read from: when all open tabs ask
 * again after a save, each is worked out once. Requests that come while an answer is being worked out wait for that one.
 */
export class AnswerCache {
  readonly #options: AnswerCacheOptions;
  /** By address, the oldest first. */
  readonly #answers = new Map<string, KeptAnswer>();
  #bytes = 0;

  constructor(options: AnswerCacheOptions) {
    this.#options = options;
  }

  /**
   * These tables have changed; without any named, everything may have. Answers under way are still given to those who
   * wait, but to nobody after them.
   */
  changed(tables?: readonly string[]): void {
    for (const [address, { ended }] of this.#answers) {
      const holds = ended && tables && !ended.tables.some(table => tables.includes(table));
      if (!holds) this.#drop(address);
    }
  }

  /** Whether the answer that has this tag is still the right one. */
  holds(address: string, tag: string): boolean {
    return this.#find(address)?.ended?.tag === tag;
  }

  async answer(address: string, make: () => Promise<ReadAnswer>): Promise<ReadAnswer> {
    const known = this.#find(address);
    if (known?.read) {
      const read = await known.read;
      return isKeepable(read) ? read : make();
    }
    this.#drop(address);
    const read = make();
    const kept: KeptAnswer = { read };
    this.#answers.set(address, kept);
    read.then(
      made => {
        if (this.#answers.get(address) === kept) this.#keep(address, kept, made);
      },
      () => {
        if (this.#answers.get(address) === kept) this.#drop(address);
      },
    );
    return read;
  }

  #find(address: string): KeptAnswer | undefined {
    const known = this.#answers.get(address);
    if (known?.ended && !areUnchanged(known.ended.files)) this.#drop(address);
    return this.#answers.get(address);
  }

  #keep(address: string, kept: KeptAnswer, read: ReadAnswer): void {
    const { answer, tables, files, outline } = read;
    const isLong = answer.body.byteLength > this.#options.maxAnswerBytes;
    if (!isKeepable(read) || (isLong && !outline)) {
      this.#drop(address);
      return;
    }
    if (isLong) kept.read = null;
    kept.ended = { tables, files, tag: outline?.tag, bytes: isLong ? 0 : answer.body.byteLength };
    this.#bytes += kept.ended.bytes;
    for (const oldest of this.#answers.keys()) {
      if (this.#bytes <= this.#options.maxBytes && this.#answers.size <= this.#options.maxAnswers) break;
      this.#drop(oldest);
    }
  }

  #drop(address: string): void {
    this.#bytes -= this.#answers.get(address)?.ended?.bytes ?? 0;
    this.#answers.delete(address);
  }
}

function isKeepable({ answer: { status, headers }, files }: ReadAnswer): boolean {
  return status === 200 && headers['cache-control'] !== NEVER_KEPT['cache-control'] && areUnchanged(files);
}
