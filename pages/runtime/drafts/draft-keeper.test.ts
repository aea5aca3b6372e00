/*
 * Tests `EntryDraftKeeper` against `Books`, a store in memory that compares revisions and fails on
 * demand. `openEntry` puts a keeper on new or shared books, and two keepers on the same books play
 * two windows. The tests type, then flush, save or complete, and compare what the keeper says of
 * itself with what the store holds. The first write of a draft leaves revision 1 and each further
 * one adds 1, so an expected revision also counts the writes.
 */
import type {
  EntryDraft,
  NewEntryDraft,
  StoredDraft,
} from '@zarvo/native-contract/books/entry-drafts/entry-drafts';
import { expect, test } from 'vitest';
import { ApiError } from '../books/api-error';
import { DRAFT_TAKEN, type DraftSummary, EntryDraftKeeper, type SaveManner } from './draft-keeper';

const SUMMARY: DraftSummary = {
  kind: 'SIN',
  document_id: '',
  party: '',
  number: '',
  lines: 1,
  amount: 0,
  opener: { path: '/', search: {} },
};
/**
 * Status 0 leaves open whether the request was carried out, whereas a refusal is a definite
 * answer. Several tests turn on this difference.
 */
const unreachable = () => new ApiError(0, 'Unable to reach the server');
const refused = (status: number) => new ApiError(status, 'No');

/** Books that compare revisions as the real ones do, and can lose an answer or a request. */
class Books {
  readonly stored = new Map<string, NewEntryDraft>();
  /** What happens to the next writes: their answer is lost, or this failure comes in place of the write. */
  next: ('answer lost' | Error)[] = [];
  removed: string[] = [];

  async save(id: string, body: NewEntryDraft): Promise<StoredDraft> {
    // Each save uses up one event; with none left it goes through normally.
    const event = this.next.shift();
    if (event instanceof Error) throw event;
    // A draft that isn't stored counts as revision 0, so a first write must send 0. With revision
    // 2 stored, a write that names 1 gets a 409.
    if ((this.stored.get(id)?.revision ?? 0) !== body.revision) throw refused(409);
    this.stored.set(id, { ...body, revision: body.revision + 1 });
    // Thrown after storing: the draft is already at the new revision, but the keeper hasn't been
    // told.
    if (event) throw unreachable();
    return { revision: body.revision + 1, kept: '' };
  }

  async read(id: string): Promise<EntryDraft | null> {
    const draft = this.stored.get(id);
    return draft ? { ...draft, id, updated: '' } : null;
  }

  async putAside(): Promise<void> {}

  async remove(id: string): Promise<void> {
    // Records every call, even for an id that isn't stored, so that tests can count attempts.
    this.removed.push(id);
    this.stored.delete(id);
  }
}

function openEntry(books = new Books(), loaded?: EntryDraft) {
  const keeper = new EntryDraftKeeper(books, 'bill', loaded);
  // Plays a change by the user. Without `touch`, staged content counts as the form's own defaults
  // and makes no draft.
  const type = (value: string) => {
    keeper.touch();
    keeper.stage({ value }, SUMMARY);
  };
  // The id at opening; `stored` goes on looking there even if the keeper later takes a new one.
  const { id = '' } = keeper;
  const stored = () => books.stored.get(id);
  return { books, id, keeper, type, stored };
}

test('what the user has not touched is nobody’s draft', async () => {
  const { books, keeper } = openEntry();
  keeper.stage({ date: 'today' }, SUMMARY);
  expect([keeper.dirty, await keeper.flush(), books.stored.size]).toEqual([false, true, 0]);
});

test('each change is written once, and the same content again is none', async () => {
  const { keeper, type, stored } = openEntry();
  type('a');
  expect(keeper.dirty).toBe(true);
  // Two flushes at once must share one write: the revision is 1 afterwards, not 2.
  await Promise.all([keeper.flush(), keeper.flush()]);
  expect([keeper.kept, keeper.dirty, stored()?.revision]).toEqual([true, false, 1]);
  const value = { value: 'b' };
  keeper.stage(value, SUMMARY);
  await keeper.flush();
  // The summary is a new object with equal content, which must not count as a change.
  keeper.stage(value, { ...SUMMARY });
  expect([keeper.dirty, stored()?.revision]).toEqual([false, 2]);
});

test('of two windows on one draft the later one stops, until it goes on beside the other', async () => {
  const first = openEntry();
  first.type('a');
  await first.keeper.flush();
  const id = first.keeper.id ?? '';
  // Loaded at revision 1. The first window then writes revision 2, so the second one's write,
  // still naming 1, is refused.
  const second = openEntry(first.books, (await first.books.read(id)) ?? undefined);
  first.type('first');
  await first.keeper.flush();
  second.type('second');
  expect(await second.keeper.flush()).toBe(false);
  expect([second.keeper.error, second.keeper.kept]).toEqual([DRAFT_TAKEN, false]);
  // Completing succeeds without removing anything, since the stored draft now holds the other
  // window's work.
  expect(await second.keeper.complete('saved')).toBe(true);
  expect(first.books.removed).toEqual([]);

  const third = openEntry(first.books, {
    ...SUMMARY,
    id,
    family: 'bill',
    value: {},
    source: null,
    revision: 1,
    updated: '',
  });
  third.type('third');
  await third.keeper.flush();
  // After its refused write the third window takes a new id, so its content is stored beside the
  // first draft instead of over it.
  third.keeper.keepAsNew();
  expect(await third.keeper.flush()).toBe(true);
  expect(third.keeper.id).not.toBe(id);
  expect([...first.books.stored.values()].map(({ value }) => value)).toEqual([
    { value: 'first' },
    { value: 'third' },
  ]);
});

test('a write whose answer was lost is found again and built upon', async () => {
  const { books, id, keeper, type, stored } = openEntry();
  // Leaves "a" stored at revision 1 while the keeper sees a failure. The next write passes only if
  // it names 1, so the keeper has to find out that this revision is its own.
  books.next = ['answer lost'];
  type('a');
  expect(await keeper.flush()).toBe(false);
  expect(keeper.error).toContain('could not be kept');
  type('b');
  expect(await keeper.flush()).toBe(true);
  expect([stored()?.value, stored()?.revision, keeper.error]).toEqual([{ value: 'b' }, 2, '']);

  // Another window has written since: its work is left alone.
  books.next = ['answer lost'];
  type('c');
  await keeper.flush();
  // "c" was stored as revision 3 without an answer. Revision 4 with other content can't be the
  // keeper's own write, so "d" must not replace it.
  books.stored.set(id, {
    ...SUMMARY,
    family: 'bill',
    value: 'other',
    source: null,
    revision: 4,
  });
  type('d');
  expect([await keeper.flush(), keeper.taken, stored()?.value]).toEqual([false, true, 'other']);
});

// After a refusal there is nothing to remove. After a lost request the draft may exist, so one
// removal is sent, although these books stored nothing.
test.each([
  ['refused', refused(400), 0],
  ['lost', unreachable(), 1],
])('a draft whose only write was %s', async (_, failure, removals) => {
  const { books, keeper, type } = openEntry();
  books.next = [failure];
  type('a');
  await keeper.flush();
  expect(await keeper.complete('saved')).toBe(true);
  expect(books.removed).toHaveLength(removals);
});

test('the save names a draft of its entry, and comes back under the same id', async () => {
  const { books, id, keeper, type, stored } = openEntry();
  type('a');
  const manners: SaveManner[] = [];
  // `named` is a request id that the caller brings along. Each attempt also checks that the draft
  // is stored by the time the save goes out.
  const send = (failure?: Error, named?: string) =>
    keeper.finishWith(named ? { 'X-Zarvo-Request-ID': named } : {}, async manner => {
      manners.push(manner);
      expect(stored()?.value).toEqual({ value: 'a' });
      if (failure) throw failure;
      return 'saved';
    });
  await expect(send(unreachable())).rejects.toThrow('Unable');
  // The entry now shows other stock, since the save has changed it.
  keeper.stage({ value: 'a', stock: 4 }, SUMMARY);
  await expect(send(refused(400))).rejects.toThrow('No');
  expect(await send(undefined, 'named')).toBe('saved');
  expect(manners[0]).toMatchObject({ draft: { id, revision: 1 } });
  expect(manners[1]).toEqual(manners[0]);
  // What follows a save may fail: pressing the key once more gets the same answer.
  expect(await send(undefined, 'another')).toBe('saved');
  expect(manners.slice(2).map(({ headers }) => headers)).toEqual(
    Array(2).fill({ 'X-Zarvo-Request-ID': 'named' }),
  );
  // The books have dropped the draft with the save.
  expect([keeper.finished, keeper.dirty, await keeper.complete('saved'), books.removed]).toEqual([
    true,
    false,
    true,
    [],
  ]);
});

test('a save that waits for a write of the draft names the revision which that has left, though its answer was lost', async () => {
  const { books, keeper, type, stored } = openEntry();
  type('a');
  await keeper.flush();
  books.next = ['answer lost'];
  type('ab');
  // Not awaited, so that the save starts while this write is under way. The write leaves revision
  // 2 but loses its answer, and the save must still name 2.
  void keeper.flush();
  const finished = await keeper.finishWith({}, async ({ draft }) => draft?.revision);
  expect([finished, stored()?.value]).toEqual([stored()?.revision, { value: 'ab' }]);
});

test('whoever leaves while the entry is saved leaves no draft of it', async () => {
  const { books, keeper, type, stored } = openEntry();
  type('a');
  await keeper.flush();
  type('b');
  // Deletes the draft as part of the save, as the books do.
  const saving = keeper.finishWith({}, async ({ draft }) => books.stored.delete(draft?.id ?? ''));
  // Lets the save get under way before the flush. The flush must then report success without
  // writing "b" back as a draft of a saved entry.
  await Promise.resolve();
  expect([await keeper.flush(), await saving, keeper.error, stored()]).toEqual([true, true, '', undefined]);
});

test('an entry whose save took its draft without an answer is nothing to be kept, until it is changed', async () => {
  const { books, keeper, type } = openEntry();
  type('a');
  await keeper.flush();
  type('b');
  const lost = keeper.finishWith({}, async ({ draft }) => {
    // The draft goes and the answer is lost, so the keeper can't be sure that the entry was saved.
    // It neither claims to have kept "b" nor counts it as unsaved until something new is typed.
    books.stored.delete(draft?.id ?? '');
    throw unreachable();
  });
  await expect(lost).rejects.toThrow('Unable');
  expect([await keeper.flush(), keeper.dirty]).toEqual([false, false]);
  type('c');
  expect(keeper.dirty).toBe(true);
});

test('a save that is refused leaves what was typed last to be kept', async () => {
  const { keeper, type, stored } = openEntry();
  type('a');
  await keeper.flush();
  type('b');
  const refusal = keeper.finishWith({}, async ({ draft }) => {
    // The save names the stored revision 1 and doesn't write "b" first. Once it is refused, "b" is
    // still dirty and the next flush stores it.
    expect([draft?.revision, stored()?.value]).toEqual([1, { value: 'a' }]);
    throw refused(400);
  });
  await expect(refusal).rejects.toThrow('No');
  expect([keeper.dirty, await keeper.flush(), stored()?.value]).toEqual([true, true, { value: 'b' }]);
});

test('an edit of a document that others have changed is stopped, and not one that its own save has changed', async () => {
  const books = new Books();
  // The last argument is the document as it was when the edit began; `assertUnchanged` compares
  // against it.
  const keeper = new EntryDraftKeeper(books, 'bill', undefined, { id: 'x', lines: [1] });
  const changed = () => keeper.assertUnchanged({ lines: [2], id: 'x' });
  await keeper.assertUnchanged({ lines: [1], id: 'x' });
  await expect(changed()).rejects.toThrow('This document changed');

  keeper.touch();
  keeper.stage({ lines: [2] }, SUMMARY);
  const ids: (string | undefined)[] = [];
  // `isTaken` decides whether the draft disappears with the unanswered save. If it is still there,
  // a changed document is put down to others; if it is gone, the change is put down to this save
  // and accepted.
  const save = (isTaken: boolean) =>
    keeper.finishWith({}, async ({ headers, draft }) => {
      ids.push(headers?.['X-Zarvo-Request-ID']);
      // The books drop the draft with the save.
      if (isTaken) books.stored.delete(draft?.id ?? '');
      throw unreachable();
    });
  await expect(save(false)).rejects.toThrow('Unable');
  await expect(changed()).rejects.toThrow('This document changed');
  await expect(save(true)).rejects.toThrow('Unable');
  await changed();
  // Both attempts carry the same request id.
  expect([keeper.mayBeSaved, ids[1]]).toEqual([true, ids[0]]);
});

test('an edit that goes out as it was opened brings what it was opened with', async () => {
  const books = new Books();
  const keeper = new EntryDraftKeeper(books, 'bill', undefined, { id: 'x' });
  // Staged without `touch`, so a flush alone would store nothing. The save writes the draft all
  // the same, as revision 1 and with the opened document as its source.
  keeper.stage({ lines: [1] }, SUMMARY);
  await keeper.finishWith({}, async ({ draft }) => {
    expect(draft?.revision).toBe(1);
    expect(books.stored.get(draft?.id ?? '')?.source).toBe('{"id":"x"}');
  });
});

test.each([
  ['saved', 'do not save it again'],
  ['cleared', 'The entry is cleared, but'],
] as const)('a draft that stays behind an entry that was %s says so', async (end, sentence) => {
  const { books, keeper, type } = openEntry();
  type('a');
  await keeper.flush();
  // The removal is refused, so `complete` returns false and the message depends on how the entry
  // ended.
  books.remove = () => Promise.reject(refused(403));
  expect(await keeper.complete(end)).toBe(false);
  expect(keeper.error).toContain(sentence);
});
