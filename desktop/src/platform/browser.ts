import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { Readable, Writable } from 'node:stream';
import { makeFolder } from './folders';
import { ProtocolConnection, type ProtocolSession } from './protocol';

interface BrowserStart {
  binary: string;
  /** The browser's own folder, so that a shop's everyday browser is never touched. */
  profile: string;
  headless: boolean;
  arguments?: string[];
  /** Settings that are written before the profile's first start. */
  preferences?: object;
}

const ARGUMENTS = [
  '--remote-debugging-pipe',
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--disable-quic',
  '--disable-default-apps',
  '--hide-crash-restore-bubble',
  '--disable-features=Translate,MediaRouter',
  '--password-store=basic',
  // On Windows, Edge and Chrome may start themselves anew: without an administrator's rights, or without what Windows
  // does for old programs. The pipes would stay with the first process.
  '--do-not-de-elevate',
  '--edge-skip-compat-layer-relaunch',
];

/** Root can't have the browser's sandbox; the second argument hides the bar that warns of it. */
const ROOT_ARGUMENTS = ['--no-sandbox', '--test-type'];

const KEPT_ERROR_OUTPUT = 4_000;

const END_PATIENCE_MS = 5_000;

/** A browser process of our own, which ends with this process, however that ends. */
export class Browser {
  readonly session: ProtocolSession;
  readonly ended: Promise<void>;
  /** The id of the page that the browser starts with. */
  readonly firstPage: Promise<string>;
  readonly #connection: ProtocolConnection;
  readonly #child: ChildProcess;

  constructor(child: ChildProcess) {
    this.#child = child;
    const [, , , input, output] = child.stdio;
    if (!(input instanceof Writable && output instanceof Readable))
      throw new Error('The browser has no pipes');
    this.#connection = new ProtocolConnection(output, input);
    this.session = this.#connection.browser;
    this.firstPage = new Promise(resolve => {
      this.session.on('Target.targetCreated', ({ targetInfo }) => {
        if (targetInfo.type === 'page') resolve(targetInfo.targetId);
      });
    });
    this.ended = new Promise(resolve => {
      child.once('exit', () => resolve());
      child.once('error', () => resolve());
    });
  }

  /** The session of a page that the browser has opened. */
  async attach(targetId: string): Promise<ProtocolSession> {
    const { sessionId } = await this.session.send('Target.attachToTarget', { targetId, flatten: true });
    return this.#connection.session(sessionId);
  }

  sessionOf(sessionId: string): ProtocolSession {
    return this.#connection.session(sessionId);
  }

  /**
   * Ends the browser, and answers whether it did so by itself: on a busy computer it sometimes never does, and its
   * profile would stay taken.
   */
  async close(patienceMs = END_PATIENCE_MS): Promise<boolean> {
    this.session.post('Browser.close');
    let isForced = false;
    const force = setTimeout(() => {
      isForced = true;
      this.#kill();
    }, patienceMs);
    await this.ended;
    clearTimeout(force);
    return !isForced;
  }

  #kill(): void {
    const { pid } = this.#child;
    // The browser's own processes are in its group.
    if (pid !== undefined && process.platform !== 'win32') process.kill(-pid, 'SIGKILL');
    else this.#child.kill('SIGKILL');
  }
}

export async function startBrowser(start: BrowserStart): Promise<Browser> {
  prepareProfile(start.profile, start.preferences ?? {});
  const child = spawn(
    start.binary,
    [
      ...ARGUMENTS,
      ...(process.getuid?.() === 0 ? ROOT_ARGUMENTS : []),
      ...(start.headless ? ['--headless'] : []),
      `--user-data-dir=${start.profile}`,
      ...(start.arguments ?? []),
    ],
    // The browser gets a process group of its own, so that Ctrl+C in the terminal reaches this process alone.
    {
      stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
      detached: process.platform !== 'win32',
      env: { ...process.env, __COMPAT_LAYER: undefined },
    },
  );
  let errors = '';
  child.stderr?.setEncoding('utf8').on('data', (text: string) => {
    errors = (errors + text).slice(-KEPT_ERROR_OUTPUT);
  });
  const failure = new Promise<string>(resolve => {
    child.once('error', error => resolve(error.message));
    child.once('close', () => resolve(lastLine(errors)));
  });
  const browser = new Browser(child);
  const answered = browser.session.send('Target.setDiscoverTargets', { discover: true }).then(
    () => null,
    () => failure,
  );
  const reason = await answered;
  if (reason === null) return browser;
  throw new Error(`The browser ${start.binary} could not be started: ${reason}`);
}

function prepareProfile(profile: string, preferences: object): void {
  const folder = join(profile, 'Default');
  makeFolder(folder);
  const file = join(folder, 'Preferences');
  if (!existsSync(file)) writeFileSync(file, JSON.stringify(preferences), { mode: 0o600 });
}

function lastLine(text: string): string {
  return text.trim().split('\n').at(-1) || 'it ended at once';
}
