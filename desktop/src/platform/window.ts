/*
 * Drives a single browser window over the DevTools protocol. The window's own page, reached
 * through the host, holds a frame for each view. Commands such as layout, title and colours are
 * kept in fields and posted to that page, so that they can be replayed after it crashes. Messages
 * come back from two sides, the window's own page and the views, and end as events such as key,
 * focus and pointer, or as answers to requests. The listeners are set in the constructor, before
 * the page is opened, so that nothing it reports while loading is missed.
 */
import { EventEmitter } from 'node:events';
import { setTimeout as pause } from 'node:timers/promises';
import { messageOf } from '@zarvo/values/message-of';
import type { Protocol } from 'devtools-protocol';
import type { Browser } from './browser';
import { FileSaving } from './file-saving';
import { Host } from './host';
import type { HostMessage, SharedMessage, ViewMessage } from './page/messages';
import { answerPageRequests } from './page-requests';
import { bindingName, installPageScript, type PageScripts } from './page-script';
import {
  type AppWindow,
  type PageView,
  type PrintKind,
  type Question,
  STRIP_VIEW,
  type WindowEvents,
  type WindowLayout,
  type WindowOptions,
} from './platform';
import { PrintDialog } from './print-dialog';
import type { ProtocolSession } from './protocol';
import { BrowserView, type ViewWindow } from './view';
import { READ_LOOK, type WindowLook } from './window-look';

/** The pause between two deaths of the strip, so that a page that dies at once doesn't keep the computer busy. */
const STRIP_PAUSE_MS = 1_000;

/**
 * What pages may do without a question. Without the first three, a page's request to its engine on this computer raises
 * one.
 */
const PERMISSIONS = [
  ...['loopback-network', 'local-network', 'local-network-access'],
  ...['notifications', 'clipboard-read', 'clipboard-write'],
];

export interface BrowserWindowOptions extends WindowOptions {
  /** The window's own page: the browser has its address, and it is there already or still to come. */
  host: { url: string; page: string };
  /**
   * Two scripts for two places: `host` goes into the window's own page, `view` into the page of a
   * view.
   */
  scripts: PageScripts;
  /** Takes the look that the next window begins with. */
  keepLook(look: WindowLook): void;
  /**
   * The browser is told of this folder in either mode, but its download behaviour is 'allow' only
   * when headless.
   */
  downloads: string;
  headless: boolean;
}

/** The browser's app window: one page that holds the strip and the tabs as frames. */
export class BrowserWindow extends EventEmitter<WindowEvents> implements AppWindow, ViewWindow {
  readonly pageOrigin: string;
  readonly drawsButtonsOverStrip = false;
  readonly #browser: Browser;
  readonly #host: Host;
  readonly #options: BrowserWindowOptions;
  readonly #saving: FileSaving;
  readonly #printing: PrintDialog;
  /**
   * By view id. Layouts and changes of full screen go through this map, so a view must leave it
   * together with its frame.
   */
  readonly #views = new Map<string, BrowserView>();
  #title = '';
  /**
   * Gathers what `#paint` was given so far: a later look overrides single entries and leaves the
   * others.
   */
  #look: WindowLook = {};
  /**
   * The last layout, kept for two uses: a replay after a crash, and telling whether a view that
   * takes the focus is shown.
   */
  #layout: WindowLayout = { barHeight: 0, shown: '', stripVisible: true, fullScreen: false };
  #isFullScreen = false;
  #hasFocus = false;
  /**
   * The view that last reported the pointer in full screen; null stands for the window's own page,
   * and for no report yet.
   */
  #pointerView: string | null = null;
  #isClosing = false;
  #developerTools: string | null = null;
  /**
   * Zero lies so far back that the first death of the strip is mended without a pause.
   */
  #stripRevivedAt = 0;

  /**
   * The constructor can't wait, so the waiting is done here: for the first page, then for a
   * session on it, and after the construction for the page to open.
   */
  static async open(browser: Browser, options: BrowserWindowOptions): Promise<BrowserWindow> {
    const targetId = await browser.firstPage;
    const host = new Host(browser, await browser.attach(targetId), targetId, options.host.url);
    const window = new BrowserWindow(browser, host, options);
    await window.#open();
    return window;
  }

  private constructor(browser: Browser, host: Host, options: BrowserWindowOptions) {
    super();
    this.pageOrigin = options.pageOrigin;
    this.#browser = browser;
    this.#host = host;
    this.#options = options;
    this.#saving = new FileSaving(browser.session, host);
    this.#printing = new PrintDialog(host);

    // 'closed' follows the end of the browser, however that came about, not the call of `close`.
    browser.ended.then(() => this.emit('closed'));
    browser.session.on('Target.targetCreated', ({ targetInfo }) => this.#targetCreated(targetInfo));
    host.session.on('Runtime.bindingCalled', event => this.#hostMessage(JSON.parse(event.payload)));
    host.session.on('Inspector.targetCrashed', () => this.#restore());
    let isNavigating = false;
    // Frames of views raise these two events as well, so both listeners compare the id with the
    // window's own page. A tab that starts loading leaves the flag false, and one that finishes
    // while the window's page still navigates leaves it true.
    host.session.on('Page.frameStartedNavigating', ({ frameId }) => {
      isNavigating ||= frameId === host.targetId;
    });
    host.session.on('Page.frameStoppedLoading', ({ frameId }) => {
      isNavigating &&= frameId !== host.targetId;
    });
    host.session.on('Page.javascriptDialogOpening', ({ type }) => {
      if (type !== 'beforeunload') return;
      // The page may go only once `close` has set the flag. Until then the question is refused and
      // the page stays, while `closeRequested` lets the listener decide and call `close` itself.
      host.session.post('Page.handleJavaScriptDialog', { accept: this.#isClosing });
      // Reloading the window's page raises the same question, but nobody wants the window closed then.
      if (!isNavigating && !this.#isClosing) this.emit('closeRequested');
    });
  }

  async #open(): Promise<void> {
    const { session } = this.#browser;
    const { host, scripts, keys, downloads, headless } = this.#options;
    for (const name of PERMISSIONS) {
      // The permissions belong to the origin of the window's own page, so a path in its address
      // makes no difference.
      session.post('Browser.setPermission', {
        permission: { name },
        setting: 'granted',
        origin: new URL(host.url).origin,
      });
    }
    session.post('Browser.setDownloadBehavior', {
      behavior: headless ? 'allow' : 'default',
      downloadPath: downloads,
      eventsEnabled: true,
    });
    await Promise.all([
      answerPageRequests(session, host, this.#options, id => this.#host.isFrame(id)),
      this.#host.open(scripts.host, keys),
    ]);
  }

  createView(id: string): PageView {
    const view = new BrowserView(id, this);
    this.#views.set(id, view);
    // Only the strip is brought back from here; for another view this class does nothing on
    // 'gone'.
    if (id === STRIP_VIEW) view.on('gone', () => this.#reviveStrip(view));
    return view;
  }

  /**
   * The strip counts as shown whatever the layout says. With `shown` as "a", the strip and "a" are
   * shown and a view "b" is hidden.
   */
  layout(layout: WindowLayout): void {
    this.#layout = layout;
    this.#host.post('layout', layout);
    for (const view of this.#views.values())
      view.setShown(view.id === STRIP_VIEW || view.id === layout.shown);
  }

  setTitle(title: string): void {
    this.#title = title;
    this.#host.post('setTitle', title);
  }

  setColours(background: string, foreground: string): void {
    // Two colours are painted at once, and the rest follows when the strip answers. Without a
    // strip, or when it fails to answer, these two are what remains, and no look is kept for the
    // next window.
    this.#paint({ '--band': background, color: foreground });
    // The strip's page has the new theme by now: it names its colours with every change. The window's own questions get
    // the rest of the theme.
    const theme = this.#views.get(STRIP_VIEW)?.evaluate(READ_LOOK);
    theme
      ?.then(look => {
        this.#paint(Object(look));
        // The bar height joins the kept copy alone, not `#look`: a height of 40 is kept as "40px".
        this.#options.keepLook({ ...this.#look, '--bar-height': `${this.#layout.barHeight}px` });
      })
      .catch(() => undefined);
  }

  #paint(look: WindowLook): void {
    Object.assign(this.#look, look);
    this.#host.post('setColours', this.#look);
  }

  /**
   * Rejects once the window is closing. A minimised window is set to normal first; any other
   * state, full screen included, is left as it is.
   */
  async toFront(): Promise<void> {
    if (this.#isClosing) throw new Error('The window is closing');
    const { windowId, bounds } = await this.#bounds();
    if (bounds.windowState === 'minimized') {
      await this.#browser.session.send('Browser.setWindowBounds', {
        windowId,
        bounds: { windowState: 'normal' },
      });
    }
    await this.#host.session.send('Page.bringToFront');
  }

  hasFocus(): boolean {
    return this.#hasFocus;
  }

  async setFullScreen(on: boolean): Promise<void> {
    const { windowId } = await this.#bounds();
    const bounds = { windowState: on ? ('fullscreen' as const) : ('normal' as const) };
    await this.#browser.session.send('Browser.setWindowBounds', { windowId, bounds });
    // The state is read back instead of taken from `on`, so the event tells what the window really
    // became.
    await this.#resized();
  }

  ask(question: Question): Promise<number> {
    return this.#host.call('ask', question);
  }

  saveFile(name: string, data: Buffer, type: string): Promise<string | null> {
    return this.#saving.save(name, data, type);
  }

  printWithDialog(html: string, kind: PrintKind): Promise<void> {
    return this.#printing.print(html, kind);
  }

  notify({ title, body }: { title: string; body: string }, clicked: () => void): void {
    // A failed call counts as not clicked, so the caller never hears of it.
    this.#host.call('notify', title, body).then(
      isClicked => isClicked && clicked(),
      () => undefined,
    );
  }

  openDeveloperTools(): void {
    const { session } = this.#browser;
    if (this.#developerTools) session.post('Target.closeTarget', { targetId: this.#developerTools });
    else session.post('Target.openDevTools', { targetId: this.#host.targetId });
  }

  async close(): Promise<void> {
    // The flag must be set before the browser is asked to close: the page's `beforeunload`
    // question is accepted only when it is.
    this.#isClosing = true;
    await this.#browser.close();
  }

  preparePage({ id }: BrowserView, session: ProtocolSession): void {
    const { scripts, bridge, keys, pageOrigin } = this.#options;
    const settings = { binding: bindingName(), viewId: id, pageOrigin, bridge, keys };
    installPageScript(session, scripts.view, settings).catch(() => undefined);
  }

  putFrame(view: BrowserView, url: string): void {
    this.#host.putFrame(view, view.id, url);
  }

  removeFrame(view: BrowserView): void {
    // Taken out of the map first, so that later layouts and pointer watching pass this view by.
    this.#views.delete(view.id);
    this.#host.removeFrame(view, view.id);
  }

  focusFrame(view: BrowserView): void {
    this.#host.post('focusFrame', view.id);
  }

  /**
   * Sorts what a view's page says. A request from an untrusted frame is answered with an error, so
   * that its caller isn't left waiting, whereas such a frame's wish to open a window is dropped
   * without a word.
   */
  message(view: BrowserView, message: ViewMessage, isTrusted: boolean, context: number): void {
    if (message.kind === 'request') {
      this.#answer(view, message, isTrusted, context);
    } else if (message.kind === 'open') {
      if (isTrusted) view.emit('openWindow', message.url);
    } else {
      this.#noticed(message, view);
    }
  }

  async #answer(
    view: BrowserView,
    { id, channel, args }: Extract<ViewMessage, { kind: 'request' }>,
    isTrusted: boolean,
    context: number,
  ): Promise<void> {
    // Nobody awaits this method. Failures of the request therefore become the error text of the
    // answer, sent to the same `context` and `id` that asked.
    try {
      if (!isTrusted) throw new Error('Untrusted application frame');
      view.answer(context, id, null, await this.#options.request(view.id, channel, args));
    } catch (error) {
      view.answer(context, id, messageOf(error), undefined);
    }
  }

  #noticed(message: SharedMessage, view: BrowserView | null): void {
    if (message.kind === 'key') {
      this.emit('key', message.id, view?.id ?? null);
    } else if (message.kind === 'focus') {
      if (view) view.focused = message.on;
      // A page whose lists come late focuses them also when its tab isn't shown any more.
      const isHidden = view !== null && ![STRIP_VIEW, this.#layout.shown].includes(view.id);
      // With "a" shown, a focus reported by "b" sends the focus back to "a".
      if (message.on && isHidden) this.#host.post('focusFrame', this.#layout.shown);
      this.#checkFocus();
    } else if (this.#isFullScreen) {
      // Leaving one view for another says that the pointer is gone only after the other has seen it.
      if (message.y === null && this.#pointerView !== (view?.id ?? null)) return;
      // Going from view "a" to the strip, the strip's height arrives first and makes it the
      // pointer's view; the late null from "a" is then skipped. A null from the strip itself still
      // gets through.
      this.#pointerView = view?.id ?? null;
      this.emit('pointer', message.y);
    }
  }

  #hostMessage(message: HostMessage): void {
    if (message.kind === 'resized') this.#resized().catch(() => undefined);
    else this.#noticed(message, null);
  }

  /**
   * A report from one frame doesn't tell whether the window as a whole has the focus, since it may
   * just have moved to another frame. So the window's page is asked, a failure counts as no focus,
   * and the event comes only on a change.
   */
  async #checkFocus(): Promise<void> {
    const has = await this.#host.call('hasFocus').catch(() => false);
    if (has === this.#hasFocus) return;
    this.#hasFocus = has;
    this.emit('focus', has);
  }

  #bounds(): Promise<Protocol.Browser.GetWindowForTargetResponse> {
    return this.#browser.session.send('Browser.getWindowForTarget', { targetId: this.#host.targetId });
  }

  /** The user can leave full screen without a word to this process, by holding Escape. */
  async #resized(): Promise<void> {
    // Both `setFullScreen` and the page's 'resized' message lead here. Comparing and storing
    // follow this wait without another one between them, so two overlapping calls still raise a
    // single event.
    const { bounds } = await this.#bounds();
    const isFullScreen = bounds.windowState === 'fullscreen';
    if (isFullScreen === this.#isFullScreen) return;
    this.#isFullScreen = isFullScreen;
    for (const view of this.#views.values()) view.watchPointer(isFullScreen);
    this.emit('fullScreen', isFullScreen);
  }

  /** The window's own page has stopped, and all frames with it. */
  async #restore(): Promise<void> {
    // The new page knows nothing of the old one's state, so title, colours and layout are posted
    // again from the fields, after the load.
    await this.#host.load();
    this.#host.post('setTitle', this.#title);
    this.#host.post('setColours', this.#look);
    this.#host.post('layout', this.#layout);
  }

  async #reviveStrip(strip: BrowserView): Promise<void> {
    // Revived at 10,000 ms and gone again at 10,400, the strip waits a full second and reloads at
    // about 11,400. Gone at 15,000 instead, it reloads at once. The time is noted after the pause,
    // so the pause doesn't count as life.
    const isYoung = Date.now() - this.#stripRevivedAt < STRIP_PAUSE_MS;
    if (isYoung) await pause(STRIP_PAUSE_MS);
    this.#stripRevivedAt = Date.now();
    await strip.reload().catch(() => undefined);
  }

  /** The window is the browser's only one. Whatever else opens came past the guards of the pages. */
  #targetCreated({ type, url, targetId }: Protocol.Target.TargetInfo): void {
    // Targets of other types, such as workers, are left alone, and so is the window's own page.
    if (type !== 'page' || targetId === this.#host.targetId) return;
    if (url.startsWith('devtools://')) this.#developerTools = targetId;
    else this.#browser.session.post('Target.closeTarget', { targetId });
  }
}
