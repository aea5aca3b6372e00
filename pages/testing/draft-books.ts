import {
  type EntryDraft,
  listEntryDrafts,
  type NewEntryDraft,
  putDraftAside,
  readEntryDraft,
  removeEntryDraft,
  type StoredDraft,
  saveEntryDraft,
} from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import { Refusal } from '@zarvo/service/refusal';
import { type Answered, AnsweringEngine, answered } from './answered';

/** Books that hold drafts: their `answers` for `openApp`, or `fetch` where there is nothing but them. */
export class DraftBooks {
  readonly drafts = new Map<string, EntryDraft>();
  /** Every write of a draft is refused with this status. */
  refuses = 0;
  /** What they say of a draft that they lack. */
  missing = new Refusal(404, 'Gone');
  /** The drafts that somebody has stopped typing. */
  readonly putAside: string[] = [];
  #areReplaced = false;

  /** Older books take their place, which have none of the drafts. */
  replace(): void {
    this.drafts.clear();
    this.#areReplaced = true;
  }

  /** Every write of a draft waits for it. */
  writesAfter: Promise<unknown> = Promise.resolve();

  readonly answers: Answered[] = [
    answered(listEntryDrafts, () => ({ data: [...this.drafts.values()] })),
    answered(readEntryDraft, ({ parameters }) => {
      const data = this.drafts.get(parameters.id);
      return data ? { data } : this.missing;
    }),
    answered(saveEntryDraft, async ({ parameters, body }) => {
      await this.writesAfter;
      return this.#write(parameters.id, body);
    }),
    answered(putDraftAside, ({ parameters }) => void this.putAside.push(parameters.id)),
    answered(removeEntryDraft, ({ parameters }) => void this.drafts.delete(parameters.id)),
  ];
  readonly #engine = new AnsweringEngine(this.answers);

  readonly fetch = async (url: string, init?: RequestInit): Promise<Response> =>
    (await this.#engine.fetch(url, init)) ?? Response.json({ items: [], data: [] });

  add(id: string, fields: Partial<EntryDraft> = {}): void {
    this.drafts.set(id, {
      id,
      family: 'voucher',
      kind: 'journal',
      document_id: '',
      number: '',
      party: id,
      lines: 2,
      amount: 10.5,
      opener: { path: '/transactions/accounting/new', search: {} },
      value: { narration: id, amount: '10.5' },
      source: null,
      revision: 1,
      updated: '2026-05-01 09:05:00',
      ...fields,
    });
  }

  #write(id: string, draft: NewEntryDraft): { data: StoredDraft } | Refusal {
    const revision = this.drafts.get(id)?.revision ?? 0;
    const isLost = this.#areReplaced && revision === 0 && draft.revision > 0;
    const status = this.refuses || (revision === draft.revision || isLost ? 0 : 409);
    if (status) return new Refusal(status, 'No');
    this.add(id, { ...draft, revision: revision + 1 });
    return { data: { revision: revision + 1, kept: '', ...(isLost && { lost: 'draft' as const }) } };
  }
}
