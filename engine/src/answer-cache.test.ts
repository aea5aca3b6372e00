/*
 * Checks when AnswerCache works an answer out anew and when it gives the one it has, mostly by
 * counting the calls of a mocked maker. Each test opens its own cache, so nothing kept passes from
 * one to the next.
 */
import { jsonAnswer } from '@zarvo/service/http-message';
import { expect, test, vi } from 'vitest';
import { AnswerCache, NEVER_KEPT } from './answer-cache';

/**
 * "stock" takes 7 bytes as JSON and fits; 200 letters take 202, more than the 100 for one answer.
 */
const open = (maxBytes = 1000) => new AnswerCache({ maxBytes, maxAnswerBytes: 100 });

test('tabs that ask at once share one answer, until the books change', async () => {
  const cache = open();
  const make = vi.fn(async () => jsonAnswer(200, 'stock'));
  await Promise.all([cache.answer('/stock', make), cache.answer('/stock', make)]);
  await cache.answer('/stock', make);
  expect(make).toHaveBeenCalledTimes(1);
  cache.clear();
  await cache.answer('/stock', make);
  expect(make).toHaveBeenCalledTimes(2);
});

test('an answer begun before a change is never given to those who ask after it', async () => {
  const cache = open();
  let finish = () => {};
  const old = cache.answer('/stock', async () => {
    // The promise runs this at once, still within cache.answer, so finish is the real one by the
    // time it is called.
    await new Promise<void>(resolve => {
      finish = resolve;
    });
    return jsonAnswer(200, 'old');
  });
  cache.clear();
  finish();
  await old;
  const fresh = await cache.answer('/stock', async () => jsonAnswer(200, 'new'));
  expect(new TextDecoder().decode(fresh.body)).toBe('"new"');
});

test('failures, refusals and very long answers are worked out anew', async () => {
  const cache = open();
  const make = vi
    .fn()
    .mockRejectedValueOnce(new Error('closed'))
    .mockResolvedValueOnce(jsonAnswer(404, 'none'))
    .mockResolvedValueOnce(jsonAnswer(200, 'x'.repeat(200)))
    .mockResolvedValue(jsonAnswer(200, 'stock'));
  await expect(cache.answer('/stock', make)).rejects.toThrow('closed');
  // The rejection was call 1; the 404, the long text and "stock" are calls 2 to 4, and the fourth
  // round finds "stock" kept.
  for (let count = 0; count < 4; count += 1) await cache.answer('/stock', make);
  expect(make).toHaveBeenCalledTimes(4);
});

test('an answer that is never kept is given to nobody else, not even to those who wait for it', async () => {
  const cache = open();
  const make = vi.fn(async () => jsonAnswer(200, 'drafts', NEVER_KEPT));
  await Promise.all([cache.answer('/drafts', make), cache.answer('/drafts', make)]);
  expect(make).toHaveBeenCalledTimes(2);
  await cache.answer('/drafts', make);
  expect(make).toHaveBeenCalledTimes(3);
});
