import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { emptyAnswer, type HttpAnswer, type HttpRequest } from './http-message';
import { Refusal } from './refusal';
import { refusalAnswer } from './routes';

interface HttpServerOptions {
  host: string;
  /** 0 takes any free port. */
  port: number;
  /** Page origins that browsers let read the answers. */
  origins: string[];
  maxBodyBytes: number;
  answer(request: HttpRequest): Promise<HttpAnswer>;
  failed(error: unknown, request: HttpRequest): void;
}

interface HttpService {
  port: number;
  close(): Promise<void>;
}

const MAX_AGE_SECONDS = '600';

/** A plain HTTP service for pages of other origins; errors carry the same headers, else a page can't read them. */
export async function startHttpServer(options: HttpServerOptions): Promise<HttpService> {
  const server = createServer((incoming, outgoing) => void respond(incoming, outgoing, options));
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(options.port, options.host, () => resolve());
  });
  server.removeAllListeners('error');
  return { port: (server.address() as AddressInfo).port, close: () => closeServer(server) };
}

async function respond(incoming: IncomingMessage, outgoing: ServerResponse, options: HttpServerOptions) {
  const answer = await produceAnswer(incoming, options);
  const crossOrigin = crossOriginHeaders(incoming.headers.origin, options.origins);
  if (outgoing.destroyed) return;
  const length = answer.status === 204 ? {} : { 'content-length': String(answer.body.byteLength) };
  outgoing.writeHead(answer.status, {
    'cache-control': 'no-store',
    ...answer.headers,
    ...crossOrigin,
    ...length,
  });
  outgoing.end(incoming.method === 'HEAD' ? undefined : answer.body);
}

async function produceAnswer(incoming: IncomingMessage, options: HttpServerOptions): Promise<HttpAnswer> {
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
  };
  try {
    request.body = await readBody(incoming, options.maxBodyBytes);
    return await options.answer(request);
  } catch (error) {
    // A caller that hangs up in the middle of its request is no failure of ours.
    if (!(error instanceof Refusal) && incoming.complete) options.failed(error, request);
    return refusalAnswer(error);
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

function crossOriginHeaders(origin: string | undefined, allowed: string[]): Record<string, string> {
  if (!origin || !allowed.includes(origin)) return {};
  return {
    'access-control-allow-origin': origin,
    'access-control-expose-headers': 'Content-Disposition, X-Zarvo-Repeat-Of, X-Zarvo-Relay-Encoding',
    vary: 'Origin',
  };
}

async function readBody(incoming: IncomingMessage, maxBytes: number): Promise<Uint8Array> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of incoming) {
    size += (chunk as Buffer).length;
    if (size > maxBytes) throw new Refusal(413, 'This is too much for one request.');
    chunks.push(chunk as Buffer);
  }
  return Buffer.concat(chunks);
}

function closeServer(server: Server): Promise<void> {
  return new Promise(resolve => {
    server.close(() => resolve());
    server.closeAllConnections();
  });
}
