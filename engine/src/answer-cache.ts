import type { HttpAnswer } from '@zarvo/service/http-message';

/** The headers of an answer that holds for one request alone. */
export const NEVER_KEPT = { 'cache-control': 'no-store' };

interface AnswerCacheOptions {
  maxBytes: number;
  maxAnswerBytes: number;
}

/**
 * Answers as they were since the last change of the books: when all open tabs ask again after a save, each is worked
 * out once. Requests that come while an answer is being worked out wait for that one.
 */
export class AnswerCache {
  readonly #options: AnswerCacheOptions;
  #answers = new Map<string, Promise<HttpAnswer>>();
  #bytes = 0;

  constructor(options: AnswerCacheOptions) {
    this.#options = options;
  }

  /** The books have changed. Answers under way are still given to those who wait, but to nobody after them. */
  clear(): void {
    this.#answers = new Map();
    this.#bytes = 0;
  }

  async answer(address: string, make: () => Promise<HttpAnswer>): Promise<HttpAnswer> {
    const answers = this.#answers;
    const known = answers.get(address);
    if (known) {
      const answer = await known;
      return isKeepable(answer) ? answer : make();
    }
    const made = make();
    answers.set(address, made);
    made.then(
      answer => this.#keep(answers, address, answer),
      () => answers.delete(address),
    );
    return made;
  }

  #keep(answers: Map<string, Promise<HttpAnswer>>, address: string, answer: HttpAnswer): void {
    if (answers !== this.#answers) return;
    const { body } = answer;
    const isKept = isKeepable(answer) && body.byteLength <= this.#options.maxAnswerBytes;
    if (!isKept) {
      answers.delete(address);
      return;
    }
    if (this.#bytes + body.byteLength > this.#options.maxBytes) {
      this.clear();
      return;
    }
    this.#bytes += body.byteLength;
  }
}

function isKeepable({ status, headers }: HttpAnswer): boolean {
  return status === 200 && headers['cache-control'] !== NEVER_KEPT['cache-control'];
}
