import type { EntryDraft, NewEntryDraft } from '@zarvo/native-contract/books/entry-drafts/entry-drafts';

/** Books that hold drafts and nothing else, in place of `fetch`. */
export class DraftBooks {
  readonly drafts = new Map<string, EntryDraft>();
  /** Every write of a draft is refused with this status. */
  refuses = 0;
  /** What they say of a draft that they lack. */
  missing: object = {};
  /** The drafts that somebody has stopped typing. */
  readonly putAside: string[] = [];
  #areReplaced = false;

  /** Older books take their place, which have none of the drafts. */
  replace(): void {
    this.drafts.clear();
    this.#areReplaced = true;
  }

  readonly fetch = async (url: string, init?: RequestInit): Promise<Response> => {
    const { pathname } = new URL(url, location.href);
    const [, id = ''] = /entry-drafts\/?(.*)$/.exec(pathname) ?? [];
    if (!pathname.includes('/entry-drafts')) return Response.json({ items: [], data: [] });
    if (init?.method === 'PUT') return this.#write(id, JSON.parse(String(init.body)));
    if (init?.method === 'PATCH') {
      this.putAside.push(id.replace('/aside', ''));
      return new Response(null, { status: 204 });
    }
    if (init?.method === 'DELETE') {
      this.drafts.delete(id);
      return new Response(null, { status: 204 });
    }
    if (!id) return Response.json({ data: [...this.drafts.values()] });
    const draft = this.drafts.get(id);
    if (draft) return Response.json({ data: draft });
    return Response.json({ message: 'Gone', ...this.missing }, { status: 404 });
  };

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

  #write(id: string, draft: NewEntryDraft): Response {
    const revision = this.drafts.get(id)?.revision ?? 0;
    const isLost = this.#areReplaced && revision === 0 && draft.revision > 0;
    const status = this.refuses || (revision === draft.revision || isLost ? 0 : 409);
    if (status) return Response.json({ message: 'No' }, { status });
    this.add(id, { ...draft, revision: revision + 1 });
    return Response.json({ data: { revision: revision + 1, kept: '', ...(isLost && { lost: 'draft' }) } });
  }
}
