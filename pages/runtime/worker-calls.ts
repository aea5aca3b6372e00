import { messageOf } from '@zarvo/values/message-of';

interface Numbered {
  id: number;
}

interface NumberedAnswer extends Numbered {
  /** Why there is no answer, as a sentence for the user. */
  error?: string;
}

interface Waiting<Answer> {
  resolve: (answer: Answer) => void;
  reject: (error: Error) => void;
}

/** An idle worker ends after this time, since it keeps the memory of its largest picture for as long as it lives. */
const END_AFTER_IDLE_MS = 60_000;

/** A worker that does for the page what would hold up its keys. It is there while it is needed. */
export class WorkerCalls<Request extends Numbered, Answer extends NumberedAnswer> {
  readonly #start: () => Worker;
  readonly #brokenText: string;
  readonly #waiting = new Map<number, Waiting<Answer>>();
  #worker: Worker | null = null;
  #idle: ReturnType<typeof setTimeout> | undefined;
  #requests = 0;

  /** `brokenText` is told to all who wait when the worker itself fails. */
  constructor(start: () => Worker, brokenText: string) {
    this.#start = start;
    this.#brokenText = brokenText;
  }

  /** Asks the worker; what is in `given` is handed over without a copy. */
  ask(request: Omit<Request, 'id'>, given: Transferable[] = []): Promise<Answer> {
    const id = this.#requests;
    this.#requests += 1;
    clearTimeout(this.#idle);
    return new Promise((resolve, reject) => {
      this.#worker ??= this.#begin();
      this.#waiting.set(id, { resolve, reject });
      this.#worker.postMessage({ ...request, id }, given);
    });
  }

  #begin(): Worker {
    const worker = this.#start();
    worker.onmessage = ({ data }: MessageEvent<Answer>) => {
      const request = this.#waiting.get(data.id);
      this.#waiting.delete(data.id);
      if (this.#waiting.size === 0) this.#idle = setTimeout(() => this.#end(), END_AFTER_IDLE_MS);
      if (data.error === undefined) request?.resolve(data);
      else request?.reject(new Error(data.error));
    };
    worker.onerror = () => {
      this.#end();
      for (const { reject } of this.#waiting.values()) reject(new Error(this.#brokenText));
      this.#waiting.clear();
    };
    return worker;
  }

  #end(): void {
    this.#worker?.terminate();
    this.#worker = null;
  }
}

/** The worker's side: `work` answers a request or fails with the sentence for the user. */
export function answerCalls<Request extends Numbered, Answer extends NumberedAnswer>(
  work: (request: Request) => Promise<Omit<Answer, 'id'>>,
): void {
  addEventListener('message', async ({ data }: MessageEvent<Request>) => {
    const { id } = data;
    try {
      postMessage({ ...(await work(data)), id });
    } catch (error) {
      postMessage({ id, error: messageOf(error) });
    }
  });
}
