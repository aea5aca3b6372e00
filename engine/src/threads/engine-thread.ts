import { Worker } from 'node:worker_threads';
import type { HttpRequest } from '@zarvo/service/http-message';
import { Refusal } from '@zarvo/service/refusal';
import type { ReadAnswer } from '../answers/answer-cache';
import type { ListOutline } from '../answers/answer-outline';
import type { FromThread, ThreadBooks, ToThread, WriterEndpoint } from './thread-message';
import { workerScript } from './worker-script';

interface Waiting {
  resolve(answer: ReadAnswer): void;
  reject(reason: Error): void;
}

/** A worker thread with its own connection to the books, so that no query ever holds up the main thread. */
export class EngineThread {
  readonly #worker: Worker;
  readonly #waiting = new Map<number, Waiting>();
  readonly #outlining = new Map<number, (lists: ListOutline[]) => void>();
  readonly #ended: Promise<void>;
  #opened: Promise<WriterEndpoint[]> | null = null;
  #lastId = 0;
  #hasEnded = false;

  constructor(script: 'books-worker' | 'report-worker', books: ThreadBooks) {
    this.#worker = new Worker(workerScript(script), { workerData: books });
    this.#worker.on('error', error => console.error(error));
    this.#worker.on('message', (message: FromThread) => {
      if (message.kind === 'answer') this.#settle(message);
      else if (message.kind === 'outline') this.#outline(message.id, message.lists);
    });
    this.#ended = new Promise(resolve => {
      this.#worker.once('exit', () => {
        this.#fail();
        resolve();
      });
    });
  }

  get hasEnded(): boolean {
    return this.#hasEnded;
  }

  /**
   * Answers which requests only this thread can answer, once the books are open; refuses with the sentence that says why
   * they aren't.
   */
  open(): Promise<WriterEndpoint[]> {
    this.#opened ??= new Promise((resolve, reject) => {
      this.#worker.once('message', (message: FromThread) => {
        if (message.kind === 'unusable') reject(new Refusal(500, message.sentence));
        else if (message.kind === 'ready') resolve(message.forWriter);
      });
      this.#worker.once('exit', () => reject(new Refusal(500, 'The books of this year cannot be opened.')));
      this.#tell({ kind: 'open' });
    });
    return this.#opened;
  }

  async ask(request: HttpRequest, paused = ''): Promise<ReadAnswer> {
    await this.open();
    if (this.#hasEnded) throw closedRefusal();
    this.#lastId += 1;
    const id = this.#lastId;
    return new Promise((resolve, reject) => {
      this.#waiting.set(id, { resolve, reject });
      this.#tell({ kind: 'request', id, request, paused });
    });
  }

  /** What is asked after this is answered with these changes. */
  changed(tables?: readonly string[]): void {
    this.#tell({ kind: 'changed', tables });
  }

  /** Lets the thread close its database; one that is still busy after that time is ended. */
  async close(patienceMs: number): Promise<void> {
    if (this.#hasEnded) return;
    this.#tell({ kind: 'close' });
    const timer = setTimeout(() => void this.#worker.terminate(), patienceMs);
    await this.#ended;
    clearTimeout(timer);
  }

  #tell(message: ToThread): void {
    this.#worker.postMessage(message);
  }

  #settle({ id, given, tag }: FromThread & { kind: 'answer' }): void {
    const lists = new Promise<ListOutline[]>(resolve => {
      if (tag) this.#outlining.set(id, resolve);
    });
    this.#waiting.get(id)?.resolve({ ...given, outline: tag ? { tag, lists } : null });
    this.#waiting.delete(id);
  }

  #outline(id: number, lists: ListOutline[]): void {
    this.#outlining.get(id)?.(lists);
    this.#outlining.delete(id);
  }

  #fail(): void {
    this.#hasEnded = true;
    for (const { reject } of this.#waiting.values()) reject(closedRefusal());
    this.#waiting.clear();
    // Without rows to compare, pages get whole answers.
    for (const id of this.#outlining.keys()) this.#outline(id, []);
  }
}

function closedRefusal(): Refusal {
  return new Refusal(503, 'The books were closed meanwhile. Open them and check whether this was saved.');
}
