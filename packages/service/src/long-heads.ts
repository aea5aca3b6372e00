import { type IncomingMessage, type Server, setMaxIdleHTTPParsers } from 'node:http';
import type { Socket } from 'node:net';
import type { BodyRoom, HeldBody } from './body-room';

/** Hardly any head is longer; those that are count like bodies. */
const SHORT_HEAD_BYTES = 16 * 1024;

/** What a long head takes, of which Node.js has a copy; 0 for any other one. */
export function longHeadBytes({ url = '', rawHeaders }: IncomingMessage): number {
  const length = rawHeaders.reduce((sum, text) => sum + text.length, url.length);
  return length > SHORT_HEAD_BYTES ? 2 * length : 0;
}

/** Node.js keeps up to 1,000 of its parsers for new connections, each with the last head that it read. */
const IDLE_PARSERS = 16;

interface Line {
  /** The head that is coming. */
  head: HeldBody;
  lastRequest: IncomingMessage | null;
}

/** Counts heads while they come: until one has ended there is no request that could, and some never end. */
export function countComingHeads(server: Server, room: BodyRoom): void {
  setMaxIdleHTTPParsers(IDLE_PARSERS);
  const lines = new WeakMap<Socket, Line>();
  server.on('connection', (socket: Socket) => {
    const head = room.newBody();
    head.giveWay = () => socket.destroy();
    const line: Line = { head, lastRequest: null };
    lines.set(socket, line);
    // Looked at before the server reads the piece: what then still belongs to a request is its body.
    socket.prependListener('data', (piece: Buffer) => {
      if (line.lastRequest?.complete ?? true) room.add(head, piece.length);
    });
    socket.once('close', () => room.leave(head));
  });
  server.prependListener('request', (request: IncomingMessage) => {
    const line = lines.get(request.socket);
    if (!line) return;
    line.lastRequest = request;
    room.leave(line.head);
  });
}
