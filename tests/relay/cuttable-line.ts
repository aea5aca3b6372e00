import { once } from 'node:events';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';

/** A moment of one request on its way: not there yet, or done but its answer not back. */
type Phase = 'before' | 'after';

interface Trap {
  step: RegExp;
  phase: Phase;
  spring(): Promise<unknown> | undefined;
}

/** The way to the control service, which breaks where a test says. */
export class CuttableLine {
  readonly #server: Server;
  readonly #target: string;
  readonly #traps: Trap[] = [];

  private constructor(target: string) {
    this.#target = target;
    this.#server = createServer((incoming, outgoing) => {
      this.#carry(incoming, outgoing).catch(() => outgoing.destroy());
    });
  }

  static async open(target: string): Promise<CuttableLine> {
    const line = new CuttableLine(target);
    line.#server.listen(0, '127.0.0.1');
    await once(line.#server, 'listening');
    return line;
  }

  get origin(): string {
    return `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}`;
  }

  /** Breaks the next request such as "POST /live/" off in this phase, once something has happened meanwhile. */
  cutAt(step: RegExp, phase: Phase, meanwhile: () => Promise<unknown> | undefined = () => undefined): void {
    this.#traps.push({ step, phase, spring: meanwhile });
  }

  /** Whether everything that was to break has. */
  get isWhole(): boolean {
    return this.#traps.length === 0;
  }

  close(): void {
    this.#server.close();
    this.#server.closeAllConnections();
  }

  async #carry(incoming: IncomingMessage, outgoing: ServerResponse): Promise<void> {
    const { method = 'GET', url = '/', headers } = incoming;
    const body = Buffer.concat(await incoming.toArray());
    const name = `${method} ${url}`;
    await this.#spring(name, 'before');
    const hungUp = new AbortController();
    outgoing.once('close', () => hungUp.abort());
    const { host: _, connection: __, 'content-length': ___, ...others } = headers;
    const answer = await fetch(this.#target + url, {
      method,
      headers: others as Record<string, string>,
      ...(body.length && { body }),
      signal: hungUp.signal,
    });
    const bytes = Buffer.from(await answer.arrayBuffer());
    // A question that brought no job is none of a save's steps.
    if (answer.status !== 204 || method !== 'GET') await this.#spring(name, 'after');
    // The answer's other headers stay behind: its bytes have been unpacked here.
    outgoing.writeHead(answer.status, { 'content-type': answer.headers.get('content-type') ?? '' });
    outgoing.end(bytes);
  }

  async #spring(name: string, phase: Phase): Promise<void> {
    const index = this.#traps.findIndex(trap => trap.phase === phase && trap.step.test(name));
    const [trap] = index < 0 ? [] : this.#traps.splice(index, 1);
    if (!trap) return;
    await trap.spring();
    throw new Error('The line was cut.');
  }
}
