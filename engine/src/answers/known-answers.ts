import { CHANGED_ROWS, UNCHANGED } from '@zarvo/native-contract/changed-answer';
import type { HttpAnswer } from '@zarvo/service/http-message';
import type { ReadAnswer } from './answer-cache';
import type { AnswerOutline } from './answer-outline';
import { changedRows } from './changed-rows';

/** Answers that pages may still have, told by their outlines. */
export class KnownAnswers {
  readonly #maxRows: number;
  /** By tag, the one that was given last at the end. */
  readonly #outlines = new Map<string, AnswerOutline>();
  #rows = 0;

  constructor(maxRows: number) {
    this.#maxRows = maxRows;
  }

  /** What a page gets that has the answer with this tag. */
  give({ answer, outline }: ReadAnswer, knownTag: string | undefined): HttpAnswer {
    if (!outline) return answer;
    const known = knownTag ? this.#outlines.get(knownTag) : undefined;
    this.#remember(outline);
    if (knownTag === outline.tag) return unchangedAnswer(outline.tag);
    const headers = { ...answer.headers, etag: outline.tag };
    const changes = known && changedRows(known, outline, answer.body);
    return changes ? { status: CHANGED_ROWS, headers, body: changes } : { ...answer, headers };
  }

  #remember(outline: AnswerOutline): void {
    const { tag } = outline;
    if (!this.#outlines.delete(tag)) this.#rows += rowCount(outline);
    this.#outlines.set(tag, outline);
    for (const [oldest, { lists }] of this.#outlines) {
      if (this.#rows <= this.#maxRows) break;
      this.#outlines.delete(oldest);
      this.#rows -= rowCount({ tag: oldest, lists });
    }
  }
}

export function unchangedAnswer(tag: string): HttpAnswer {
  return { status: UNCHANGED, headers: { etag: tag }, body: new Uint8Array() };
}

function rowCount({ lists }: AnswerOutline): number {
  return lists.reduce((rows, { digests }) => rows + digests.length, 0);
}
