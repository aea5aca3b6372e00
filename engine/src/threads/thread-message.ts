import type { Endpoint } from '@zarvo/native-contract/endpoint';
import type { HttpRequest } from '@zarvo/service/http-message';
import type { ReadAnswer } from '../answers/answer-cache';
import type { ListOutline } from '../answers/answer-outline';
import type { DeviceAccess } from '../outside/control-client';

/** What a worker thread needs to open its books. */
export interface ThreadBooks {
  file: string;
  access: DeviceAccess;
}

/**
 * A change that the books take, or a read that only the writing thread can answer. The contracts themselves can't be
 * sent between threads.
 */
export type WriterEndpoint = Pick<Endpoint, 'method' | 'path' | 'maxBodyBytes'>;

export type ToThread =
  | { kind: 'open' }
  | { kind: 'request'; id: number; request: HttpRequest; paused: string }
  /** Another thread has changed these tables; without any named, everything may have changed. */
  | { kind: 'changed'; tables: readonly string[] | undefined }
  /** Close the database, then end. */
  | { kind: 'close' };

export type FromThread =
  | { kind: 'ready'; forWriter: WriterEndpoint[] }
  /** The books can't be opened; the sentence says why. */
  | { kind: 'unusable'; sentence: string }
  /** The tables of the thread that writes are those that have changed since it answered last. */
  | { kind: 'answer'; id: number; given: Omit<ReadAnswer, 'outline'>; tag: string | null }
  /** Follows an answer that has a tag. */
  | { kind: 'outline'; id: number; lists: ListOutline[] };
