import type { Protocol } from 'devtools-protocol';
import type { Browser } from './browser';
import { HOST_ORIGIN } from './host-page';
import type { HostReceiver } from './page/messages';
import { bindingName, installPageScript, receiverCall } from './page-script';
import type { WindowKey } from './platform';
import type { ProtocolSession } from './protocol';

const HOST_PAGE = `${HOST_ORIGIN}/`;

/** Whatever has a frame of its own in the window's page. */
export interface FrameOwner {
  /** The frame has its session and waits before its first script. */
  attach(session: ProtocolSession, frameId: string): void;
  /** The frame is gone with the whole page. */
  lost(): void;
}

/** The window's own page: it holds the frames, and the browser's window lives as long as it does. */
export class Host {
  readonly session: ProtocolSession;
  readonly targetId: string;
  readonly #browser: Browser;
  /** Frames asked for and not made yet, in their order. */
  #expected: FrameOwner[] = [];
  readonly #owners = new Map<string, FrameOwner>();

  constructor(browser: Browser, session: ProtocolSession, targetId: string) {
    this.session = session;
    this.targetId = targetId;
    this.#browser = browser;
    session.on('Page.frameAttached', event => {
      const owner = event.parentFrameId === targetId ? this.#expected.shift() : undefined;
      if (owner) this.#owners.set(event.frameId, owner);
    });
    session.on('Target.attachedToTarget', event => this.#attached(event));
  }

  async open(script: string, keys: readonly WindowKey[]): Promise<void> {
    await Promise.all([
      installPageScript(this.session, script, { binding: bindingName(), keys }),
      this.session.send('Target.setAutoAttach', {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
      }),
    ]);
    // The browser navigates at once, even while the page's process has yet to hear of the script.
    await this.load();
  }

  /** Loads the page afresh, with no frames in it. */
  async load(): Promise<void> {
    const lost = [...this.#owners.values(), ...this.#expected];
    this.#expected = [];
    this.#owners.clear();
    const read = this.#pageRead();
    await this.session.send('Page.navigate', { url: HOST_PAGE });
    await read;
    // A page may object to its closing only after the user has touched it.
    await this.session.send('Runtime.evaluate', { expression: '1', userGesture: true });
    for (const owner of lost) owner.lost();
  }

  /** Settles once the page has its body. The one before it may still be loading, and tells the same of itself. */
  #pageRead(): Promise<void> {
    return new Promise(resolve => {
      const navigated = ({ frame }: Protocol.Page.FrameNavigatedEvent): void => {
        if (frame.url !== HOST_PAGE) return;
        this.session.off('Page.frameNavigated', navigated);
        this.session.once('Page.domContentEventFired', () => resolve());
      };
      this.session.on('Page.frameNavigated', navigated);
    });
  }

  async call<Method extends keyof HostReceiver>(
    method: Method,
    ...args: Parameters<HostReceiver[Method]>
  ): Promise<Awaited<ReturnType<HostReceiver[Method]>>> {
    const { result, exceptionDetails } = await this.session.send('Runtime.evaluate', {
      expression: receiverCall(method, args),
      awaitPromise: true,
      returnByValue: true,
      userGesture: true,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }

  post<Method extends keyof HostReceiver>(method: Method, ...args: Parameters<HostReceiver[Method]>): void {
    this.call(method, ...args).catch(() => undefined);
  }

  putFrame(owner: FrameOwner, id: string, url: string): void {
    this.#forget(owner);
    this.#expected.push(owner);
    this.post('putFrame', id, url);
  }

  putPrintFrame(owner: FrameOwner, html: string): void {
    this.#expected.push(owner);
    this.post('putPrintFrame', html);
  }

  removeFrame(owner: FrameOwner, id: string): void {
    this.#forget(owner);
    this.post('removeFrame', id);
  }

  /** Whether it is the window's own page or one of the frames directly in it. */
  isFrame(frameId: string): boolean {
    return frameId === this.targetId || this.#owners.has(frameId);
  }

  #forget(owner: FrameOwner): void {
    for (const [frameId, known] of this.#owners) if (known === owner) this.#owners.delete(frameId);
  }

  #attached({ sessionId, targetInfo }: Protocol.Target.AttachedToTargetEvent): void {
    const session = this.#browser.sessionOf(sessionId);
    this.#owners.get(targetInfo.targetId)?.attach(session, targetInfo.targetId);
    session.post('Runtime.runIfWaitingForDebugger');
  }
}
