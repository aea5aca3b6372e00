import { dirname } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { UNCHANGED } from '@zarvo/native-contract/changed-answer';
import { datedTablesText } from '@zarvo/native-contract/dated-tables';
import { READ_FROM_HEADER } from '@zarvo/native-contract/headers';
import { isAddressOf } from '@zarvo/native-contract/request-address';
import { ChangeLog } from '@zarvo/service/change-log';
import type { HttpAnswer, HttpRequest } from '@zarvo/service/http-message';
import { Refusal } from '@zarvo/service/refusal';
import { routeFinder } from '@zarvo/service/routes';
import { AnswerCache } from '../answers/answer-cache';
import { KnownAnswers, unchangedAnswer } from '../answers/known-answers';
import { readOrigin } from '../books-origin';
import type { DeviceAccess } from '../outside/control-client';
import type { WriteGate } from '../outside/write-gate';
import { EngineThread } from '../threads/engine-thread';
import { ReaderPool } from '../threads/reader-pool';
import type { ThreadBooks, WriterEndpoint } from '../threads/thread-message';

interface BooksOptions {
  file: string;
  access: DeviceAccess;
  isWritable: boolean;
  readers: number;
  gate: WriteGate;
  changed(tables: readonly string[]): void;
}

const CACHE_LIMITS = { maxAnswers: 1000, maxBytes: 64 * 1024 * 1024, maxAnswerBytes: 16 * 1024 * 1024 };
/** Of some tens of bytes each. */
const MAX_KNOWN_ROWS = 300_000;
const MAX_WRITES_WAITING = 500;

/** One year's books, worked with in threads: one writes, the others read. */
export class Books {
  /** Counts on from any earlier run, whose last number is older than this time. */
  readonly changes: ChangeLog;
  readonly #options: BooksOptions;
  readonly #cache = new AnswerCache(CACHE_LIMITS);
  readonly #known = new KnownAnswers(MAX_KNOWN_ROWS);
  readonly #readers: ReaderPool;
  readonly #writes = new Set<Promise<HttpAnswer>>();
  #writer: EngineThread | null = null;
  #findChange = routeFinder<{ endpoint: WriterEndpoint }>([]);
  /** Reads that only the thread that writes can answer. */
  #writersReads: WriterEndpoint[] = [];
  #isClosing = false;

  constructor(options: BooksOptions) {
    this.#options = options;
    const { books } = readOrigin(dirname(options.file));
    this.changes = new ChangeLog({ at: Date.now(), books });
    this.#readers = new ReaderPool(threadBooks(options), options.readers);
  }

  async open(): Promise<void> {
    const forWriter = (await this.#writingThread()?.open()) ?? [];
    const changes = forWriter.filter(({ method }) => method !== 'GET');
    this.#findChange = routeFinder(changes.map(endpoint => ({ endpoint })));
    this.#writersReads = forWriter.filter(({ method }) => method === 'GET');
    await this.#readers.open();
  }

  /** How much may come with a request; refuses changes that these books don't take. */
  maxBodyBytes(request: HttpRequest): number {
    if (isRead(request)) return 0;
    if (!this.#options.isWritable) throw readOnlyRefusal();
    return this.#findChange(request.method, request.url).route.endpoint.maxBodyBytes;
  }

  async answer(request: HttpRequest): Promise<HttpAnswer> {
    if (this.#isClosing) throw new Refusal(503, 'These books are being closed.');
    if (!isRead(request)) return this.#write(request);

    const read = { ...request, method: 'GET' };
    const asksWriter = this.#writersReads.some(({ path }) => isAddressOf(path, request.url));
    const writer = asksWriter ? this.#writingThread() : null;
    if (writer) return this.#askWriter(writer, read);

    const { 'if-none-match': tag } = request.headers;
    // A save that ends while this is being read may be missing in it.
    const { at } = this.changes;
    if (tag && this.#cache.holds(request.url, tag)) return readFrom(unchangedAnswer(tag), at);
    const found = await this.#cache.answer(request.url, () => this.#readers.ask(read));
    return readFrom(await this.#known.give(found, tag), at, found.tables);
  }

  async writesEnded(): Promise<void> {
    await Promise.allSettled(this.#writes);
  }

  /** The readers first: the journal is folded into the file by whoever closes it last. */
  async close(patienceMs: number): Promise<void> {
    this.#isClosing = true;
    // A save that waits for another service can take minutes. Cut off, it has saved no more than what must stand anyhow.
    await Promise.race([this.writesEnded(), pause(patienceMs, undefined, { ref: false })]);
    await this.#readers.close(patienceMs);
    await this.#writer?.close(patienceMs);
  }

  async #write(request: HttpRequest): Promise<HttpAnswer> {
    const writer = this.#writingThread();
    if (!writer) throw readOnlyRefusal();
    if (this.#writes.size >= MAX_WRITES_WAITING) {
      throw new Refusal(503, 'Too much is being saved at once. Try again in a moment.');
    }
    const work = this.#askWriter(writer, request);
    this.#writes.add(work);
    return work.finally(() => this.#writes.delete(work));
  }

  async #askWriter(writer: EngineThread, request: HttpRequest): Promise<HttpAnswer> {
    try {
      const { answer, tables } = await writer.ask(request, this.#options.gate.pausedBecause);
      if (tables.length) {
        this.#forgetAnswers(tables);
        this.changes.add({ at: this.changes.at + 1, tables });
        this.#options.changed(tables);
      }
      return answer;
    } catch (error) {
      // The thread is gone, and what it was saving may be in the books.
      this.#forgetAnswers();
      throw error;
    }
  }

  /** Those of these tables, or all. */
  #forgetAnswers(tables?: readonly string[]): void {
    this.#cache.changed(tables);
    this.#readers.changed(tables);
  }

  /** Started again should it ever fail; what it was saving then is whole or not there. */
  #writingThread(): EngineThread | null {
    if (!this.#options.isWritable) return null;
    if (!this.#writer || this.#writer.hasEnded) {
      this.#writer = new EngineThread('books-worker', threadBooks(this.#options));
    }
    return this.#writer;
  }
}

/** Lets pages know which changes it is about. */
function readFrom(answer: HttpAnswer, at: number, tables: readonly string[] = []): HttpAnswer {
  const isUnchanged = answer.status === UNCHANGED;
  const text = datedTablesText({ at, tables: isUnchanged ? [] : tables });
  return { ...answer, headers: { ...answer.headers, [READ_FROM_HEADER.toLowerCase()]: text } };
}

function threadBooks({ file, access }: BooksOptions): ThreadBooks {
  return { file, access };
}

function isRead({ method }: HttpRequest): boolean {
  return method === 'GET' || method === 'HEAD';
}

function readOnlyRefusal(): Refusal {
  return new Refusal(405, 'This action is unavailable in a read-only snapshot');
}
