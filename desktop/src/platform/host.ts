import { once } from 'node:events';
import type { Protocol } from 'devtools-protocol';
import type { Browser } from './browser';
import { type HostReceiver, RECEIVER } from './page/messages';
import { bindingName, installPageScript, receiverCall } from './page-script';
import type { WindowKey } from './platform';
import type { ProtocolSession } from './protocol';

const HAS_RECEIVER = `Symbol.for(${JSON.stringify(RECEIVER)}) in globalThis`;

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
  readonly #url: string;
  /** The frames that were asked for and aren't made yet, in their order. */
  #expected: FrameOwner[] = [];
  readonly #owners = new Map<string, FrameOwner>();

  constructor(browser: Browser, session: ProtocolSession, targetId: string, url: string) {
    this.session = session;
    this.targetId = targetId;
    this.#browser = browser;
    this.#url = url;
    session.on('Page.frameAttached', event => {
      const owner = event.parentFrameId === targetId ? this.#expected.shift() : undefined;
      if (owner) this.#owners.set(event.frameId, owner);
    });
    session.on('Target.attachedToTarget', event => this.#attached(event));
  }

  async open(script: string, keys: readonly WindowKey[]): Promise<void> {
    const [source] = await Promise.all([
      installPageScript(this.session, script, { binding: bindingName(), keys }),
      this.session.send('Target.setAutoAttach', {
        autoAttach: true,
        waitForDebuggerOnStart: true,
        flatten: true,
      }),
    ]);
    await this.#arrive(`${HAS_RECEIVER} || ${source}`);
  }

  /** Loads the page afresh, with no frames in it. */
  async load(): Promise<void> {
    const lost = [...this.#owners.values(), ...this.#expected];
    this.#expected = [];
    this.#owners.clear();
    await this.session.send('Page.navigate', { url: this.#url });
    await this.#arrive(HAS_RECEIVER);
    for (const owner of lost) owner.lost();
  }

  /** Runs a script in the window's page as soon as that has its body; it may be there for long, or still on its way. */
  async #arrive(script: string): Promise<void> {
    const expression = `(async () => {
      if (location.href !== ${JSON.stringify(this.#url)}) return false;
      if (document.readyState === 'loading') {
        await new Promise(resolve => document.addEventListener('DOMContentLoaded', resolve));
      }
      ${script};
      return true;
    })()`;
    for (;;) {
      const next = once(this.session, 'Page.frameNavigated');
      // The script runs as if the user had touched the page, which may object to its closing only after that.
      const evaluated = this.session.send('Runtime.evaluate', {
        expression,
        awaitPromise: true,
        returnByValue: true,
        userGesture: true,
      });
      // Another page has just taken the place of the one that was asked.
      const { result } = await evaluated.catch(() => ({ result: { value: false } }));
      if (result.value) return;
      await next;
    }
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
