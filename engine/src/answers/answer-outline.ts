import { hash } from 'node:crypto';
import type { HttpAnswer } from '@zarvo/service/http-message';

/** A list in an answer: what of the JSON text each of its rows is, and a digest by which to find the row again. */
export interface ListOutline {
  path: string[];
  /** Of the text between the brackets. */
  start: number;
  /** Where each row ends; the next one begins after the comma. */
  ends: Uint32Array;
  digests: string[];
}

export interface AnswerOutline {
  /** The same for the same bytes, read from the same tables, whichever engine they come from. */
  tag: string;
  /** Comes after the answer, which nobody has to hold back for it. */
  lists: Promise<ListOutline[]>;
}

/** A shorter answer is sent again sooner than it is compared. */
const SHORTEST_BYTES = 32 * 1024;
/** Lists stand in the answer itself or in its "data". What lies deeper belongs to a row. */
const DEEPEST_PATH = 2;

/** None for answers that are short, or nothing that a page keeps. */
export function answerTag({ status, headers, body }: HttpAnswer, tables: readonly string[]): string | null {
  const isJson = headers['content-type']?.startsWith('application/json');
  if (status !== 200 || !isJson || body.byteLength < SHORTEST_BYTES) return null;
  const source = hash('sha1', tables.toSorted().join(' '), 'base64');
  return `"${hash('sha256', body, 'base64')}${source}"`;
}

export function outlineLists(json: Uint8Array): ListOutline[] {
  return new OutlineReader(json).read();
}

const [QUOTE, COMMA, BACKSLASH] = [0x22, 0x2c, 0x5c];
const SPACES = [0x20, 0x0a, 0x0d, 0x09];
const [OPEN_LIST, CLOSE_LIST, OPEN_RECORD, CLOSE_RECORD] = [0x5b, 0x5d, 0x7b, 0x7d];

/** Goes once over a JSON text without making values of it, which would take several times as long. */
class OutlineReader {
  readonly #json: Uint8Array;
  readonly #lists: ListOutline[] = [];
  #at = 0;

  constructor(json: Uint8Array) {
    this.#json = json;
  }

  read(): ListOutline[] {
    this.#readValue([]);
    return this.#lists;
  }

  #readValue(path: string[]): void {
    const first = this.#json[this.#at];
    if (first === OPEN_LIST && this.#holdsRows()) this.#readList(path);
    else if (first === OPEN_RECORD && path.length < DEEPEST_PATH) this.#readRecord(path);
    else this.#skipValue();
  }

  /** The figures of a column are shorter than their digests. */
  #holdsRows(): boolean {
    const first = this.#json[this.#at + 1];
    return first === OPEN_RECORD || first === OPEN_LIST;
  }

  #readRecord(path: string[]): void {
    this.#step();
    while (this.#json[this.#at] === QUOTE) {
      const start = this.#at;
      this.#skipString();
      const name = JSON.parse(Buffer.from(this.#json.subarray(start, this.#at)).toString());
      this.#skipSpace();
      this.#step();
      this.#readValue([...path, name]);
      this.#skipValue();
      if (this.#json[this.#at] === COMMA) this.#step();
    }
    this.#at += 1;
  }

  #readList(path: string[]): void {
    const start = this.#at + 1;
    const ends: number[] = [];
    const digests: string[] = [];
    this.#step();
    while (this.#at < this.#json.length && this.#json[this.#at] !== CLOSE_LIST) {
      const rowStart = this.#at;
      this.#skipValue();
      ends.push(this.#at);
      digests.push(hash('sha1', this.#json.subarray(rowStart, this.#at), 'binary'));
      if (this.#json[this.#at] === COMMA) this.#step();
    }
    this.#at += 1;
    this.#lists.push({ path, start, ends: Uint32Array.from(ends), digests });
  }

  /** To what stands after this character. */
  #step(): void {
    this.#at += 1;
    this.#skipSpace();
  }

  #skipSpace(): void {
    while (SPACES.includes(this.#json[this.#at] ?? 0)) this.#at += 1;
  }

  /** Goes to the comma or bracket after a value. */
  #skipValue(): void {
    const json = this.#json;
    for (let depth = 0; this.#at < json.length; this.#at += 1) {
      const byte = json[this.#at];
      if (byte === QUOTE) {
        this.#skipString();
        this.#at -= 1;
      } else if (byte === OPEN_LIST || byte === OPEN_RECORD) depth += 1;
      else if (byte === CLOSE_LIST || byte === CLOSE_RECORD) {
        if (depth === 0) return;
        depth -= 1;
      } else if (byte === COMMA && depth === 0) return;
    }
  }

  #skipString(): void {
    const json = this.#json;
    let at = this.#at + 1;
    while (at < json.length && json[at] !== QUOTE) at += json[at] === BACKSLASH ? 2 : 1;
    this.#at = at + 1;
  }
}
