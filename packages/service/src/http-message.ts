import type { SaveWord } from '@zarvo/native-contract/control/live-refusals';
import { SAVE_HEADER } from '@zarvo/native-contract/headers';

/** A request and its answer apart from any socket, so that they can be handed to a worker thread. */
export interface HttpRequest {
  method: string;
  /** Path with its query, as sent. */
  url: string;
  /** Names in lower case. */
  headers: Record<string, string>;
  body: Uint8Array;
  /** The network address that the request came from. */
  caller: string;
}

export interface HttpAnswer {
  status: number;
  headers: Record<string, string>;
  body: Uint8Array;
}

/** The address without its query. */
export function pathOf(url: string): string {
  return url.replace(/\?.*$/s, '');
}

const encoder = new TextEncoder();

export function jsonAnswer(status: number, value: unknown, headers: Record<string, string> = {}): HttpAnswer {
  return {
    status,
    headers: { 'content-type': 'application/json; charset=utf-8', ...headers },
    body: encoder.encode(JSON.stringify(value)),
  };
}

export function textAnswer(status: number, type: string, text: string): HttpAnswer {
  return { status, headers: { 'content-type': type }, body: encoder.encode(text) };
}

export function bytesAnswer(bytes: Uint8Array, type = 'application/octet-stream'): HttpAnswer {
  return { status: 200, headers: { 'content-type': type }, body: bytes };
}

/** The same answer, which also says what became of the save that it answers. */
export function withSaveWord(answer: HttpAnswer, word: SaveWord): HttpAnswer {
  return { ...answer, headers: { ...answer.headers, [SAVE_HEADER.toLowerCase()]: word } };
}

/** Its body is its own: a thread that hands an answer over gives the bytes away. */
export function emptyAnswer(): HttpAnswer {
  return { status: 204, headers: {}, body: new Uint8Array() };
}
