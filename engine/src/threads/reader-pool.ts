import type { HttpRequest } from '@zarvo/service/http-message';
import { Refusal } from '@zarvo/service/refusal';
import type { ReadAnswer } from '../answers/answer-cache';
import { EngineThread } from './engine-thread';
import type { ThreadBooks } from './thread-message';

const MAX_WAITING = 500;

/** A few threads that only read. Each does one thing at a time, so a long report holds up none but itself. */
export class ReaderPool {
  readonly #free: EngineThread[] = [];
  readonly #all = new Set<EngineThread>();
  readonly #waiting: ((thread: EngineThread) => void)[] = [];

  constructor(
    readonly books: ThreadBooks,
    readonly size: number,
  ) {
    this.#free.push(this.#start());
  }

  /** Refuses when these books can't be read. */
  async open(): Promise<void> {
    await Promise.all([...this.#all].map(thread => thread.open()));
  }

  async ask(request: HttpRequest): Promise<ReadAnswer> {
    const thread = await this.#take();
    const asked = thread.ask(request);
    const release = () => this.#release(thread);
    // The thread is still at work when it has answered.
    asked.then(({ outline }) => outline?.lists).then(release, release);
    return asked;
  }

  changed(tables?: readonly string[]): void {
    for (const thread of this.#all) thread.changed(tables);
  }

  async close(patienceMs: number): Promise<void> {
    await Promise.all([...this.#all].map(thread => thread.close(patienceMs)));
  }

  #take(): Promise<EngineThread> | EngineThread {
    for (let free = this.#free.pop(); free; free = this.#free.pop()) {
      if (!free.hasEnded) return free;
      this.#all.delete(free);
    }
    if (this.#all.size < this.size) this.#grow();
    if (this.#waiting.length >= MAX_WAITING) {
      throw new Refusal(503, 'Too much is asked of these books at once. Try again in a moment.');
    }
    return new Promise(resolve => this.#waiting.push(resolve));
  }

  /** A thread takes longer to start than most answers do, so the request goes to whichever is free first. */
  #grow(): void {
    const thread = this.#start();
    const join = () => this.#release(thread);
    thread.open().then(join, join);
  }

  #release(thread: EngineThread): void {
    if (thread.hasEnded) this.#all.delete(thread);
    const usable = thread.hasEnded ? null : thread;
    const next = this.#waiting.shift();
    if (next) next(usable ?? this.#start());
    else if (usable) this.#free.push(usable);
  }

  #start(): EngineThread {
    const thread = new EngineThread('report-worker', this.books);
    this.#all.add(thread);
    return thread;
  }
}
