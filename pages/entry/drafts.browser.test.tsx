/*
 * Drives the journal entry screen and the Drafts page in a real browser, with an in-memory
 * DraftBooks answering in place of fetch. A test seeds that store with books.add or types into the
 * form, acts by keyboard, click or navigation, then checks both the screen and what the store
 * holds. Some tests put a second fetch stub over the first to delay, count or refuse a request and
 * pass the rest on to books.fetch. Because saving, navigation and drawing happen asynchronously,
 * results are awaited by polling, and a plain expect follows once an awaited one has settled the
 * state. The last two tables check draft texts and the typed-elsewhere rule, without a screen.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { createMemoryHistory, RouterProvider } from '@tanstack/react-router';
import { emptyVoucher } from '@zarvo/bill-model/voucher';
import { DRAFT_MAY_BE_LOST } from '@zarvo/native-contract/books/entry-drafts/finished-draft';
import { Refusal } from '@zarvo/service/refusal';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { keysAhead } from '~/kit/keyboard/keys-ahead';
import { nextFrameDrawn } from '~/kit/keyboard/next-frame';
import { QuestionDialog } from '~/kit/question/question-dialog';
import { ToastHost } from '~/kit/toast/toast-host';
import { queryClient } from '~/runtime/books/query-cache';
import { getDraftPresence } from '~/runtime/drafts/draft-presence';
import { recoverEntries } from '~/runtime/drafts/open-entries';
import { DraftBooks } from '~/testing/draft-books';
import { readAt } from '~/testing/read-at';
import { JOURNAL_PATH, smallEntryRouter } from '~/testing/small-entry';
import { draftTime, draftTitle, isTypedElsewhere } from './draft-texts';

/**
 * Fifteen word characters, the same length of id that the finishes_draft pattern further down
 * picks out of an address.
 */
const FIRST = 'first0000000001';
const SECOND = 'second000000002';
/**
 * Ten minutes, far longer than a test runs, so a toast that leaves the page does so because of
 * what the test did and not because its time ran out.
 */
const NEVER_BY_ITSELF_MS = 600_000;

let books: DraftBooks;

beforeEach(() => {
  // A new store for each test, made before fetch is stubbed, so drafts, refusals and replaced
  // books don't reach the next one.
  books = new DraftBooks();
  vi.stubGlobal('fetch', books.fetch);
});

afterEach(() => {
  // There is no frame here that would give what is typed to the next screen.
  keysAhead.drop();
  // Takes away the stub from beforeEach and whatever a test put over it, so the next test begins
  // from the real fetch.
  vi.unstubAllGlobals();
  // The query client is one module-wide object. Without this, a draft list cached by one test
  // could be shown in the next, whose books are different.
  queryClient.clear();
});

/**
 * Mounts the small router at the given address, with the toasts and the question dialog beside it,
 * so that these outlive a change of screen. The returned address is a function: it reads the
 * router's location at each call, which lets a poll see it change.
 */
async function open(address = JOURNAL_PATH) {
  const router = smallEntryRouter(
    () => emptyVoucher('2026-05-01'),
    createMemoryHistory({ initialEntries: [address] }),
  );
  await render(
    <QueryClientProvider client={queryClient}>
      <RouterProvider router={router} />
      <ToastHost name="page" durationMs={NEVER_BY_ITSELF_MS} />
      <QuestionDialog />
    </QueryClientProvider>,
  );
  return { router, address: () => router.state.location.href };
}

const narration = () => page.getByLabelText('Narration');
/**
 * Builds the list anew at each call, so expect.poll can be given the function itself and sees
 * drafts stored since the last try.
 */
const stored = () => [...books.drafts.values()].map(({ value }) => value);

test('what is typed is kept 800 ms later, and the address leads back to it', async () => {
  const { address } = await open();
  // Holds the time of the input event first and that of the first PUT after it. Later PUTs only
  // add to the end and don't disturb the comparison.
  const moments: number[] = [];
  const note = () => void moments.push(performance.now());
  narration().element().addEventListener('input', note);
  // Stubbed after the screen is open and before anything is typed. The time is noted before the
  // request is passed on, so the time the books take to answer isn't counted as waiting.
  vi.stubGlobal('fetch', (url: string, init?: RequestInit) => {
    if (init?.method === 'PUT') note();
    return books.fetch(url, init);
  });
  await narration().fill('Rent');
  await expect.poll(stored).toEqual([{ narration: 'Rent', amount: '' }]);
  // With an input at 1000 and a PUT at 1805 the difference is 805, which passes. Had no PUT been
  // noted, storedAt would be 0 and the negative difference would fail.
  const [typedAt = 0, storedAt = 0] = moments;
  expect(storedAt - typedAt).toBeGreaterThanOrEqual(800);
  const [id] = books.drafts.keys();
  await expect.poll(() => address()).toBe(`${JOURNAL_PATH}?draft=${id}`);
  await expect.element(narration()).toHaveValue('Rent');
});

test('an entry is held, another one taken up and a new one begun, by keys alone', async () => {
  books.add(FIRST);
  const { address } = await open();
  await userEvent.keyboard('{F7}');
  await expect.element(page.getByText('Nothing is typed to hold.')).toBeVisible();
  await narration().fill('Rent');
  await userEvent.keyboard('{F7}');
  await expect.element(page.getByText('Held in Drafts: Rent. Open it again from there (1 Z).')).toBeVisible();
  await expect.poll(() => books.putAside).toHaveLength(1);
  await expect.element(narration()).toHaveValue('');
  // The held draft keeps its place in the store, but the address no longer names it: what is typed
  // next must not go into that draft.
  expect(address()).toBe(JOURNAL_PATH);

  await userEvent.keyboard('{Shift>}{F7}{/Shift}');
  const grid = page.getByRole('grid', { name: 'Drafts of receipts, payments and journals' });
  await expect.element(grid).toHaveFocus();
  // Two drafts make three rows. The row the cursor starts on leads to an empty entry, as the end
  // of this test shows, so a single ArrowDown reaches FIRST.
  await expect.element(grid.getByRole('row')).toHaveLength(3);
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.element(narration()).toHaveValue(FIRST);
  expect(address()).toBe(`${JOURNAL_PATH}?draft=${FIRST}`);

  await userEvent.keyboard('{Shift>}{F7}{/Shift}');
  await expect.element(grid).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(narration()).toHaveValue('');
  // Taking up a draft and then beginning a new entry deletes neither: FIRST and the held one are
  // both still stored.
  expect([address(), books.drafts.size]).toEqual([JOURNAL_PATH, 2]);
});

test('on a laptop with the recommended text the whole amount of a draft is in sight', async () => {
  await readAt(1280, 720, 'larger');
  books.add(FIRST);
  await open();
  await userEvent.keyboard('{Shift>}{F7}{/Shift}');
  const grid = page.getByRole('grid', { name: 'Drafts of receipts, payments and journals' });
  await expect.element(grid.getByRole('row')).toHaveLength(2);
  // The box two levels above the grid is the one measured. Where its scroll width equals its
  // client width, nothing in it runs out of sight sideways.
  const box = grid.element().parentElement?.parentElement;
  expect(box?.scrollWidth).toBe(box?.clientWidth);
});

test('where a draft is deleted the cursor stays at its place', async () => {
  for (const party of ['One', 'Two', 'Three']) books.add(party);
  await open('/transactions/drafts');
  const drafts = page.getByRole('grid', { name: 'Drafts (Unfinished Entries)' });
  await expect.element(drafts.getByRole('row')).toHaveLength(3);
  drafts.element().focus();
  await userEvent.keyboard('{ArrowDown}');
  // The cursor begins on the second row. Two is deleted, Three moves up into that place, and the
  // second round deletes Three. Had the cursor jumped back to the top, One would have gone and the
  // last check would fail.
  for (const left of [2, 1]) {
    await userEvent.keyboard('{Control>}{Delete}{/Control}');
    await page.getByRole('button', { name: 'Delete', exact: true }).click();
    await expect.element(drafts.getByRole('row')).toHaveLength(left);
    // The next round presses its keys without focusing the grid again, so focus has to be back
    // there once the dialog has closed.
    await expect.element(drafts).toHaveFocus();
  }
  expect([...books.drafts.keys()]).toEqual(['One']);
});

test('while a draft is deleted the question names no other one', async () => {
  for (const party of ['One', 'Two']) books.add(party);
  await open('/transactions/drafts');
  await expect.element(page.getByRole('gridcell', { name: 'Two' })).toBeVisible();
  page.getByRole('grid', { name: 'Drafts (Unfinished Entries)' }).element().focus();
  const asked = vi.fn();
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    // Read before the request is passed on. The deletion itself still sees two drafts and gets its
    // answer; a request after it sees one, and is counted and left hanging. That freezes the
    // screen between the deletion and the new list.
    const isDeleted = books.drafts.size === 1;
    const answer = await books.fetch(url, init);
    if (!isDeleted) return answer;
    asked();
    // The list without it never comes.
    return new Promise(() => {});
  });
  await userEvent.keyboard('{Control>}{Delete}{/Control}');
  await page.getByRole('button', { name: 'Delete', exact: true }).click();
  await expect.poll(() => asked.mock.calls.length).toBeGreaterThan(0);
  // The request being asked doesn't mean the screen is up to date. One more drawn frame gives a
  // wrong name the chance to appear before the dialog is read.
  await nextFrameDrawn();
  await expect.element(page.getByRole('dialog')).toHaveTextContent(/One.*Deleting…/);
});

test('leaving keeps the entry; when the books refuse it, the user decides', async () => {
  const { router, address } = await open();
  await narration().fill('Rent');
  await router.navigate({ to: '/transactions/drafts' });
  await expect.element(page.getByText('The unfinished entry is kept in Drafts (1 Z).')).toBeVisible();
  await expect.element(page.getByRole('gridcell', { name: 'New journal entry' })).toBeVisible();
  router.history.back();
  await expect.element(narration()).toHaveValue('Rent');

  // From here on the books refuse to store. Setting this back to 0, as other tests do, lets them
  // store again.
  books.refuses = 507;
  await narration().fill('Rent for May');
  // Not awaited, because the navigation waits for an answer to the question, and that answer is
  // given further down in the same test.
  const leave = () => void router.navigate({ to: '/transactions/drafts' });
  leave();
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('Leave and lose these changes?');
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  // Contains and not equals: the entry was stored before, so its address may carry a draft
  // parameter.
  expect(address()).toContain(JOURNAL_PATH);
  await expect.element(narration()).toHaveValue('Rent for May');
  leave();
  await page.getByRole('button', { name: 'Leave' }).click();
  await expect.poll(() => address()).toBe('/transactions/drafts');
});

test('an entry that could not be kept is kept later, though its user has begun another one in its place', async () => {
  const { router } = await open();
  await narration().fill('Rent');
  // A first version must be stored before the books begin to refuse, so that the later text has an
  // existing draft to go into.
  await expect.poll(stored).toHaveLength(1);
  books.refuses = 507;
  await narration().fill('Rent for May');
  await userEvent.keyboard('{F7}');
  await expect.element(page.getByText('Keep it open until it is saved.').first()).toBeInTheDocument();
  await router.navigate({ to: JOURNAL_PATH });
  await expect.element(narration()).toHaveValue('');
  books.refuses = 0;
  // Exactly one draft with the new text: the late attempt wrote over the earlier "Rent" and made
  // no second draft, and the empty entry now on screen added none.
  await expect.poll(stored).toEqual([{ narration: 'Rent for May', amount: '' }]);
});

test('whoever goes to Drafts while his entry is being held gets there', async () => {
  const { router, address } = await open();
  let goOn = () => {};
  // The function given to a Promise runs at once, so goOn is already the real resolver before any
  // request can wait for it.
  const answered = new Promise<void>(resolve => {
    goOn = resolve;
  });
  const asked = vi.fn();
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    if (init?.method === 'PUT') {
      asked();
      await answered;
    }
    return books.fetch(url, init);
  });
  await narration().fill('Rent');
  await userEvent.keyboard('{F7}');
  // The PUT must be under way before the user leaves; otherwise the navigation would come before
  // the hold and the overlap wouldn't be tested.
  await expect.poll(() => asked.mock.calls.length).toBeGreaterThan(0);
  void router.navigate({ to: '/transactions/drafts' });
  goOn();
  await expect.element(page.getByRole('gridcell', { name: 'New journal entry' })).toBeVisible();
  // When the hold finishes late, it must not pull the user back to a fresh journal entry.
  expect(address()).toBe('/transactions/drafts');
});

test('the question about an entry that could not be kept closes once it is, and its user goes where he meant to', async () => {
  const { router, address } = await open();
  books.refuses = 507;
  await narration().fill('Rent');
  void router.navigate({ to: '/transactions/drafts' });
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('Leave and lose these changes?');
  const failure = page.getByText('Keep it open until it is saved.').first();
  await expect.element(failure).toBeInTheDocument();
  // He types for the next screen, and the Enter behind that is no answer.
  await userEvent.keyboard('{Pause}urea{Enter}');
  // The question is still open after the typed letters and the Enter, so that Enter pressed
  // neither of its buttons.
  await expect.element(page.getByRole('alertdialog')).toBeVisible();
  books.refuses = 0;
  // The entry is stored whenever the tab may close, and not only some seconds after a failure.
  window.dispatchEvent(new Event('beforeunload'));
  await expect.element(failure).not.toBeInTheDocument();
  // Nobody has answered the question. The navigation that was waiting goes on by itself as soon as
  // the entry is stored.
  await expect.poll(() => address()).toBe('/transactions/drafts');
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  await expect.element(page.getByRole('gridcell', { name: 'New journal entry' })).toBeVisible();
});

test('what is typed stays when older books take the place of those that had its draft', async () => {
  const { router } = await open();
  const entry = { narration: 'Rent of the godown', amount: '' };
  await narration().fill(entry.narration);
  await expect.poll(stored).toEqual([entry]);
  books.replace();
  recoverEntries();
  await expect.element(page.getByText("This entry isn't in them yet: save it.").first()).toBeVisible();
  await expect.element(narration()).toHaveValue(entry.narration);
  // Looks for the entry among the drafts and not for an exact list, so other drafts in the
  // replaced books make no difference.
  expect(stored()).toContainEqual(entry);

  // Its clerk has left it, to make this computer the main device.
  await router.navigate({ to: '/transactions/drafts' });
  await expect.element(page.getByRole('gridcell', { name: 'New journal entry' }).first()).toBeVisible();
  // The second replacement happens while the entry is off the screen, so the message speaks of
  // Drafts and not of saving the open entry.
  books.replace();
  recoverEntries();
  await expect
    .element(page.getByText("What wasn't saved yet is kept in Drafts (1 Z).").first())
    .toBeVisible();
  router.history.back();
  await expect.element(narration()).toHaveValue(entry.narration);
});

test('a draft that another window has taken goes on as a new one', async () => {
  books.add(FIRST);
  const { address } = await open(`${JOURNAL_PATH}?draft=${FIRST}`);
  await expect.element(narration()).toHaveValue(FIRST);
  // Puts the same id in the store again at revision 7, as if another window had written it after
  // this screen read it. The next text typed here then meets a revision it doesn't know.
  books.add(FIRST, { revision: 7 });
  await narration().fill('Mine');
  // Until it has the focus, an urgent toast is read out from another place.
  const keep = { name: 'Keep as a new draft', includeHidden: true };
  await page.getByRole('button', keep).click();
  // Both remain: the other window's draft under FIRST and this window's text under an id of its
  // own, which the address then takes over.
  await expect.poll(() => books.drafts.size).toBe(2);
  await expect.poll(() => address()).toMatch(/\?draft=/);
  expect(address()).not.toContain(FIRST);
});

test('an entry whose draft was deleted elsewhere is refused with the way to save it all the same', async () => {
  const refusal = { message: 'This entry was already saved.', code: 'DRAFT_GONE' };
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    // Takes the draft id out of the POST's address and looks it up in the store. A POST that names
    // no draft gives an empty string, which isn't found either, so it is refused as well.
    const isGone =
      init?.method === 'POST' && !books.drafts.has(/finishes_draft=(\w{15})/.exec(url)?.[1] ?? '');
    return isGone ? Response.json(refusal, { status: 409 }) : books.fetch(url, init);
  });
  const { address } = await open();
  await narration().fill('Rent');
  await expect.poll(() => books.drafts.size).toBe(1);
  await expect.poll(() => address()).toMatch(/\?draft=/);
  // Empties the store behind the screen's back, as a deletion on another computer would. The
  // screen still believes in its draft and names it when it saves.
  books.drafts.clear();
  await userEvent.keyboard('{F3}');
  await expect.element(page.getByRole('status').first()).toHaveTextContent('This entry was already saved.');
  await page.getByRole('button', { name: 'Keep as a new draft', includeHidden: true }).click();
  await expect.poll(() => books.drafts.size).toBe(1);
  await narration().click();
  await userEvent.keyboard('{F3}');
  // The draft kept anew has an id the store knows, so this second F3 isn't refused, and the
  // emptied field shows that the save went through.
  await expect.element(narration()).toHaveValue('');
});

test('what somebody types on another device is opened or deleted only after a question that says so', async () => {
  // Gives the current local clock time without a zone. At UTC+5:30 the offset is -330 minutes, so
  // 09:00 UTC becomes 14:30, and the cut at 19 characters drops the milliseconds and the Z.
  const updated = new Date(Date.now() - new Date().getTimezoneOffset() * 60_000).toISOString().slice(0, 19);
  books.add(FIRST, { updated, typist: { name: 'Ravi', device: 'Counter', device_id: 'd1' } });
  const { address } = await open('/transactions/drafts');
  const typist = page.getByRole('gridcell', { name: 'Ravi on Counter' });
  await userEvent.dblClick(typist);
  await expect
    .element(page.getByRole('alertdialog'))
    .toHaveTextContent('Ravi on Counter is typing this entry.');
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  expect(address()).toContain('/transactions/drafts');
  // A single click moves to the draft's row without opening it, so that the delete keys work on
  // that draft.
  await userEvent.click(typist);
  await userEvent.keyboard('{Control>}{Delete}{/Control}');
  await expect
    .element(page.getByRole('dialog'))
    .toHaveTextContent('Ravi on Counter is typing it at this moment.');
});

// Against this computer, d1 named Counter, the id decides where there is one: d2 is elsewhere
// despite the same name, and d1 is here despite another. With an empty id the name decides. A
// draft put aside doesn't count as being typed, wherever that was done.
test.each([
  ['another computer of the same name', { device: 'Counter', device_id: 'd2' }, true],
  ['this one under its earlier name', { device: 'Old counter', device_id: 'd1' }, false],
  ['this one, told by name alone', { device: 'Counter', device_id: '' }, false],
  ['another computer, and put aside there', { device: 'Office', device_id: 'd2', aside: true }, false],
])('a draft typed on %s', (_, device, isElsewhere) => {
  books.add(FIRST, { updated: '2026-05-01 09:05:00', typist: { name: 'Ravi', ...device } });
  // Months count from 0, so 4 is May. This is 09:06, one minute after the draft's last change,
  // recent enough for the first case to count as still being typed.
  const soon = new Date(2026, 4, 1, 9, 6).getTime();
  const typed = [...books.drafts.values()].map(draft =>
    isTypedElsewhere(draft, { id: 'd1', label: 'Counter' }, soon),
  );
  expect(typed).toEqual([isElsewhere]);
});

test('whoever types on after a save without an answer is not offered to keep it as a second entry', async () => {
  // Plays a save that reached the books while its answer got lost: the draft is gone, as after a
  // real save, but the screen sees only a 502.
  const lost = () => {
    books.drafts.clear();
    return new Response(null, { status: 502 });
  };
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) =>
    init?.method === 'POST' ? lost() : books.fetch(url, init),
  );
  await open();
  await narration().fill('Rent');
  await userEvent.keyboard('{F3}');
  await expect.element(page.getByRole('status').first()).toHaveTextContent('Request failed (502)');
  await narration().fill('Rent for May');
  await expect.poll(() => document.body.textContent).toContain('Look for it in the voucher list');
  // The voucher may already be in the books, so keeping the text as a new draft could lead to the
  // same entry being saved twice. The user is sent to look for it first.
  expect(document.body.textContent).not.toContain('Keep as a new draft');
});

// Each row gives what to prepare, the sentence shown and the address at the end. A draft that
// can't be found is dropped from the address; one of another family exists but can't be read here,
// and its address stays.
test.each([
  ['gone', () => undefined, 'That draft is no longer in Drafts; it was saved or deleted.', JOURNAL_PATH],
  [
    'gone with the books of an earlier main device',
    () => {
      books.missing = new Refusal(404, 'That draft is not in these books.', DRAFT_MAY_BE_LOST);
    },
    'That draft is not in these books.',
    JOURNAL_PATH,
  ],
  [
    'of another screen',
    () => books.add(FIRST, { family: 'bill' }),
    'This draft could not be read here.',
    `${JOURNAL_PATH}?draft=${FIRST}`,
  ],
])('a draft that is %s', async (_, prepare, sentence, end) => {
  // Must come before the screen opens, since the draft named in the address is looked for as part
  // of opening.
  prepare();
  const { address } = await open(`${JOURNAL_PATH}?draft=${FIRST}`);
  await expect.element(page.getByRole('alert')).toHaveTextContent(sentence);
  await expect.poll(() => address()).toBe(end);
});

test('a draft that another tab is typing is not opened twice', async () => {
  books.add(FIRST);
  // A second channel object of the same name plays the other tab. A BroadcastChannel delivers to
  // the other objects of its name, even within one page, but not to the sender.
  const other = new BroadcastChannel('zarvo-entry-drafts');
  const have = { type: 'have', from: 'other', ids: [FIRST], tab: undefined };
  other.addEventListener('message', ({ data }) => data.type === 'hello' && other.postMessage(have));
  // Announced at once as well as in reply to a hello, so it doesn't matter whether the app's side
  // began listening before or after this channel was made.
  other.postMessage(have);
  // The other tab must be known before the screen opens, or the draft would simply be taken up
  // here.
  await expect.poll(() => getDraftPresence().elsewhere(FIRST)).not.toBeNull();
  const { address } = await open(`${JOURNAL_PATH}?draft=${FIRST}`);
  await expect
    .element(page.getByText('That draft is open in another tab, so a new entry starts here.'))
    .toBeVisible();
  await expect.element(narration()).toHaveValue('');
  expect(address()).toBe(JOURNAL_PATH);
  // The record of who has which draft lives outside the rendered screen. Without this farewell,
  // later tests that open FIRST could still find it taken.
  other.postMessage({ type: 'bye', from: 'other' });
  other.close();
});

test('the Drafts page finds, opens and deletes drafts', async () => {
  books.add(FIRST, { party: 'Rama', family: 'bill', kind: 'SIN', amount: 100 });
  books.add(SECOND, { party: 'Sita', amount: 0.5 });
  const { address } = await open('/transactions/drafts');
  const grid = page.getByRole('grid');
  await expect.element(page.getByText('2 drafts')).toBeVisible();
  // The sum of both drafts, 100 and 0.5, shown with two decimals.
  await expect.element(page.getByText('100.50')).toBeVisible();

  // Neither party is called that: the word is found in the title "New sale", which the kind SIN
  // gives.
  await page.getByLabelText('Find').fill('sale');
  await expect.element(page.getByText('1 draft', { exact: true })).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await expect.element(grid).toHaveFocus();
  await userEvent.keyboard('{Control>}{Delete}{/Control}');
  await expect
    .element(page.getByRole('dialog'))
    .toHaveTextContent('New sale · Rama · ₹100.00. It was never saved');
  // Tab moves on from the button that has focus when the question opens, so a bare Enter wouldn't
  // have deleted the draft.
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(page.getByText('Draft deleted')).toBeVisible();
  await expect.element(grid).toHaveFocus();
  await expect.element(page.getByText('No draft matches these choices.')).toBeVisible();

  await page.getByLabelText('Find').fill('');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Sita')).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await expect.element(narration()).toHaveValue(SECOND);
  expect(address()).toBe(`${JOURNAL_PATH}?draft=${SECOND}`);
});

// The first column is both the name of the test and the title expected. Rows that give no family
// rely on the one books.add fills in, and the time expected for every row is likewise the store's
// own default.
test.each([
  ['New sale', { family: 'bill', kind: 'SIN' }],
  ['Edit sales return', { family: 'bill', kind: 'SR', document_id: 'x' }],
  ['New multi-book sale', { family: 'bill', kind: 'SIN', opener: { path: '/a/new-multi/k', search: {} } }],
  ['New other purchase', { family: 'note', kind: 'OPN' }],
  ['New receipt', { kind: 'receipt' }],
  ['New credit note issued (non GST)', { kind: 'CNI' }],
] as const)('%s', (title, fields) => {
  books.add(FIRST, fields);
  const [draft] = books.drafts.values();
  // Were there no draft, the left side would be undefined and the comparison would fail, so the
  // guard can't hide an empty store.
  expect(draft && [draftTitle(draft), draftTime(draft.updated)]).toEqual([title, '01-05-2026 09:05']);
});
