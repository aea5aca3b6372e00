import { setTimeout as pause } from 'node:timers/promises';
import type { BrowserContext } from 'playwright';
import type { RunningEngine } from '../engine/testing/launch-engine';
import { openPages } from './open-pages';

/** A far counter answers as slowly as this. */
const ANSWER_MS = 600;
const LATE_MS = 4_000;
/** The main device is there, and may write. */
const LEASE = {
  json: { status: 'active', lease_valid: true },
  headers: { 'access-control-allow-origin': '*' },
};

/** The line between a second computer and its main device. */
export class SlowLine {
  #late: readonly RegExp[] = [];

  private constructor(readonly context: BrowserContext) {}

  /** Opens the application as a second computer has it. */
  static async open(engine: RunningEngine): Promise<SlowLine> {
    const line = new SlowLine(await openPages(engine, 'connected_primary'));
    await line.context.route(
      ({ origin }) => origin === engine.origin,
      async (route, request) => {
        const { pathname } = new URL(request.url());
        await pause(line.#answerMs(`${request.method()} ${pathname}`));
        // Here the control service would say it. A page that has given up the request, or is gone, needs no answer.
        const isLeaseAsked = pathname.endsWith('/authority');
        await (isLeaseAsked ? route.fulfill(LEASE) : route.continue()).catch(() => undefined);
      },
    );
    return line;
  }

  /** Has one answer take four seconds: the next one of the last of these requests, once the others have gone out. */
  answersLate(...requests: readonly RegExp[]): void {
    this.#late = requests;
  }

  #answerMs(request: string): number {
    const [next, ...others] = this.#late;
    if (!next?.test(request)) return ANSWER_MS;
    this.#late = others;
    return others.length ? ANSWER_MS : LATE_MS;
  }
}
