/*
 * Decides whether a page gets a whole answer, only the changed rows, or word that nothing has
 * changed. Each answer with an outline is remembered under its tag, and a page that sends such a
 * tag later has the two outlines compared. Memory is bounded by the number of rows in the
 * remembered outlines, and the answers given longest ago go first.
 */
import { CHANGED_ROWS, UNCHANGED } from '@zarvo/native-contract/changed-answer';
import type { HttpAnswer } from '@zarvo/service/http-message';
import type { ReadAnswer } from './answer-cache';
import type { AnswerOutline, ListOutline } from './answer-outline';
import { changedRows } from './changed-rows';

interface KnownAnswer {
  lists: Promise<ListOutline[]>;
  /** None until the lists have come. */
  rows: number;
}

/** Answers that pages may still have, told by their outlines. */
export class KnownAnswers {
  readonly #maxRows: number;
  /** By tag, the one that was given last at the end. */
  readonly #answers = new Map<string, KnownAnswer>();
  /**
   * The sum of `rows` over the answers in the map; adding and dropping must both keep it so.
   */
  #rows = 0;

  constructor(maxRows: number) {
    this.#maxRows = maxRows;
  }

  /** What a page gets that has the answer with this tag. */
  async give({ answer, outline }: ReadAnswer, knownTag: string | undefined): Promise<HttpAnswer> {
    if (!outline) return answer;
    // Taken out before any waiting, so the comparison below still works if this entry is dropped
    // from the map meanwhile.
    const known = knownTag ? this.#answers.get(knownTag) : undefined;
    this.#remember(outline);
    if (knownTag === outline.tag) return unchangedAnswer(outline.tag);
    const headers = { ...answer.headers, etag: outline.tag };
    const changes = known && changedRows(await known.lists, await outline.lists, answer.body);
    return changes ? { status: CHANGED_ROWS, headers, body: changes } : { ...answer, headers };
  }

  #remember({ tag, lists }: AnswerOutline): void {
    const known = this.#answers.get(tag);
    const answer = known ?? { lists, rows: 0 };
    // A Map keeps the place of a key that is set again, so only deleting it first moves it to the
    // end.
    this.#answers.delete(tag);
    this.#answers.set(tag, answer);
    // A tag that is given again keeps its entry, and its rows are counted once.
    if (!known) void lists.then(found => this.#count(tag, answer, found));
  }

  #count(tag: string, answer: KnownAnswer, lists: ListOutline[]): void {
    // The entry may have been dropped while its lists were awaited; counting it then would add
    // rows that nothing takes off again.
    if (this.#answers.get(tag) !== answer) return;
    answer.rows = lists.reduce((rows, { digests }) => rows + digests.length, 0);
    this.#rows += answer.rows;
    // With room for 100 rows, 60 held and 50 added make 110, so the oldest 60 go and 50 stay. A
    // single answer of 120 rows ends up dropping itself as well.
    for (const [oldest, { rows }] of this.#answers) {
      if (this.#rows <= this.#maxRows) break;
      this.#answers.delete(oldest);
      this.#rows -= rows;
    }
  }
}

export function unchangedAnswer(tag: string): HttpAnswer {
  return { status: UNCHANGED, headers: { etag: tag }, body: new Uint8Array() };
}
