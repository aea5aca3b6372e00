import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping.js';

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;

/** An answer carries an id, an event a method. The browser holds the protocol's types, so nothing checks them here. */
interface Message {
  id?: number;
  sessionId?: string;
  method: keyof Events;
  params: never;
  result: never;
  error?: { message: string };
}

interface Waiting {
  method: string;
  resolve(result: never): void;
  reject(error: Error): void;
}

/** The DevTools protocol on a pair of pipes: JSON messages, each closed by a NUL byte. */
export class ProtocolConnection {
  readonly browser: ProtocolSession;
  readonly #output: Writable;
  readonly #sessions = new Map<string | undefined, ProtocolSession>();
  readonly #waiting = new Map<number, Waiting>();
  #lastId = 0;
  #unfinished: Buffer[] = [];
  #ended = false;

  constructor(input: Readable, output: Writable) {
    this.#output = output;
    this.browser = this.session();
    input.on('data', (chunk: Buffer) => this.#read(chunk));
    input.on('close', () => this.#end());
    for (const stream of [input, output]) stream.on('error', () => this.#end());
  }

  /** The session of one page or frame; without an id, that of the browser itself. */
  session(id?: string): ProtocolSession {
    const known = this.#sessions.get(id);
    if (known) return known;
    const session = new ProtocolSession((waiting, params) => this.#send(id, waiting, params));
    session.on('Target.detachedFromTarget', gone => this.#sessions.delete(gone.sessionId));
    this.#sessions.set(id, session);
    return session;
  }

  #send(sessionId: string | undefined, waiting: Waiting, params: unknown): void {
    if (this.#ended) {
      waiting.reject(new Error('The browser has ended'));
      return;
    }
    const id = ++this.#lastId;
    this.#waiting.set(id, waiting);
    this.#output.write(`${JSON.stringify({ id, sessionId, method: waiting.method, params })}\0`);
  }

  #read(chunk: Buffer): void {
    let start = 0;
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      const text = Buffer.concat([...this.#unfinished, chunk.subarray(start, end)]).toString();
      this.#unfinished = [];
      start = end + 1;
      this.#receive(JSON.parse(text));
    }
    if (start < chunk.length) this.#unfinished.push(chunk.subarray(start));
  }

  #receive(message: Message): void {
    if (message.id === undefined) {
      this.#sessions.get(message.sessionId)?.emit(message.method, message.params);
      return;
    }
    const waiting = this.#waiting.get(message.id);
    this.#waiting.delete(message.id);
    if (message.error) waiting?.reject(new Error(`${waiting.method}: ${message.error.message}`));
    else waiting?.resolve(message.result);
  }

  #end(): void {
    if (this.#ended) return;
    this.#ended = true;
    for (const waiting of this.#waiting.values()) waiting.reject(new Error('The browser has ended'));
    this.#waiting.clear();
  }
}

/** What one page, one frame or the browser itself is told and tells. */
export class ProtocolSession extends EventEmitter<Events> {
  readonly #send: (waiting: Waiting, params: unknown) => void;

  constructor(send: (waiting: Waiting, params: unknown) => void) {
    super();
    this.#send = send;
  }

  send<Method extends keyof Commands>(
    method: Method,
    ...params: Commands[Method]['paramsType']
  ): Promise<Commands[Method]['returnType']> {
    return new Promise((resolve, reject) => this.#send({ method, resolve, reject }, params[0]));
  }

  /** For what may come too late, because the page or the browser is gone by then. */
  post<Method extends keyof Commands>(method: Method, ...params: Commands[Method]['paramsType']): void {
    this.send(method, ...params).catch(() => undefined);
  }
}
