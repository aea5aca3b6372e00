/*
 * Stands between one frame of the window and the desktop process. load() asks the window for a new
 * frame, attach() receives that frame's session, and the events of the session then settle the
 * promise of load() and become the view's own events. Calls into the page go the other way and
 * need the id of its trusted script context, which comes and goes with each document. What the
 * page must know about being shown and about the pointer is kept here and told again to each new
 * context.
 */
import { EventEmitter } from 'node:events';
import type { Protocol } from 'devtools-protocol';
import type { FrameOwner } from './host';
import type { ViewMessage, ViewReceiver } from './page/messages';
import { receiverCall } from './page-script';
import type { PageView, ViewEvents } from './platform';
import type { ProtocolSession } from './protocol';

/** What a view needs of its window. */
export interface ViewWindow {
  /**
   * Without a slash at its end: paths such as '/one' are put straight behind it.
   */
  readonly pageOrigin: string;
  preparePage(view: BrowserView, session: ProtocolSession): void;
  putFrame(view: BrowserView, url: string): void;
  removeFrame(view: BrowserView): void;
  focusFrame(view: BrowserView): void;
  message(view: BrowserView, message: ViewMessage, isTrusted: boolean, context: number): void;
}

/**
 * The two ends of the promise that load() gave out, held until the page has loaded, failed or been
 * replaced.
 */
interface Loading {
  done(): void;
  fail(error: Error): void;
}

/** One frame of the window. Each load gives it a new one, whose session tells who speaks. */
export class BrowserView extends EventEmitter<ViewEvents> implements PageView, FrameOwner {
  readonly id: string;
  focused = false;
  /** What the page is told once its scripts are there. */
  readonly #state = { shown: true, pointerWatched: false };
  readonly #window: ViewWindow;
  /**
   * Follows the page as it moves, so reload() opens the address it has now and not the one first
   * loaded.
   */
  #path = '/';
  #session: ProtocolSession | null = null;
  #frameId = '';
  /** The page's own script context while its frame shows the trusted origin. */
  #context: number | null = null;
  #load: Loading | null = null;
  #isLoading = false;

  constructor(id: string, window: ViewWindow) {
    super();
    this.id = id;
    this.#window = window;
  }

  load(path: string): Promise<void> {
    // Comes first: it settles an earlier load that is still waiting and stops the old session's
    // events from reaching the new one's state.
    this.#drop();
    this.#path = path;
    const loaded = new Promise<void>((done, fail) => {
      this.#load = { done, fail };
    });
    this.#setLoading(true);
    this.#window.putFrame(this, this.#window.pageOrigin + path);
    return loaded;
  }

  reload(): Promise<void> {
    return this.load(this.#path);
  }

  /** The new frame has its session and waits before its first script. */
  attach(session: ProtocolSession, frameId: string): void {
    this.#session = session;
    this.#frameId = frameId;
    session.on('Runtime.executionContextCreated', event => this.#contextCreated(event.context));
    session.on('Runtime.executionContextDestroyed', event => {
      // Contexts of inner frames end here too, and leave the page's own one in force.
      if (event.executionContextId === this.#context) this.#context = null;
    });
    session.on('Runtime.executionContextsCleared', () => {
      this.#context = null;
    });
    session.on('Runtime.bindingCalled', event => {
      // A call from an inner frame carries another context id and so counts as untrusted, as does
      // any call while no context is known.
      const isTrusted = event.executionContextId === this.#context;
      this.#window.message(this, JSON.parse(event.payload), isTrusted, event.executionContextId);
    });
    session.on('Page.frameStoppedLoading', event => {
      if (event.frameId === frameId) this.#setLoading(false);
    });
    session.on('Page.frameNavigated', event => this.#navigated(event.frame));
    session.on('Page.navigatedWithinDocument', event => {
      if (event.frameId === frameId) this.#moved(event.url);
    });
    session.on('Page.domContentEventFired', () => this.emit('domReady'));
    session.on('Page.loadEventFired', () => this.#finish());
    session.on('Inspector.targetCrashed', () => this.lost());
    // Comes after the listeners, so that they hear whatever the preparation sets off.
    this.#window.preparePage(this, session);
  }

  /** The process of the page has ended, and nothing is left of it. */
  lost(): void {
    const failure = new Error('The page has stopped');
    // Must precede #drop(), which would settle the same promise as a success.
    this.#load?.fail(failure);
    this.#load = null;
    this.#drop();
    this.#setLoading(false);
    this.emit('gone');
  }

  go(step: -1 | 1): void {
    this.#call('go', step);
  }

  focus(): void {
    this.#window.focusFrame(this);
  }

  hasFocus(): boolean {
    return this.focused;
  }

  send(channel: string, value: unknown): void {
    // Without a trusted context a push is lost, not queued; only the values in #state are told
    // again later.
    this.#call('push', channel, value);
  }

  answer(context: number, id: number, failure: string | null, value: unknown): void {
    const args = value === undefined ? [id, failure] : [id, failure, value];
    // The answer goes to the page that has asked: another one may be there by now, whose requests have the same
    // numbers.
    this.#session?.post('Runtime.evaluate', { expression: receiverCall('answer', args), contextId: context });
  }

  async evaluate(script: string): Promise<unknown> {
    if (!this.#session) return undefined;
    const { result } = await this.#session.send('Runtime.evaluate', {
      expression: script,
      awaitPromise: true,
      returnByValue: true,
    });
    return result.value;
  }

  setShown(on: boolean): void {
    if (this.#state.shown === on) return;
    this.#state.shown = on;
    this.#call('show', on);
  }

  watchPointer(on: boolean): void {
    if (this.#state.pointerWatched === on) return;
    this.#state.pointerWatched = on;
    this.#call('watchPointer', on);
  }

  destroy(): void {
    // Has to be posted before #drop(), which lets go of the session.
    this.#session?.post('Runtime.evaluate', { expression: 'sessionStorage.clear()' });
    this.#drop();
    this.#window.removeFrame(this);
  }

  #call<Method extends keyof ViewReceiver>(method: Method, ...args: Parameters<ViewReceiver[Method]>): void {
    if (this.#context === null) return;
    const expression = receiverCall(method, args);
    this.#session?.post('Runtime.evaluate', { expression, contextId: this.#context });
  }

  #contextCreated(context: Protocol.Runtime.ExecutionContextDescription): void {
    const { frameId, isDefault } = context.auxData ?? {};
    // Passes only the main script context of this very frame on the expected origin; inner frames,
    // isolated contexts and pages of another origin leave #context as it was.
    if (frameId !== this.#frameId || !isDefault || context.origin !== this.#window.pageOrigin) return;
    this.#context = context.id;
    // A new page takes itself as shown and the pointer as unwatched, so just a difference from
    // that is told.
    if (!this.#state.shown) this.#call('show', false);
    if (this.#state.pointerWatched) this.#call('watchPointer', true);
  }

  #navigated(frame: Protocol.Page.Frame): void {
    if (frame.id !== this.#frameId) return;
    // "Page.frameStartedLoading" comes also where a page only changes its own address.
    this.#setLoading(true);
    if (!frame.unreachableUrl) {
      this.#moved(frame.url + (frame.urlFragment ?? ''));
      return;
    }
    const text = "This page didn't load. Reload it.";
    this.#load?.fail(new Error(text));
    // Cleared so that a later load event has no promise left to settle.
    this.#load = null;
    this.emit('failed', text);
  }

  #moved(url: string): void {
    const { pageOrigin } = this.#window;
    if (!url.startsWith(`${pageOrigin}/`)) return;
    this.#path = url.slice(pageOrigin.length);
    this.emit('navigated', this.#path);
  }

  #setLoading(on: boolean): void {
    // load() has already said true when #navigated() says it again, and listeners hear of it once.
    if (this.#isLoading === on) return;
    this.#isLoading = on;
    this.emit('loading', on);
  }

  #finish(): void {
    this.#load?.done();
    this.#load = null;
  }

  /** Lets go of the frame that is about to be replaced; nobody waits for its page any more. */
  #drop(): void {
    // A load that is overtaken by another resolves instead of failing, so its caller doesn't wait
    // for ever.
    this.#finish();
    this.#session?.removeAllListeners();
    this.#session = null;
    this.#context = null;
    this.focused = false;
  }
}
