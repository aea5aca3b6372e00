import type { Query, QueryFunctionContext } from '@tanstack/react-query';
import {
  applyChanges,
  CHANGED_ROWS,
  type ChangedAnswer,
  UNCHANGED,
} from '@zarvo/native-contract/changed-answer';
import { type DatedTables, readDatedTables } from '@zarvo/native-contract/dated-tables';
import { READ_FROM_HEADER } from '@zarvo/native-contract/headers';
import { isRecord } from '@zarvo/values/record';

/** A long answer as the books gave it, and the tag that stands for its content. */
interface KnownAnswer {
  tag: string;
  value: object;
}

/** What one query was answered last: the next answer then needs to say only what has changed. */
export class LastAnswer {
  #known: KnownAnswer | null = null;
  #readFrom: DatedTables | null = null;

  /**
   * The answer that is known when a request leaves: the next one says what has changed since this, whatever has come
   * meanwhile.
   */
  get known(): KnownAnswer | null {
    return this.#known;
  }

  /** Whether the answer may be from before one of these changes. */
  isOutdatedBy(news: DatedTables): boolean {
    const from = this.#readFrom;
    return from !== null && from.at < news.at && from.tables.some(table => news.tables.includes(table));
  }

  async read(response: Response, known: KnownAnswer | null, json: () => Promise<unknown>): Promise<unknown> {
    const readFrom = readDatedTables(response.headers.get(READ_FROM_HEADER));
    if (known && response.status === UNCHANGED) {
      if (this.#readFrom && readFrom) this.#readFrom = { ...this.#readFrom, at: readFrom.at };
      return known.value;
    }
    this.#readFrom = readFrom;
    // Without a known answer the next one is asked for as a whole, should anything be wrong with this one.
    this.#known = null;
    const answer = await json();
    const isPart = known && response.status === CHANGED_ROWS;
    const value = isPart ? applyChanges(known.value, answer as ChangedAnswer) : answer;
    if (import.meta.env.DEV) freezeAll(value);
    const tag = response.headers.get('ETag');
    this.#known = tag && isRecord(value) ? { tag, value } : null;
    if (this.#known) wholes.add(this.#known.value);
    return value;
  }
}

/**
 * Freezes an answer. Many screens show the same objects: whoever changes one in its place fails in tests and in
 * development.
 */
function freezeAll(value: unknown): void {
  if (typeof value !== 'object' || value === null || Object.isFrozen(value)) return;
  Object.freeze(value);
  for (const part of Object.values(value)) freezeAll(part);
}

const wholes = new WeakSet<object>();

/** Whether those rows of the answer that stayed the same are the very objects that they were. */
export function sharesRows(answer: unknown): boolean {
  return isRecord(answer) && wholes.has(answer);
}

/** The query whose answer is asked for. */
export type AskingQuery = Pick<QueryFunctionContext, 'client' | 'queryKey'>;

const lastAnswers = new WeakMap<Query, Map<string, LastAnswer>>();

/** The last answers of queries that start over, by their hashes. */
let carried = new Map<string, Map<string, LastAnswer>>();

/**
 * Keeps the last answers of queries that are forgotten and asked again at once: of thousands of parties and items still
 * only changes travel.
 */
export function carryLastAnswers(queries: readonly Query[]): void {
  carried = new Map(queries.map(query => [query.queryHash, lastAnswers.get(query) ?? new Map()]));
}

/** The last answer of a query at this address; forgotten with the query's own answer. */
export function lastAnswerOf({ client, queryKey }: AskingQuery, address: string): LastAnswer | undefined {
  const query = client.getQueryCache().get(client.defaultQueryOptions({ queryKey }).queryHash);
  if (!query) return undefined;
  const answers = lastAnswers.get(query) ?? carried.get(query.queryHash) ?? new Map<string, LastAnswer>();
  carried.delete(query.queryHash);
  lastAnswers.set(query, answers);
  const last = answers.get(address) ?? new LastAnswer();
  answers.set(address, last);
  return last;
}

/**
 * Whether any answer that makes up what the query shows may be from before these changes; undefined where no answer
 * says so.
 */
export function isOutdated(query: Query, news: DatedTables): boolean | undefined {
  const answers = lastAnswers.get(query);
  return answers && [...answers.values()].some(answer => answer.isOutdatedBy(news));
}
