import type { LiveRequestState } from '@zarvo/native-contract/control/relay';
import { type DatedTables, MAIN_DEVICE_MOVED } from '@zarvo/native-contract/dated-tables';
import type { RelayJob, RelayResult } from '@zarvo/native-contract/relay-job';
import { ChangeLog } from '@zarvo/service/change-log';
import { KeptAnswers } from './kept-answers';
import { RelayRoom } from './relay-room';

export interface RelayWaits {
  /** How long the main device's question for a job stays open. */
  pollMs: number;
  /** How long after its last question the main device still counts as there. */
  quietMs: number;
  /** How long a request waits for the main device to fetch it. */
  deliveryMs: number;
  /** How long the main device gives its engine, and how long for photos, which go on to be read by this service. */
  engineMs: number;
  photosMs: number;
  /** How long the answer may then take to come back, beyond the time that the engine gets. */
  answerMs: number;
  /**
   * How long a request without an answer still counts as under way: then the main device can't be working on it any
   * more.
   */
  lostMs: number;
  /** How long another computer's question for changes stays open: web servers in between end it after a minute. */
  changesMs: number;
}

export const RELAY_WAITS: RelayWaits = {
  pollMs: 15_000,
  quietMs: 30_000,
  deliveryMs: 10_000,
  engineMs: 60_000,
  photosMs: 240_000,
  answerMs: 10_000,
  lostMs: 10_000,
  changesMs: 50_000,
};

export type RelayOutcome =
  | { kind: 'answered'; result: RelayResult }
  /** The main device never had the request and never will. */
  | { kind: 'withdrawn' }
  | { kind: 'unanswered' };

type SentJob = RelayJob & Required<Pick<RelayJob, 'wait_ms'>>;

interface SentRequest {
  job: SentJob;
  readonly outcome: Promise<RelayOutcome>;
  settle(outcome: RelayOutcome): void;
  timer: NodeJS.Timeout;
}

interface Poll {
  epoch: number;
  answer(job: RelayJob | null): void;
}

const MAX_WAITING = 200;
const MAX_WAITING_CHARACTERS = 128 * 1024 * 1024;
/**
 * The step for news of this service's own. The main device gives its changes whole numbers, and nobody would hear of
 * one whose number was taken.
 */
const BETWEEN_CHANGES = 0.001;

/**
 * Carries the requests of other devices to one year on its main device. All of it lives in memory: what a restart has
 * lost is unknown afterwards and may be sent again, since the books take a request once, however often it comes.
 */
export class YearRelay {
  /** The changes that the main device has told of its books. */
  readonly changes = new ChangeLog();
  readonly answers = new KeptAnswers();
  readonly #waits: RelayWaits;
  readonly #room: RelayRoom;
  /** Requests that aren't handed out yet: only these can still be withdrawn. */
  #waiting: SentRequest[] = [];
  readonly #fetched = new Set<SentRequest>();
  /** The request that was handed out last, while the main device hasn't said yet that it came. */
  #undelivered: SentRequest | null = null;
  #poll: Poll | null = null;
  #askedAt: number;
  /** Whether the main device has said that it closes, and hasn't asked since. */
  #hasClosed = false;

  constructor(waits: RelayWaits, startedAt: number, room = new RelayRoom()) {
    this.#waits = waits;
    this.#askedAt = startedAt;
    this.#room = room;
    room.join(this);
  }

  get requestCharacters(): number {
    return lengthOf(this.#undelivered ? [...this.#waiting, this.#undelivered] : this.#waiting);
  }

  /** Whether the main device asks for this year's requests. While it works on as many as it takes, it doesn't. */
  get isServed(): boolean {
    if (this.#hasClosed) return false;
    const isRecent = performance.now() - this.#askedAt <= this.#waits.quietMs;
    return this.#poll !== null || this.#fetched.size > 0 || isRecent;
  }

  get hasClosed(): boolean {
    return this.#hasClosed;
  }

  /** Notes that the main device ends: nobody needs to wait until its silence shows it. */
  close(): void {
    this.#hasClosed = true;
    this.#poll?.answer(null);
    for (const sent of this.#waiting) {
      clearTimeout(sent.timer);
      this.#withdraw(sent);
    }
    this.#tellMainDeviceMoved();
  }

  giveWay(): number {
    const [oldest = this.#undelivered] = this.#waiting;
    if (!oldest) return 0;
    clearTimeout(oldest.timer);
    if (oldest === this.#undelivered) {
      oldest.settle({ kind: 'unanswered' });
      this.#drop(oldest);
    } else this.#withdraw(oldest);
    return lengthOf([oldest]);
  }

  /** Takes news of the books. Where these are others than before, they may lack what was answered from those. */
  hear(news: DatedTables): void {
    if (news.books && news.books !== this.changes.books) this.answers.forget();
    this.changes.add(news);
  }

  /** Sends a request to the main device. One that comes again while it is under way waits for the same answer. */
  send(job: SentJob): Promise<RelayOutcome> {
    const underWay = job.request_id && this.#find(job.request_id, job.epoch);
    if (underWay) return underWay.outcome;
    if (!this.#hasRoomFor(job)) return Promise.resolve({ kind: 'withdrawn' });
    let settle: SentRequest['settle'] = () => undefined;
    const outcome = new Promise<RelayOutcome>(resolve => {
      settle = resolve;
    });
    const timer = setTimeout(() => this.#withdraw(sent), this.#waits.deliveryMs);
    const sent: SentRequest = { job, outcome, settle, timer };
    this.#waiting.push(sent);
    this.#handOut();
    return outcome;
  }

  /** `got` names the job that the main device received last. Gives null when none came for a while. */
  take({ epoch, got }: { epoch: number; got: string }, hungUp: AbortSignal): Promise<RelayJob | null> {
    if (!this.isServed) this.#tellMainDeviceMoved();
    this.#hasClosed = false;
    this.#poll?.answer(null);
    this.#askedAt = performance.now();
    if (this.#undelivered?.job.id === got || this.#undelivered?.job.epoch !== epoch) this.#forgetBody();
    return new Promise(resolve => {
      const timer = setTimeout(() => poll.answer(null), this.#waits.pollMs);
      const poll: Poll = {
        epoch,
        answer: job => {
          clearTimeout(timer);
          this.#poll = null;
          resolve(job);
        },
      };
      this.#poll = poll;
      // Nothing is handed to a main device that has closed meanwhile.
      hungUp.addEventListener('abort', () => this.#poll === poll && poll.answer(null), { once: true });
      this.#handOut();
    });
  }

  /** Takes the main device's answer; false for a job that nobody waits for. The same answer may come twice. */
  answer(jobId: string, result: RelayResult): boolean {
    const sent = [...this.#fetched].find(({ job }) => job.id === jobId);
    if (!sent) return this.answers.has(jobId);
    clearTimeout(sent.timer);
    this.#drop(sent);
    this.answers.keep(sent.job, result);
    this.#room.settleAnswers();
    sent.settle({ kind: 'answered', result });
    return true;
  }

  /** What became of a request, as far as the main device of this epoch knows it. */
  stateOf(requestId: string, epoch: number): LiveRequestState {
    const sent = this.#find(requestId, epoch);
    if (sent) return { state: this.#fetched.has(sent) ? 'working' : 'waiting' };
    return this.answers.find(requestId, epoch) ?? { state: 'unknown' };
  }

  /** Tells pages that the main device has come or gone. They then also ask again for what they couldn't read. */
  #tellMainDeviceMoved(): void {
    this.changes.add({ at: this.changes.at + BETWEEN_CHANGES, tables: [MAIN_DEVICE_MOVED] });
  }

  #find(requestId: string, epoch: number): SentRequest | undefined {
    const isIt = ({ job }: SentRequest) => job.request_id === requestId && job.epoch === epoch;
    return [...this.#waiting, ...this.#fetched].find(isIt);
  }

  #hasRoomFor({ body = '' }: RelayJob): boolean {
    const isMost = lengthOf(this.#waiting) + body.length > MAX_WAITING_CHARACTERS;
    if (this.#waiting.length >= MAX_WAITING || isMost) return false;
    return body === '' || this.#room.makeRoomFor(this, body.length);
  }

  /**
   * Hands out the next request. One that was lost on its way to the main device is given again, before anything else.
   */
  #handOut(): void {
    const poll = this.#poll;
    if (!poll) return;
    const next = this.#undelivered ?? this.#waiting.find(({ job }) => job.epoch === poll.epoch);
    if (!next) return;
    if (next !== this.#undelivered) {
      clearTimeout(next.timer);
      this.#waiting = this.#waiting.filter(sent => sent !== next);
      this.#fetched.add(next);
      this.#undelivered = next;
      next.timer = setTimeout(() => this.#giveUp(next), next.job.wait_ms + this.#waits.answerMs);
    }
    poll.answer(next.job);
  }

  #withdraw(sent: SentRequest): void {
    this.#waiting = this.#waiting.filter(other => other !== sent);
    sent.settle({ kind: 'withdrawn' });
  }

  #giveUp(sent: SentRequest): void {
    sent.settle({ kind: 'unanswered' });
    sent.timer = setTimeout(() => this.#drop(sent), this.#waits.lostMs);
  }

  /**
   * Nobody gets the request again that was handed out last: what it says is needed no more. It goes from the job itself,
   * which whoever waits for the answer holds, too.
   */
  #forgetBody(): void {
    delete this.#undelivered?.job.body;
    this.#undelivered = null;
  }

  #drop(sent: SentRequest): void {
    this.#fetched.delete(sent);
    if (this.#undelivered === sent) this.#undelivered = null;
  }
}

function lengthOf(requests: readonly SentRequest[]): number {
  return requests.reduce((sum, { job }) => sum + (job.body?.length ?? 0), 0);
}
