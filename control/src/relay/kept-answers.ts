import type { LiveRequestState } from '@zarvo/native-contract/control/relay';
import type { RelayJob, RelayResult } from '@zarvo/native-contract/relay-job';

interface KeptAnswer {
  jobId: string;
  epoch: number;
  /** The id of the change that was answered; empty for what is only read. */
  requestId: string;
  at: number;
  state: Extract<LiveRequestState, { state: 'done' }>;
}

const KEPT_MS = 2 * 3_600_000;
const MAX_KEPT = 20_000;
const MAX_CHARACTERS = 64 * 1024 * 1024;
/** Whoever missed a longer answer sends his save again under its id, by which the books know it. */
const LONGEST_KEPT = 1_000_000;
/** What an answer takes beside its body. */
const OVERHEAD_CHARACTERS = 500;

/** What the main device has answered lately, for senders whom it didn't reach. */
export class KeptAnswers {
  #answers: KeptAnswer[] = [];
  #characters = 0;

  /** How much memory the answers take. */
  get characters(): number {
    return this.#characters;
  }

  has(jobId: string): boolean {
    return this.#answers.some(answer => answer.jobId === jobId);
  }

  /**
   * Finds what came of a request. Only answers of this epoch count: what an earlier main device has booked may be
   * missing in its books.
   */
  find(requestId: string, epoch: number): LiveRequestState | undefined {
    return this.#answers.findLast(answer => answer.requestId === requestId && answer.epoch === epoch)?.state;
  }

  /** Forgets all answers, once the books that they came from are replaced. */
  forget(): void {
    this.#answers = [];
    this.#characters = 0;
  }

  /** Keeps an answer. The oldest ones give way, since the books know them, too. */
  keep({ id: jobId, epoch, method, request_id }: RelayJob, result: RelayResult): void {
    const requestId = method === 'GET' ? '' : (request_id ?? '');
    const { status, content_type, body, repeat_of } = result;
    if (requestId && body.length > LONGEST_KEPT) return;
    const state = {
      state: 'done' as const,
      status,
      content_type,
      body: requestId && body,
      ...(repeat_of && { repeat_of }),
    };
    this.#answers.push({ jobId, epoch, requestId, at: performance.now(), state });
    this.#characters += sizeOf(state);
    while (this.#isTooMuch()) this.forgetOldest();
  }

  /** Answers how much memory that has freed. */
  forgetOldest(): number {
    const oldest = this.#answers.shift();
    const freed = oldest ? sizeOf(oldest.state) : 0;
    this.#characters -= freed;
    return freed;
  }

  #isTooMuch(): boolean {
    const [oldest] = this.#answers;
    if (!oldest) return false;
    const isOld = performance.now() - oldest.at > KEPT_MS;
    return isOld || this.#answers.length > MAX_KEPT || this.#characters > MAX_CHARACTERS;
  }
}

function sizeOf({ body }: KeptAnswer['state']): number {
  return body.length + OVERHEAD_CHARACTERS;
}
