import type { HttpAnswer, HttpRequest } from '@zarvo/service/http-message';

/** What a worker thread needs to open its books. */
export interface ThreadBooks {
  file: string;
}

export type ToThread =
  | { kind: 'open' }
  | { kind: 'request'; id: number; request: HttpRequest; paused: string }
  /** Close the database, then end. */
  | { kind: 'close' };

export type FromThread =
  | { kind: 'ready' }
  /** The books can't be opened; the sentence says why. */
  | { kind: 'unusable'; sentence: string }
  /** `revision` has risen when the books have changed. */
  | { kind: 'answer'; id: number; answer: HttpAnswer; revision: number };
