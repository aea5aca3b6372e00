import { groupBy } from '@zarvo/values/group-by';
import { Refusal } from './refusal';

/** Saves are shorter. */
const LONG_BYTES = 1024 * 1024;

/** The body of a request from its first byte on, and its answer, until that is sent. */
export interface HeldBody {
  readonly room: BodyRoom;
  /** On whose account it counts; null for all who have none. */
  holder: string | null;
  bytes: number;
  /** How long it will be, where its sender has said so. */
  toldBytes: number;
  /** Ends the request in favour of others; null while it is worked on. */
  giveWay: ((refusal: Refusal) => void) | null;
}

/**
 * Limits what the bodies of all requests and their answers hold together: anybody may begin any number of them, and the
 * memory of one service is that of all shops. For whoever holds most, the room is full as soon as he has more than is
 * left: so others needn't wait for what is being worked on for him.
 */
export class BodyRoom {
  readonly #mostBytes: number;
  readonly #bodies = new Set<HeldBody>();
  #bytes = 0;

  constructor(mostBytes: number) {
    this.#mostBytes = mostBytes;
  }

  newBody(): HeldBody {
    return { room: this, holder: null, bytes: 0, toldBytes: 0, giveWay: null };
  }

  /** Takes in the next piece of a body. Where the room is full then, whoever holds most gives way. */
  add(body: HeldBody, bytes: number): void {
    this.#bodies.add(body);
    body.bytes += bytes;
    this.#bytes += bytes;
    for (let last = this.#lastWanted(); last; last = this.#lastWanted()) {
      this.leave(last);
      last.giveWay?.(new Refusal(503, 'Too much is being sent at the moment. Try again in a minute.'));
    }
  }

  leave(body: HeldBody): void {
    if (!this.#bodies.delete(body)) return;
    this.#bytes -= body.bytes;
    body.bytes = 0;
  }

  /** The longest body of whoever holds most, of those that can still give way. */
  #lastWanted(): HeldBody | undefined {
    const leftBytes = this.#mostBytes - this.#bytes;
    if (this.#bytes <= leftBytes) return undefined;
    return [...groupBy(this.#bodies, ({ holder }) => holder).values()]
      .filter(bodies => lengthOf(bodies) > leftBytes)
      .toSorted((a, b) => lengthOf(b) - lengthOf(a))
      .flatMap(bodies => withoutSaves(bodies).toSorted(longestFirst))
      .find(({ giveWay }) => giveWay);
  }
}

function lengthOf(bodies: HeldBody[]): number {
  return bodies.reduce((sum, { bytes }) => sum + bytes, 0);
}

function isLong({ bytes, toldBytes }: HeldBody): boolean {
  return Math.max(bytes, toldBytes) > LONG_BYTES;
}

function longestFirst(a: HeldBody, b: HeldBody): number {
  return Number(isLong(b)) - Number(isLong(a)) || b.bytes - a.bytes;
}

/** Saves come through whatever else is coming, unless somebody sends more of them at once than any shop does. */
function withoutSaves(bodies: HeldBody[]): HeldBody[] {
  const short = bodies.filter(body => !isLong(body));
  return lengthOf(short) > LONG_BYTES ? bodies : bodies.filter(isLong);
}
