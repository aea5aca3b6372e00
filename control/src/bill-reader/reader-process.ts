import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import type { PrintedBill } from '@zarvo/native-contract/control/bill-reads';
import { Refusal } from '@zarvo/service/refusal';
import { SerialQueue } from '@zarvo/service/serial-queue';
import type { KnownFacts } from './bill-reader';
import { installedPart, installReader, readerIsInstalled } from './packages.mjs';

interface ReaderProcessOptions {
  /** The built reader's folder, which its packages are installed into. */
  folder: string;
  idleMs?: number;
  patienceMs?: number;
  /** This computer's system and processor, such as "win32 x64". */
  system?: string;
}

const IDLE_MS = 60_000;
/** A bill's photos may take so long to read: six of them need half a minute on a slow computer. */
const PATIENCE_MS = 120_000;
/** So many bills may wait for their turn. Whoever came after them would hardly wait for his answer. */
const MOST_WAITING = 5;

const FAILED = 'The photos could not be read. Try again in a moment; this read was not charged.';

/** The library that finds text on photos isn't made for this system. */
const UNFIT_SYSTEM = 'darwin x64';
const UNFIT = 'Photos can’t be read on a Mac with an Intel processor. Type this bill in.';

/** Windows comes without the runtime that the reader needs, which then ends before it has read anything. */
const NO_RUNTIME =
  'The computer that keeps the accounts needs Microsoft’s Visual C++ runtime to read photos. Install https://aka.ms/vs/17/release/vc_redist.x64.exe there, then read the bill again; this read was not charged.';

/** Reads photos in a process of its own, one bill at a time. */
export class ReaderProcess {
  readonly #options: Required<ReaderProcessOptions>;
  readonly #queue = new SerialQueue();
  #waiting = 0;
  #child: ChildProcess | null = null;
  #idle: NodeJS.Timeout | undefined;
  #installing: Promise<void> | null = null;

  constructor(options: ReaderProcessOptions) {
    const system = `${process.platform} ${process.arch}`;
    this.#options = { idleMs: IDLE_MS, patienceMs: PATIENCE_MS, system, ...options };
  }

  /** Installs the packages unless they are there; tells on the console how it goes. */
  install(): Promise<void> {
    this.#installing ??= this.#install().finally(() => {
      this.#installing = null;
    });
    return this.#installing;
  }

  read(photos: Uint8Array[], known: KnownFacts): Promise<PrintedBill> {
    this.#refuseUnlessReady();
    this.#waiting++;
    return this.#queue.run(() => this.#ask({ photos, ...known })).finally(() => this.#waiting--);
  }

  close(): void {
    clearTimeout(this.#idle);
    this.#child?.kill('SIGKILL');
    this.#child = null;
  }

  async #install(): Promise<void> {
    const { folder, system } = this.#options;
    if (system === UNFIT_SYSTEM || readerIsInstalled(folder)) return;
    console.error('Installing what reads bills from photos (330 MB)…');
    try {
      await installReader(folder);
      console.error('Bills can be read from photos now.');
    } catch (error) {
      console.error(
        'What reads bills from photos could not be installed; the next photo tries again:',
        error,
      );
    }
  }

  #refuseUnlessReady(): void {
    const { folder, system } = this.#options;
    if (system === UNFIT_SYSTEM) throw new Refusal(503, UNFIT);
    if (!readerIsInstalled(folder)) {
      const percent = Math.round(installedPart(folder) * 100);
      void this.install();
      throw new Refusal(503, `Reading of photos is being set up (${percent}%). Try again in a minute.`);
    }
    if (this.#waiting >= MOST_WAITING) {
      throw new Refusal(503, 'Other bills are being read. Read this one again in a minute.');
    }
  }

  async #ask(request: KnownFacts & { photos: Uint8Array[] }): Promise<PrintedBill> {
    clearTimeout(this.#idle);
    const child = this.#child ?? this.#start();
    const patience = new AbortController();
    const late = setTimeout(() => child.kill('SIGKILL'), this.#options.patienceMs);
    try {
      const ended = once(child, 'exit', { signal: patience.signal }).then(([code]) => ({
        failure: 'The process ended.',
        couldNotLoad: code === 1,
      }));
      const answered = once(child, 'message', { signal: patience.signal }).then(([answer]) => answer);
      child.send(request);
      const answer = await Promise.race([answered, ended]);
      if ('bill' in answer) return answer.bill;
      console.error('Reading a bill failed:', answer.failure);
      const lacksRuntime = answer.couldNotLoad && this.#options.system.startsWith('win32');
      throw new Refusal(503, lacksRuntime ? NO_RUNTIME : FAILED);
    } finally {
      clearTimeout(late);
      patience.abort();
      this.#idle = setTimeout(() => this.close(), this.#options.idleMs);
      this.#idle.unref();
    }
  }

  #start(): ChildProcess {
    const child = fork(join(this.#options.folder, 'main.js'), {
      serialization: 'advanced',
      stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
    });
    child.once('exit', () => {
      if (this.#child === child) this.#child = null;
    });
    this.#child = child;
    return child;
  }
}
