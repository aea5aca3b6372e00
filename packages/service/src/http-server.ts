import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { finished } from 'node:stream/promises';
import {
  READ_FROM_HEADER,
  RELAY_ENCODING_HEADER,
  REPEAT_OF_HEADER,
  SAVE_HEADER,
} from '@zarvo/native-contract/headers';
import { BodyRoom, type HeldBody } from './body-room';
import { emptyAnswer, type HttpAnswer, type HttpRequest, withSaveWord } from './http-message';
import { countComingHeads, longHeadBytes } from './long-heads';
import { Refusal } from './refusal';
import { errorAnswer, type StorageSentences } from './storage-refusal';

interface HttpServerOptions {
  host: string;
  /** 0 takes any free port. */
  port: number;
  /** Page origins that browsers let read the answers. */
  origins: string[];
  /** Looks at a request before its body is read: refuses whoever may not send it, and says how much may come. */
  admit(request: HttpRequest): Admitted;
  /** What to say of its disk; the books' own sentences where nothing is given. */
  storage?: StorageSentences;
  failed(error: unknown, request: Pick<HttpRequest, 'method' | 'url'>): void;
  /** How long even a short body may take. */
  bodyPatienceMs?: number;
  /** Where bodies count, with long heads and answers; nothing limits them without it. */
  room?: BodyRoom;
}

interface Admitted {
  maxBodyBytes: number;
  /** On whose account the body counts; null for strangers. */
  holder?: string | null;
  /** Called once the request has its body. */
  answer(caller: Caller): Promise<HttpAnswer>;
}

export interface Caller {
  /** Tells when he no longer waits for the answer. */
  hungUp: AbortSignal;
  /** Counts a long answer for him as soon as its length is known. */
  hold(bytes: number): void;
}

export interface HttpService {
  port: number;
  close(): Promise<void>;
}

const MAX_AGE_SECONDS = '600';
/** A line that brings less than this has broken down. */
const SLOWEST_BYTES_PER_MS = 32;
/** Main devices ask every 8 s, and a new connection each time would cost more than the answers. */
const KEPT_OPEN_MS = 75_000;
/** After a power cut all shops come at once. */
const MOST_WAITING_CONNECTIONS = 4096;
/** An address may name each account of a large shop. */
const MAX_HEADER_BYTES = 1024 * 1024;

/** A plain HTTP service for pages of other origins; errors carry the same headers, else a page can't read them. */
export async function startHttpServer(options: HttpServerOptions): Promise<HttpService> {
  const { room = new BodyRoom(Number.POSITIVE_INFINITY) } = options;
  const server = createServer(
    { maxHeaderSize: MAX_HEADER_BYTES, keepAliveTimeout: KEPT_OPEN_MS },
    (incoming, outgoing) => void respond(incoming, outgoing, options, room),
  );
  if (options.room) countComingHeads(server, room);
  await new Promise<void>((resolve, reject) => {
    server.once('error', error => reject(listenRefusal(error, options) ?? error));
    server.listen(options.port, options.host, MOST_WAITING_CONNECTIONS, () => resolve());
  });
  server.removeAllListeners('error');
  return { port: (server.address() as AddressInfo).port, close: () => closeServer(server) };
}

/** Whoever runs the service has chosen both. */
function listenRefusal(error: Error, { host, port }: HttpServerOptions): Refusal | null {
  const sentences: Record<string, string> = {
    EADDRINUSE: `Another program uses port ${port} of ${host} already. End it, or choose another port.`,
    EACCES: `This user may not open port ${port}. Choose another one, from 1024 on.`,
    EADDRNOTAVAIL: `${host} is no address of this computer.`,
  };
  const code = 'code' in error ? String(error.code) : '';
  const sentence = sentences[code];
  return sentence ? new Refusal(500, sentence, code) : null;
}

/** Nothing that is thrown here reaches the process, which would end for everybody else, too. */
async function respond(
  incoming: IncomingMessage,
  outgoing: ServerResponse,
  options: HttpServerOptions,
  room: BodyRoom,
) {
  // No caller asks again before he has his answer, and this one would count for good once his line has ended.
  if (!outgoing.socket) return void incoming.destroy();
  const body = room.newBody();
  const hungUp = new AbortController();
  outgoing.once('close', () => hungUp.abort());
  const { method = 'GET', url = '/' } = incoming;
  // Node.js would keep its copy until the next head comes on this line.
  if (longHeadBytes(incoming)) outgoing.shouldKeepAlive = false;
  let answerBytes = 0;
  const hold = (bytes: number) => {
    // Its caller may never read it.
    body.giveWay = () => outgoing.destroy();
    room.add(body, bytes - answerBytes);
    answerBytes = bytes;
  };
  try {
    const answer = await produceAnswer(incoming, options, body, { hungUp: hungUp.signal, hold });
    // What strangers get is short, or a file that is in memory once for all of them.
    hold(body.holder === null ? 0 : answer.body.byteLength);
    try {
      send(answer, incoming, outgoing, options);
    } catch (error) {
      // A header that can't be sent, such as one with a line break in it.
      options.failed(error, { method, url });
      send(errorAnswer(error, options.storage), incoming, outgoing, options);
    }
  } catch (error) {
    options.failed(error, { method, url });
    outgoing.destroy();
  } finally {
    if (hungUp.signal.aborted) room.leave(body);
    else outgoing.once('close', () => room.leave(body));
  }
}

function send(
  answer: HttpAnswer,
  incoming: IncomingMessage,
  outgoing: ServerResponse,
  { origins }: HttpServerOptions,
): void {
  if (outgoing.destroyed) return;
  const length = [204, 304].includes(answer.status)
    ? {}
    : { 'content-length': String(answer.body.byteLength) };
  outgoing.writeHead(answer.status, {
    'cache-control': 'no-store',
    ...answer.headers,
    ...crossOriginHeaders(incoming.headers.origin, origins),
    ...length,
  });
  outgoing.end(incoming.method === 'HEAD' ? undefined : answer.body);
}

async function produceAnswer(
  incoming: IncomingMessage,
  options: HttpServerOptions,
  body: HeldBody,
  caller: Caller,
): Promise<HttpAnswer> {
  if (incoming.method === 'OPTIONS') return preflightAnswer(incoming);
  const request: HttpRequest = {
    method: incoming.method ?? 'GET',
    url: incoming.url ?? '/',
    headers: Object.fromEntries(
      Object.entries(incoming.headers).map(([name, value]) => [
        name,
        Array.isArray(value) ? value.join(', ') : (value ?? ''),
      ]),
    ),
    body: new Uint8Array(),
    caller: incoming.socket.remoteAddress ?? '',
  };
  let isAdmitted = false;
  try {
    const { maxBodyBytes, holder, answer } = options.admit(request);
    body.holder = holder ?? null;
    request.body = await readBody(incoming, maxBodyBytes, options, body);
    isAdmitted = true;
    return await answer(caller);
  } catch (error) {
    // A caller that hangs up in the middle of its request is no failure of ours.
    const isOurs = incoming.complete && error !== caller.hungUp.reason;
    if (isOurs && !(error instanceof Refusal)) options.failed(error, request);
    const refused = errorAnswer(error, options.storage);
    return isAdmitted ? refused : withSaveWord(refused, 'not-saved');
  }
}

function preflightAnswer(incoming: IncomingMessage): HttpAnswer {
  return {
    ...emptyAnswer(),
    headers: {
      'access-control-allow-methods': 'GET, HEAD, POST, PUT, PATCH, DELETE',
      'access-control-allow-headers': incoming.headers['access-control-request-headers'] ?? '',
      'access-control-max-age': MAX_AGE_SECONDS,
    },
  };
}

/** Pages of another origin may read these of an answer. */
const READABLE_HEADERS = [
  'Content-Disposition',
  'ETag',
  REPEAT_OF_HEADER,
  RELAY_ENCODING_HEADER,
  READ_FROM_HEADER,
  SAVE_HEADER,
].join(', ');

function crossOriginHeaders(origin: string | undefined, allowed: string[]): Record<string, string> {
  if (!origin || !allowed.includes(origin)) return {};
  return {
    'access-control-allow-origin': origin,
    'access-control-expose-headers': READABLE_HEADERS,
    vary: 'Origin',
  };
}

/** Whoever says how much will come is told at once that it is too much; anybody else once it is. */
async function readBody(
  incoming: IncomingMessage,
  maxBytes: number,
  { bodyPatienceMs = 15_000 }: HttpServerOptions,
  body: HeldBody,
): Promise<Uint8Array> {
  body.toldBytes = Number(incoming.headers['content-length'] ?? 0);
  if (body.toldBytes > maxBytes) throw tooMuch();
  const timer = setTimeout(() => incoming.destroy(), bodyPatienceMs + maxBytes / SLOWEST_BYTES_PER_MS);
  const refused = new AbortController();
  const refuse = (refusal: Refusal) => {
    // What still comes is read and dropped, since the next request comes on the same line.
    incoming.off('data', take);
    refused.abort(refusal);
  };
  body.giveWay = refuse;
  let bytes = Buffer.alloc(0);
  let size = 0;
  const take = (piece: Buffer) => {
    const end = size + piece.length;
    if (end > maxBytes) return refuse(tooMuch());
    if (end > bytes.length) {
      // Kept by itself, a piece of one byte would take hundreds.
      const larger = Buffer.allocUnsafe(Math.min(body.toldBytes || maxBytes, 2 * end));
      larger.set(bytes);
      bytes = larger;
    }
    bytes.set(piece, size);
    size = end;
    body.room.add(body, piece.length);
  };
  incoming.on('data', take);
  const headBytes = longHeadBytes(incoming);
  if (headBytes) body.room.add(body, headBytes);
  try {
    await finished(incoming, { signal: refused.signal });
  } catch (error) {
    throw refused.signal.aborted ? refused.signal.reason : error;
  } finally {
    clearTimeout(timer);
    // It would hold the body for as long as the request is there.
    incoming.off('data', take);
    body.giveWay = null;
  }
  return bytes.subarray(0, size);
}

export function tooMuch(): Refusal {
  return new Refusal(413, 'This is too much for one request.');
}

function closeServer(server: Server): Promise<void> {
  return new Promise(resolve => {
    server.close(() => resolve());
    server.closeAllConnections();
  });
}
