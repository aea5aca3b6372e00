/*
 * Lets several pages talk over channels of one name, and checks what each hears of the others'
 * claims, up to a page that vanishes without a "bye".
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { DraftPresence } from './draft-presence';

function openPage() {
  const channel = new BroadcastChannel('drafts');
  onTestFinished(() => channel.close());
  return { page: new DraftPresence(channel), channel };
}

test('a page learns which drafts the others type, and that one of them is gone', async () => {
  const { page: first } = openPage();
  const release = first.claim('a');
  const second = openPage();
  const third = openPage().page;
  second.page.setTab('tab-2');
  second.page.claim('b');
  await third.ready();
  expect([third.elsewhere('a'), third.elsewhere('b'), third.elsewhere('c')]).toEqual([
    { tab: undefined },
    { tab: 'tab-2' },
    null,
  ]);
  expect(first.elsewhere('a')).toBeNull();

  const told = vi.fn();
  third.subscribe(told);
  release();
  // A claim is given up once, so the repeat leaves the count alone.
  release();
  await expect.poll(() => third.elsewhere('a')).toBeNull();
  expect(told).toHaveBeenCalled();

  // The second page has crashed: it says no word of that, yet its draft can be opened.
  second.channel.close();
  expect(third.elsewhere('b')).not.toBeNull();
  // `elsewhere` goes by the last "have" it heard; only `holder` asks again, and drops the page
  // after some 800 ms of silence.
  expect(await third.holder('b')).toBeNull();
});
