import { setMaxListeners } from 'node:events';
import { setTimeout as pause } from 'node:timers/promises';
import type { BrowserContext } from 'playwright';
import type { RunningEngine } from '../engine/testing/launch-engine';
import { openPages } from './open-pages';

/** A far counter answers as slowly as this. */
const ANSWER_MS = 600;
const LATE_MS = 4_000;
/** Longer than any test takes. */
const NEVER_MS = 3_600_000;
const HEADERS = { 'access-control-allow-origin': '*' };

/** The line between a second computer and its main device. */
export class SlowLine {
  /** Whether the main device is there, and may write. */
  mayEdit = true;
  #late: readonly RegExp[] = [];
  #lost: RegExp | undefined;
  /** Aborted while the line is dead. */
  #connection = connect();

  private constructor(readonly context: BrowserContext) {}

  /** Opens the application as a second computer has it. */
  static async open(engine: RunningEngine): Promise<SlowLine> {
    const line = new SlowLine(await openPages(engine, 'connected_primary'));
    await line.context.route(
      ({ origin }) => origin === engine.origin,
      async (route, request) => {
        const { pathname } = new URL(request.url());
        const { signal } = line.#connection;
        await pause(line.#answerMs(`${request.method()} ${pathname}`), null, { signal }).catch(() => null);
        // Here the control service would say it.
        const isLeaseAsked = pathname.endsWith('/authority');
        const lease = { json: { status: 'active', lease_valid: line.mayEdit }, headers: HEADERS };
        const answer = () => (isLeaseAsked ? route.fulfill(lease) : route.continue());
        // A page that has given up the request, or is gone, needs no answer.
        await (signal.aborted ? route.abort('internetdisconnected') : answer()).catch(() => undefined);
      },
    );
    return line;
  }

  /** Has one answer take four seconds: the next one of the last of these requests, once the others have gone out. */
  answersLate(...requests: readonly RegExp[]): void {
    this.#late = requests;
  }

  /** Has such requests go out without an answer, until the line is cut. */
  loses(request: RegExp): void {
    this.#lost = request;
  }

  /** What is on its way is lost, and nothing gets through. */
  cut(): void {
    this.#connection.abort();
  }

  mend(): void {
    this.#lost = undefined;
    this.#connection = connect();
  }

  #answerMs(request: string): number {
    if (this.#lost?.test(request)) return NEVER_MS;
    const [next, ...others] = this.#late;
    if (!next?.test(request)) return ANSWER_MS;
    this.#late = others;
    return others.length ? ANSWER_MS : LATE_MS;
  }
}

function connect(): AbortController {
  const connection = new AbortController();
  // Each request on its way is one.
  setMaxListeners(0, connection.signal);
  return connection;
}
