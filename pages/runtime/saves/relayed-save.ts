import type { LiveRefusal } from '@zarvo/native-contract/control/live-refusals';
import { DEVICE_ID_HEADER, REQUEST_ID_HEADER } from '@zarvo/native-contract/headers';
import { messageOf } from '@zarvo/values/message-of';
import { isTouchMode } from '../appearance/input-mode';
import { ApiError } from '../books/api-error';
import { newRequestId } from '../books/write-headers';
import { keyText } from '../keyboard/key-text';
import { type MainDeviceProbe, mainDeviceProbe, SLOWEST_MS } from './main-device-probe';
import { isUncertainRelayError } from './relay-errors';
import {
  nothingSavedMessage,
  type RelayOutcome,
  relayOutcomeMessage,
  relayOutcomeOf,
  slowMainDeviceMessage,
  type WhyUnsaved,
} from './relay-outcome';

/** Ends a save of which its user has to hear more than what the books say. */
export class UnsavedError extends Error {
  readonly elsewhere: string;

  constructor({ here, elsewhere }: WhyUnsaved) {
    super(here);
    this.elsewhere = elsewhere;
  }
}

export interface SavedHow {
  /** The entry was in the books before their answer came. */
  late: boolean;
  /** The books have the entry as it went out then, without what the user has changed since. */
  outdated: boolean;
}

export interface RelayedSaveJob<Answer> {
  /** What the messages call the entry: "bill", "note" or "voucher". */
  noun: string;
  /** What the user has typed by now. Where that isn't what went out, the books don't have it. */
  entry?: () => unknown;
  /** Runs before a new entry goes out, and stops the save by failing. */
  prepare?: () => Promise<void>;
  /** Sends the entry; the headers name the request and this device. */
  send: (headers: Record<string, string>) => Promise<Answer>;
  done: (answer: Answer, saved: SavedHow) => void | Promise<void>;
  /** Shows a message that comes after the save has ended, or tells it to somebody who has gone on. */
  report: (message: string, elsewhere: string) => void;
}

const NOT_DELIVERED: LiveRefusal = 'PRIMARY_NOT_DELIVERED';
const WATCH_AFTER_MS = [2_000, 4_000, 6_000, 8_000];

/**
 * Saves the entry of one screen through the main device. Every attempt goes out under one request id until it
 * is known what became of it, so that the books take the entry once. Elsewhere it sends the save as it is.
 */
export class RelayedSave {
  /** The request id of an attempt of which nobody knows yet what became. */
  #pending: string | undefined;
  /** The entry as it went out under that id, once for each attempt: the books take what reaches them first. */
  #sent: unknown[] = [];
  /** The user knows that this control service can't confirm a save. */
  #toldUnchecked = false;
  /** Counts what was begun. Work that belongs to an earlier number stops. */
  #generation = 0;

  constructor(
    readonly probe: MainDeviceProbe = mainDeviceProbe,
    readonly saveKey: () => string = () => (isTouchMode() ? 'Save' : keyText('save')),
  ) {}

  get pendingRequest(): string | undefined {
    return this.#pending;
  }

  /** Follows none of its saves any further. */
  dispose(): void {
    this.#generation += 1;
  }

  /** Saves the entry; fails with the sentence to show. */
  async save<Answer>(job: RelayedSaveJob<Answer>): Promise<void> {
    if (!this.probe.remote()) {
      await job.prepare?.();
      await job.done(await job.send({}), { late: false, outdated: false });
      return;
    }
    this.#generation += 1;
    const generation = this.#generation;
    if (this.#pending) {
      const outcome = relayOutcomeOf(await this.probe.check(this.#pending));
      if (this.#generation !== generation) return;
      if (outcome.kind === 'saved') return this.#settleLate(job, outcome);
      this.#allowRepeat(outcome, job.noun);
    }

    const ms = await this.probe.ping();
    if (typeof ms !== 'number' || ms > SLOWEST_MS)
      throw new UnsavedError(slowMainDeviceMessage(ms, this.saveKey()));

    const isNew = this.#pending === undefined;
    if (isNew) await job.prepare?.();
    const requestId = this.#pending ?? newRequestId();
    this.#pending = requestId;
    const entry = job.entry?.();
    this.#sent = isNew ? [entry] : [...this.#sent, entry];
    const device = await this.probe.device();
    let answer: Answer;
    try {
      answer = await job.send(relayHeaders(requestId, device));
    } catch (error) {
      return this.#afterFailure(job, error, { requestId, isNew, generation });
    }
    const outdated = this.#sent[0] !== entry && (await this.#wasTaken(requestId));
    this.#pending = undefined;
    await job.done(answer, { late: outdated, outdated });
  }

  /** Whether the books answered the request as one that they had done before. */
  async #wasTaken(requestId: string): Promise<boolean> {
    const outcome = relayOutcomeOf(await this.probe.check(requestId));
    return outcome.kind === 'saved' && outcome.isRepeat;
  }

  /** Fails unless the entry may go out again under its id. */
  #allowRepeat(outcome: Exclude<RelayOutcome, { kind: 'saved' }>, noun: string): void {
    const isTold = outcome.kind === 'unconfirmed' && outcome.old && this.#toldUnchecked;
    if (outcome.kind === 'not-saved' || isTold) {
      this.#toldUnchecked = false;
      return;
    }
    if (outcome.kind === 'failed') this.#pending = undefined;
    if (outcome.kind === 'unconfirmed') this.#toldUnchecked = outcome.old;
    throw new UnsavedError(relayOutcomeMessage(outcome, noun, this.saveKey()));
  }

  async #afterFailure<Answer>(job: RelayedSaveJob<Answer>, error: unknown, attempt: Attempt): Promise<void> {
    const { requestId, isNew, generation } = attempt;
    if (error instanceof ApiError && error.save === 'not-saved') {
      if (isNew) this.#pending = undefined;
      if (error.errorCode !== NOT_DELIVERED) throw error;
      const key = this.saveKey();
      throw new UnsavedError(
        isNew ? nothingSavedMessage(key) : relayOutcomeMessage({ kind: 'not-saved' }, job.noun, key),
      );
    }
    if (!isUncertainRelayError(error)) {
      this.#pending = undefined;
      throw error;
    }

    const outcome = relayOutcomeOf(await this.probe.check(requestId));
    if (this.#generation !== generation) return;
    if (outcome.kind === 'saved') return this.#settleLate(job, outcome);
    const message = relayOutcomeMessage(outcome, job.noun, this.saveKey());
    if (outcome.kind === 'failed') this.#pending = undefined;
    else if (outcome.kind === 'unconfirmed' && outcome.old) this.#toldUnchecked = true;
    else if (outcome.kind !== 'not-saved') void this.#watch(job, attempt, message.here);
    throw new UnsavedError(message);
  }

  /** Asks a few times more what became of the save. After that, the next press of the save key asks. */
  async #watch<Answer>(
    job: RelayedSaveJob<Answer>,
    { requestId, generation }: Attempt,
    told: string,
  ): Promise<void> {
    const isOver = () => this.#generation !== generation || this.#pending !== requestId;
    let lastTold = told;
    for (const ms of WATCH_AFTER_MS) {
      await this.probe.wait(ms);
      if (isOver()) return;
      const outcome = relayOutcomeOf(await this.probe.check(requestId));
      if (isOver()) return;
      if (outcome.kind === 'saved') {
        await this.#settleLate(job, outcome).catch((error: unknown) => {
          const message = messageOf(error);
          job.report(message, message);
        });
        return;
      }
      if (outcome.kind === 'failed') this.#pending = undefined;
      const { here, elsewhere } = relayOutcomeMessage(outcome, job.noun, this.saveKey());
      if (here !== lastTold) job.report(here, elsewhere);
      lastTold = here;
      if (outcome.kind === 'failed' || outcome.kind === 'not-saved') return;
    }
  }

  async #settleLate<Answer>(job: RelayedSaveJob<Answer>, { answer, isRepeat }: TakenSave): Promise<void> {
    const taken = isRepeat ? this.#sent[0] : this.#sent.at(-1);
    this.#pending = undefined;
    this.#generation += 1;
    this.probe.changed();
    // The control service hands on what the books answered, so it has the answer's form.
    await job.done(answer as Answer, { late: true, outdated: job.entry?.() !== taken });
  }
}

type TakenSave = Extract<RelayOutcome, { kind: 'saved' }>;

interface Attempt {
  requestId: string;
  isNew: boolean;
  generation: number;
}

export function relayHeaders(requestId: string, device: string): Record<string, string> {
  return { [REQUEST_ID_HEADER]: requestId, ...(device && { [DEVICE_ID_HEADER]: device }) };
}
