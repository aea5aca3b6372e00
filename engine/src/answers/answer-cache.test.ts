/*
 * Checks how long AnswerCache holds an answer: until a table or file that it was read from
 * changes, or newer answers push it out. Most tests make up small answers and count how often the
 * maker is called. The last one reads real books of two years and changes the older one behind the
 * cache's back, as only the files can tell of that.
 */
import { renameSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { run } from '@zarvo/service/database';
import { jsonAnswer } from '@zarvo/service/http-message';
import { expect, test, vi } from 'vitest';
import { twoYears } from '../../testing/two-years';
import { openBooks } from '../books-file';
import { AnswerCache, NEVER_KEPT, type ReadAnswer } from './answer-cache';
import { followFiles } from './read-files';

const open = (limits = {}) =>
  new AnswerCache({ maxAnswers: 10, maxBytes: 1000, maxAnswerBytes: 100, ...limits });

/**
 * Unless a test gives something else, an answer hangs on the table "stock" alone, has no files to
 * look at and no outline, and so is dropped when it is too long.
 */
const read = (value: unknown, given: Partial<ReadAnswer> = {}): ReadAnswer => ({
  answer: jsonAnswer(200, value),
  tables: ['stock'],
  files: new Map(),
  outline: null,
  ...given,
});

test('tabs that ask at once share one answer, until one of its tables changes', async () => {
  const cache = open();
  const make = vi.fn(async () => read('stock'));
  await Promise.all([cache.answer('/stock', make), cache.answer('/stock', make)]);
  cache.changed(['ledger']);
  await cache.answer('/stock', make);
  expect(make).toHaveBeenCalledTimes(1);
  cache.changed(['ledger', 'stock']);
  await cache.answer('/stock', make);
  expect(make).toHaveBeenCalledTimes(2);
  // Without named tables no answer holds, whatever it was read from.
  cache.changed();
  await cache.answer('/stock', make);
  expect(make).toHaveBeenCalledTimes(3);
});

test('an answer begun before a change is never given to those who ask after it', async () => {
  const cache = open();
  let finish = () => {};
  const old = cache.answer('/stock', async () => {
    await new Promise<void>(resolve => {
      finish = resolve;
    });
    return read('old');
  });
  // Nobody knows yet what it reads.
  cache.changed(['ledger']);
  // The entry had no tables yet, so the change of "ledger" dropped it. When the old answer ends,
  // its entry is no longer the one under this address, and it isn't kept.
  finish();
  await old;
  const fresh = await cache.answer('/stock', async () => read('new'));
  expect(new TextDecoder().decode(fresh.answer.body)).toBe('"new"');
});

test('failures, refusals and very long answers are worked out anew', async () => {
  const cache = open();
  const make = vi
    .fn()
    .mockRejectedValueOnce(new Error('closed'))
    .mockResolvedValueOnce(read('none', { answer: jsonAnswer(404, 'none') }))
    .mockResolvedValueOnce(read('x'.repeat(200)))
    .mockResolvedValue(read('stock'));
  await expect(cache.answer('/stock', make)).rejects.toThrow('closed');
  for (let count = 0; count < 4; count += 1) await cache.answer('/stock', make);
  expect(make).toHaveBeenCalledTimes(4);
});

test('a very long answer is still known to hold, as long as it does', async () => {
  const cache = open();
  // 202 bytes are over the limit of 100, but the outline has a tag: the cache lets go of the
  // answer and keeps the tag with its tables, counted as 0 bytes.
  const make = vi.fn(async () =>
    read('x'.repeat(200), { outline: { tag: 'long', lists: Promise.resolve([]) } }),
  );
  await cache.answer('/register', make);
  expect([cache.holds('/register', 'long'), cache.holds('/register', 'other')]).toEqual([true, false]);
  cache.changed(['stock']);
  expect(cache.holds('/register', 'long')).toBe(false);
  // Calls 2 and 3: the tag alone can answer holds(), but whoever wants the answer itself has it
  // made again.
  await cache.answer('/register', make);
  await cache.answer('/register', make);
  expect(make).toHaveBeenCalledTimes(3);
});

test('the oldest answers give way to new ones', async () => {
  const cache = open({ maxAnswers: 2 });
  const make = vi.fn(async () => read('stock'));
  // Calls 1 to 3 make /a, /b and /c, and the third pushes out /a, the oldest. /c and /b are then
  // found, and /a is made again as call 4.
  for (const address of ['/a', '/b', '/c', '/c', '/b', '/a']) await cache.answer(address, make);
  expect(make).toHaveBeenCalledTimes(4);
});

test('an answer that is never kept is given to nobody else, not even to those who wait for it', async () => {
  const cache = open();
  const make = vi.fn(async () => read('', { answer: jsonAnswer(200, 'drafts', NEVER_KEPT) }));
  await Promise.all([cache.answer('/drafts', make), cache.answer('/drafts', make)]);
  expect(make).toHaveBeenCalledTimes(2);
  await cache.answer('/drafts', make);
  expect(make).toHaveBeenCalledTimes(3);
});

test('an answer that other books have a part in is kept until these change, be it in their journal alone', async () => {
  const { root, lastFile, masters, books } = twoYears();
  // The small limits of the other tests could be too tight for a real answer, which would then be
  // made anew for that reason alone.
  const cache = open({ maxAnswerBytes: 1_000_000, maxBytes: 1_000_000 });
  const address = `items/${masters.items[0]?.id}/price-history?kind=purchase`;
  const make = vi.fn(async () => {
    const files = followFiles();
    return read(await books.read(address), { files });
  });
  // The count is taken once the answer is there, so it shows whether this very question called the
  // maker.
  const ask = async () => {
    const { answer } = await cache.answer(address, make);
    const { data } = JSON.parse(new TextDecoder().decode(answer.body));
    return [data.previous_year, data.lines[0]?.bill, make.mock.calls.length];
  };
  const [year, bill] = await ask();
  expect(await ask()).toEqual([year, bill, 1]);

  const last = openBooks(lastFile);
  // Taken after the books are opened and before the update, so that only the update lies between
  // the two times compared.
  const { mtimeMs } = statSync(lastFile);
  run(last, "UPDATE invoice_master SET invoice_number = 'X' || invoice_number");
  expect(await ask()).toEqual([year, `X${bill}`, 2]);
  expect(await ask()).toEqual([year, `X${bill}`, 2]);
  // The file itself is untouched, so the new answer above came from looking at the journal too.
  // This is compared before last.close(), since closing the last connection in WAL mode can write
  // the journal into the file.
  expect(statSync(lastFile).mtimeMs).toBe(mtimeMs);
  last.close();

  const [folder, away] = [dirname(lastFile), join(root, 'away')];
  renameSync(folder, away);
  expect((await ask())[0]).toBe('');
  renameSync(away, folder);
  // The count is left out here: what matters is that the files' return is noticed and the year and
  // bill are back.
  expect((await ask()).slice(0, 2)).toEqual([year, `X${bill}`]);
});
