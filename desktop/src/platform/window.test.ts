/*
 * Tests the window in a running browser, with a strip and two tabs that all tests share. beforeAll
 * opens them once; after that the tests act from both sides, through the views as the desktop
 * process does and through the browser's page, keyboard and protocol sessions as a user or the
 * system would. Because the window is shared, the order of the tests counts: several put tab 'one'
 * back in its place for the next, and the two that crash a process stand last.
 */
import { once } from 'node:events';
import { readFile } from 'node:fs/promises';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { BROWSER_WAIT_MS, openTestWindow, type TestWindow } from '../../testing/open-window';
import { type PageView, STRIP_VIEW } from './platform';

/**
 * The counters are globals, so evaluate() can read them, and they begin anew with each document. A
 * keydown that was already taken is left out of 'keys'. The ids serve as globals too: 'field' in a
 * script is the input.
 */
const HTML = `<!doctype html><title>Page</title>
<input id="field" autofocus>
<a id="link" href="/linked">Link</a>
<a id="outside" href="https://outside.invalid/">Outside</a>
<script>
  window.keys = [];
  window.addEventListener('keydown', event => event.defaultPrevented || keys.push(event.key));
  window.pops = 0;
  window.addEventListener('popstate', () => pops++);
</script>`;

let open: TestWindow;
let strip: PageView;
let one: PageView;
let two: PageView;

beforeAll(async () => {
  open = await openTestWindow(HTML, {
    bridge: { zarvo: ['hello', 'fail', 'onNews'] },
    keys: [{ id: 'new', key: 't', command: true }],
    // Sends back what it was given, so a page's result shows in whose name its call arrived.
    request: async (viewId, channel, args) => {
      if (channel === 'zarvo.fail') throw new Error('This tab is no longer open');
      return { viewId, channel, args };
    },
  });
  strip = open.window.createView(STRIP_VIEW);
  one = open.window.createView('one');
  two = open.window.createView('two');
  // The query marks the strip's address, by which a later test sees that the strip has come back
  // to its own page.
  await Promise.all([strip.load('/?strip'), one.load('/one'), two.load('/two')]);
  show('one');
}, BROWSER_WAIT_MS);

// If opening failed, there is no window to close, and the first error should be the one that
// shows.
afterAll(() => open?.close(), BROWSER_WAIT_MS);

function show(id: string): void {
  open.window.layout({ barHeight: 30, shown: id, stripVisible: true, fullScreen: false });
}

test('each tab calls the bridge in its own name', async () => {
  // A sign outside ASCII, a nested list and a null show that arguments cross over unchanged.
  const call = 'zarvo.hello("₹", { a: [1, null] })';
  expect(await Promise.all([one.evaluate(call), two.evaluate(call)])).toEqual(
    ['one', 'two'].map(viewId => ({ viewId, channel: 'zarvo.hello', args: ['₹', { a: [1, null] }] })),
  );
  expect(await one.evaluate('zarvo.fail().catch(error => error.message)')).toBe('This tab is no longer open');
});

test('a push reaches the listeners of one tab until they are removed', async () => {
  // The 0 at the end gives the evaluation a plain value to return instead of the function in
  // 'stop'.
  const listen = 'window.news = []; window.stop = zarvo.onNews(value => news.push(value)); 0';
  await Promise.all([one.evaluate(listen), two.evaluate(listen)]);
  // A push travels inside a script expression, so this text has characters that could break one: a
  // closing tag and a line separator.
  one.send('zarvo.onNews', { text: '</script>\u2028' });
  // Removes the listener first and then reads the list, which by now holds the one push.
  expect(await one.evaluate('stop(), news')).toEqual([{ text: '</script>\u2028' }]);
  one.send('zarvo.onNews', 'late');
  expect(await one.evaluate('news.length')).toBe(1);
  expect(await two.evaluate('news')).toEqual([]);
});

test('a frame inside a page finds neither the bridge nor a way to the desktop process', async () => {
  // The inner frame has the same origin, so the outer page may look into it; a bridge or any
  // leftover name that begins with 'zarvo' would show.
  const inner = `(async () => {
    const frame = document.createElement('iframe');
    frame.src = '/inner';
    const loaded = new Promise(resolve => frame.addEventListener('load', resolve));
    document.body.append(frame);
    await loaded;
    return [typeof frame.contentWindow.zarvo, Object.keys(frame.contentWindow).filter(name => /^zarvo/.test(name))];
  })()`;
  expect(await two.evaluate(inner)).toEqual(['undefined', []]);
});

test('the window takes its keys before the page, and the browser gets none of its own', async () => {
  await open.frame('one').locator('#field').click();
  await one.evaluate('keys.length = 0');
  // Listens before the key is pressed, or the event could pass unheard.
  const pressed = once(open.window, 'key');
  await open.screen.keyboard.press('Control+t');
  expect(await pressed).toEqual(['new', 'one']);
  for (const key of ['F5', 'Control+p', 'x']) await open.screen.keyboard.press(key);
  // Ctrl+T is missing because the window took it. Had F5 reloaded the page, the list would have
  // begun anew without it. Control itself is filtered out, as its own keydown reaches the page
  // too.
  expect(await one.evaluate('keys.filter(key => key !== "Control")')).toEqual(['F5', 'p', 'x']);
  expect(await one.evaluate('field.value')).toBe('x');
});

test('with a Telugu keyboard on, Ctrl goes by the place of a key', async () => {
  const input = await open.screen.context().newCDPSession(open.screen);
  // Sends a key whose sign and place differ: for place 'A' the code is 'KeyA' and the virtual key
  // 65, while 'key' holds the Telugu sign. Modifier 2 is Ctrl in the protocol.
  const press = (key: string, place: string) =>
    input.send('Input.dispatchKeyEvent', {
      type: 'rawKeyDown',
      modifiers: 2,
      key,
      code: `Key${place}`,
      windowsVirtualKeyCode: place.charCodeAt(0),
    });
  const field = open.frame('one').locator('#field');
  await field.fill('typed before');
  await press('ో', 'A');
  // Ctrl with the key at A has selected the whole text, so this one letter replaces 'typed
  // before'.
  await open.screen.keyboard.type('x');
  expect(await field.inputValue()).toBe('x');
  const pressed = once(open.window, 'key');
  await press('త', 'T');
  expect(await pressed).toEqual(['new', 'one']);
});

test('each tab goes back and forward in a history of its own, also after a reload', async () => {
  for (const view of [one, two]) {
    // With the first address this makes three entries, so one step back lands on '/second' with
    // its state, and the length stays 3.
    await view.evaluate(`history.pushState({ at: 2 }, '', '/second'); history.pushState(null, '', '/third')`);
  }
  const back = once(one, 'navigated');
  one.go(-1);
  expect(await back).toEqual(['/second']);
  expect(await one.evaluate('[pops, history.state, history.length]')).toEqual([1, { at: 2 }, 3]);
  // The other tab has heard no popstate and is still at its own last entry.
  expect(await two.evaluate('[pops, location.pathname]')).toEqual([0, '/third']);

  // The load puts a new frame in place of the old one, and the step forward to '/third' has to
  // survive that.
  await one.load('/second');
  const further = once(one, 'navigated');
  one.go(1);
  expect(await further).toEqual(['/third']);
});

test('a page that changes its address is the same page; one that another takes the place of loads', async () => {
  const loads: boolean[] = [];
  one.on('loading', loading => loads.push(loading));
  const moved = once(one, 'navigated');
  await one.evaluate(`history.replaceState(null, '', '/one?x'); location.hash = 'part'`);
  await moved;
  const another = once(one, 'domReady');
  await one.evaluate(`location.assign('/linked'); 0`);
  await another;
  await expect.poll(() => loads.at(-1)).toBe(false);
  // One pair, from the change to '/linked' alone; the new query and fragment before it must add
  // nothing.
  expect(loads).toEqual([true, false]);
  await one.load('/one');
});

test('tabs share what they store for good and nothing of a session', async () => {
  await one.evaluate(`sessionStorage.setItem('day', 'one'); localStorage.setItem('theme', 'dark')`);
  // Both tabs have the same origin, so the browser's own rules alone would not keep their session
  // values apart in one window.
  expect(await two.evaluate(`[sessionStorage.getItem('day'), localStorage.getItem('theme')]`)).toEqual([
    null,
    'dark',
  ]);
  await one.load('/one');
  // The session value belongs to the tab and not to the frame, which the load has just replaced.
  expect(await one.evaluate(`sessionStorage.getItem('day')`)).toBe('one');
});

test('a tab that is not shown is hidden to its page', async () => {
  const state = `document.visibilityState`;
  await two.evaluate(
    `window.changes = []; document.addEventListener('visibilitychange', () => changes.push(${state}))`,
  );
  show('two');
  expect(await Promise.all([one, two].map(view => view.evaluate(state)))).toEqual(['hidden', 'visible']);
  show('one');
  expect(await two.evaluate('changes')).toEqual(['visible', 'hidden']);
});

test('nothing that a page opens becomes a browser window, and no other site takes its place', async () => {
  const page = open.frame('one');
  const asked: string[] = [];
  one.on('openWindow', url => asked.push(url));
  // These three ways would each open a tab or window in a browser; here they arrive as
  // 'openWindow' with the full address.
  await page.locator('#link').click({ modifiers: ['Control'] });
  await page.locator('#link').click({ button: 'middle' });
  await one.evaluate(`window.open('https://outside.invalid/report')`);
  // A plain click would lead the tab itself to the other site. It adds no entry to the list, and
  // the tab stays at '/one'.
  await page.locator('#outside').click();
  const linked = 'http://app.localhost/linked';
  await expect.poll(() => asked).toEqual([linked, linked, 'https://outside.invalid/report']);
  expect(await one.evaluate('location.pathname')).toBe('/one');
  expect(open.screen.context().pages()).toHaveLength(1);
});

test('a question lies above the tabs and gives the keys back', async () => {
  await open.frame('one').locator('#field').fill('');
  const question = { message: 'Close this tab?', buttons: ['Cancel', 'Continue'], defaultId: 0, cancelId: 0 };
  // Waits for the dialog before the first key, which would otherwise go to the tab below.
  const answer = async (...keys: string[]): Promise<number> => {
    const answered = open.window.ask(question);
    await open.screen.getByRole('alertdialog', { name: question.message }).waitFor();
    for (const key of keys) await open.screen.keyboard.press(key);
    return answered;
  };
  // Enter takes the default button 0, Tab moves on to button 1, and Escape gives the cancelId,
  // which is 0 as well.
  expect(await answer('Enter')).toBe(0);
  expect(await answer('Tab', 'Enter')).toBe(1);
  expect(await answer('Escape')).toBe(0);
  await expect.poll(() => one.evaluate('document.hasFocus()')).toBe(true);
  await open.screen.keyboard.press('y');
  expect(await one.evaluate('field.value')).toBe('y');

  // A page that has just loaded puts the focus where its work begins.
  const answered = open.window.ask(question);
  await open.screen.getByRole('alertdialog').waitFor();
  // The page reaches for the focus while the question is open. It must not keep it, so the Enter
  // that follows still answers the question.
  await one.evaluate('field.blur(), window.focus(), field.focus()');
  await expect.poll(() => one.evaluate('document.hasFocus()')).toBe(false);
  await open.screen.keyboard.press('Enter');
  expect(await answered).toBe(0);
  await expect.poll(() => one.evaluate('document.hasFocus()')).toBe(true);
});

test('a tab that is shown again has its keys where they were, also where the field is gone by then', async () => {
  await one.evaluate(`
    const list = document.createElement('div');
    list.tabIndex = 0;
    list.id = 'list';
    const cell = list.appendChild(document.createElement('input'));
    // This field goes once it is left, as that of a cell does when its text is taken.
    cell.addEventListener('blur', () => queueMicrotask(() => cell.remove()));
    document.body.append(list);
    cell.focus();
  `);
  show('two');
  two.focus();
  await expect.poll(() => two.evaluate('document.hasFocus()')).toBe(true);
  show('one');
  one.focus();
  // The cell removed itself when it lost the focus, so the keys go to the list that held it.
  await expect.poll(() => one.evaluate('document.activeElement.id')).toBe('list');
  await one.evaluate('list.remove(), field.focus()');
});

test('a tab has its keys again after another one that took its time, and whose late lists take none', async () => {
  await one.evaluate('field.focus()');
  await expect.poll(() => one.evaluate('document.hasFocus()')).toBe(true);
  // The new tab is still opening: the field has lost the keys, and its frame hasn't yet.
  await one.evaluate('field.blur()');
  // The field was left a while before the tab is hidden, and must still be the place to which the
  // keys return.
  await one.evaluate('new Promise(resolve => setTimeout(resolve, 150))');
  show('two');
  two.focus();
  await expect.poll(() => two.evaluate('document.hasFocus()')).toBe(true);
  show('one');
  one.focus();
  await expect.poll(() => one.evaluate('document.activeElement.id')).toBe('field');
  // The hidden tab focuses a field of its own late; the shown one has to keep the keys.
  await two.evaluate('field.focus()');
  // Gives false until the document has the focus, so the poll ends only when both the tab and its
  // field have it.
  await expect.poll(() => one.evaluate('document.hasFocus() && document.activeElement.id')).toBe('field');
  expect(await two.evaluate('document.hasFocus()')).toBe(false);
});

test('a saved file holds the bytes given', async () => {
  const path = await open.window.saveFile('Day book.csv', Buffer.from('a,₹\n'), 'text/csv');
  expect(path).toMatch(/Day book\.csv$/);
  // The rupee sign takes three bytes in UTF-8, so text written in another encoding would not read
  // back the same.
  expect(await readFile(path ?? '', 'utf8')).toBe('a,₹\n');
});

test('a minimised window comes back to the front', async () => {
  const session = await open.screen.context().newCDPSession(open.screen);
  const { windowId } = await session.send('Browser.getWindowForTarget');
  const state = async () => (await session.send('Browser.getWindowBounds', { windowId })).bounds.windowState;
  await session.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'minimized' } });
  expect(await state()).toBe('minimized');
  await open.window.toFront();
  // Read without a poll: toFront() may resolve only when the window is restored.
  expect(await state()).toBe('normal');
});

test('full screen is told, and so is the pointer there', async () => {
  const told = once(open.window, 'fullScreen');
  await open.window.setFullScreen(true);
  expect(await told).toEqual([true]);
  open.window.layout({ barHeight: 30, shown: 'one', stripVisible: false, fullScreen: true });
  const heights: (number | null)[] = [];
  open.window.on('pointer', y => heights.push(y));
  await vi.waitFor(async () => {
    // The page takes the whole window a moment after it was told to.
    await open.screen.mouse.move(200, 50);
    // Going to 50 first makes this a movement on every attempt, also when the pointer was already
    // at 2. The heights told count from the top of the window.
    await open.screen.mouse.move(200, 2);
    expect(heights).toContain(2);
  }, 10_000);
  const left = once(open.window, 'fullScreen');
  await open.window.setFullScreen(false);
  expect(await left).toEqual([false]);
  // Leaves the bar, the strip and tab 'one' as the following tests expect them.
  show('one');
});

test('a page prints through the dialog and leaves nothing in the window', async () => {
  await open.window.printWithDialog('<!doctype html><p>Day book', 'report');
  // The frame that was printed may go a little after the call has ended, hence the poll.
  await expect.poll(() => open.screen.locator('iframe.print').count()).toBe(0);
});

test('closing the window is a question to the desktop process', async () => {
  const asked = once(open.window, 'closeRequested');
  const session = await open.screen.context().newCDPSession(open.screen);
  // The protocol's close request takes the way of a user closing the window, and the listener is
  // already waiting for the event it causes.
  await Promise.all([asked, session.send('Page.close')]);
  // Nobody has answered the question, so the tab must still be alive and able to run a script.
  expect(await one.evaluate('1 + 1')).toBe(2);
});

test('after their process has died, the strip comes back by itself and a tab when it is loaded', async () => {
  // Both listeners stand before the crash: the tabs share a process, so ending that of 'one' takes
  // 'two' with it.
  const gone = Promise.all([once(one, 'gone'), once(two, 'gone')]);
  const revived = once(strip, 'domReady');
  const session = await open.screen.context().newCDPSession(open.screen.frame('one') ?? open.screen);
  // The process that should answer is the one that ends, so the command isn't awaited and its
  // failure is ignored.
  session.send('Page.crash').catch(() => undefined);
  await gone;
  await revived;
  // The test loads nothing into the strip itself; its query shows that it was opened again at its
  // own address.
  expect(await strip.evaluate('location.search')).toBe('?strip');
  await one.load('/one');
  expect(await one.evaluate('zarvo.hello()')).toMatchObject({ viewId: 'one' });
});

test('after its own page has died, the window is there again with its strip and its look', async () => {
  open.window.setColours('#101010', '#ffffff');
  const gone = once(one, 'gone');
  const revived = once(strip, 'domReady');
  // This session belongs to the window's own page, which holds the frames, and not to a tab as in
  // the test before.
  const session = await open.screen.context().newCDPSession(open.screen);
  session.send('Page.crash').catch(() => undefined);
  await Promise.all([gone, revived]);
  await one.load('/one');
  // The bridge still answers under the name 'one', so the new frame is tied to the same view as
  // before.
  expect(await one.evaluate('zarvo.hello()')).toMatchObject({ viewId: 'one' });
});
