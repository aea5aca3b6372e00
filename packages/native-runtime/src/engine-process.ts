import type { ChildProcess } from 'node:child_process';
import { createInterface } from 'node:readline';
import { setTimeout as pause } from 'node:timers/promises';
import { RUNTIME_SECRET_HEADER } from '@zarvo/native-contract/headers';
import { OLDER_BOOKS } from '@zarvo/native-contract/older-books';
import { type RuntimeStatus, readRuntimeStatus, shutDownEngine } from '@zarvo/native-contract/runtime';
import { requestJson } from '@zarvo/service/http-client';
import { RequestFailure } from '@zarvo/service/request-failure';
import { readJson } from '@zarvo/values/read-json';
import { isRecord } from '@zarvo/values/record';
import { type EngineProgram, redacted } from './engine-program';
import type { EngineCall, RunningEngine } from './native-host';

export interface EngineWaits {
  readyMs: number;
  /** For an engine that was asked to stop. */
  stopMs: number;
  /** For one that was killed. */
  killMs: number;
}

export const ENGINE_WAITS: EngineWaits = { readyMs: 30_000, stopMs: 45_000, killMs: 5_000 };

const READY_CHECK_EVERY_MS = 20;
/** Another program may have taken the port meanwhile, and say nothing. */
const READY_CHECK_TIMEOUT_MS = 5_000;
/** Pages that come up in the middle of a long step hear of it, too. */
const LIFTING_TOLD_EVERY_MS = 1000;
const REQUEST_TIMEOUT_MS = 20_000;
const KEPT_LINES = 20;
const KEPT_LINE_LENGTH = 2000;

interface EngineProcessOptions {
  program: EngineProgram;
  configFile: string;
  folder: string;
  engine: RunningEngine;
  /** Kept out of everything that the engine says. */
  secrets: readonly string[];
  waits: EngineWaits;
  /** Hears how far older books are lifted to the engine's schema, before it starts. */
  lifting?: ((done: number, total: number) => void) | undefined;
}

/** One engine, from its start to its end, with the step before it that older books need. */
export class EngineProcess {
  readonly folder: string;
  /** Where it answers, which is sure once it is ready. */
  engine: RunningEngine;
  /** Settles once the process is gone. */
  readonly ended: Promise<void>;
  readonly #options: EngineProcessOptions;
  #child: ChildProcess;
  #isLifting = false;
  #lifted: [done: number, total: number] | null = null;
  #isStopping = false;
  readonly #output: string[] = [];
  #isEnded = false;

  constructor(options: EngineProcessOptions) {
    this.#options = options;
    this.folder = options.folder;
    this.engine = options.engine;
    options.program.trace('backend-spawn');
    this.#child = this.#run('--managed-config');
    this.ended = this.#untilEnded();
  }

  /** Waits until the engine serves what it was started for. */
  async untilReady(expected: Pick<RuntimeStatus, 'store_id' | 'device_id' | 'epoch'>): Promise<void> {
    let giveUpAt = performance.now() + this.#options.waits.readyMs;
    while (this.#isLifting || performance.now() < giveUpAt) {
      if (this.#isEnded) throw new Error(this.#failedStart());
      if (this.#isLifting) {
        giveUpAt = performance.now() + this.#options.waits.readyMs;
        await pause(READY_CHECK_EVERY_MS);
        continue;
      }
      const timeoutMs = Math.min(READY_CHECK_TIMEOUT_MS, Math.ceil(giveUpAt - performance.now()));
      const status = await this.request<RuntimeStatus>(readRuntimeStatus.path, { timeoutMs }).catch(
        () => null,
      );
      const isExpected =
        status?.ready === true &&
        status.store_id === expected.store_id &&
        status.device_id === expected.device_id &&
        status.epoch === expected.epoch;
      if (isExpected) {
        this.#options.program.trace('backend-ready');
        return;
      }
      await pause(READY_CHECK_EVERY_MS);
    }
    throw new Error('The accounting service did not become ready');
  }

  async request<Answer>(route: string, { timeoutMs, ...call }: EngineCall = {}): Promise<Answer> {
    try {
      return await requestJson(this.engine.baseUrl + route, {
        ...call,
        headers: { [RUNTIME_SECRET_HEADER]: this.engine.secret },
        timeoutMs: timeoutMs ?? REQUEST_TIMEOUT_MS,
      });
    } catch (error) {
      if (!(error instanceof RequestFailure) || error.status !== 0) throw error;
      throw new RequestFailure('The accounting service does not answer.', 0);
    }
  }

  async stop(): Promise<void> {
    const { method, path } = shutDownEngine;
    this.#isStopping = true;
    // Cut off, it leaves the books as they were.
    if (this.#isLifting) this.#child.kill('SIGKILL');
    else if (!this.#isEnded) await this.request(path, { method }).catch(() => undefined);
    if (await this.#endsWithin(this.#options.waits.stopMs)) return;
    this.#child.kill('SIGKILL');
    if (await this.#endsWithin(this.#options.waits.killMs)) return;
    throw new Error('The previous accounting process has not stopped. Its files will not be replaced.');
  }

  async #untilEnded(): Promise<void> {
    let code = await exitOf(this.#child);
    if (code === OLDER_BOOKS && !this.#isStopping) {
      this.#isLifting = true;
      this.#child = this.#run('--lift-config');
      const telling = setInterval(() => this.#tellLifting(), LIFTING_TOLD_EVERY_MS);
      code = await exitOf(this.#child);
      clearInterval(telling);
      this.#isLifting = false;
      if (code === 0 && !this.#isStopping) {
        this.#child = this.#run('--managed-config');
        await exitOf(this.#child);
      }
    }
    this.#isEnded = true;
  }

  #run(argument: '--managed-config' | '--lift-config'): ChildProcess {
    const { program, configFile, folder, secrets } = this.#options;
    const child = program.run(`${argument}=${configFile}`, {
      cwd: folder,
      env: program.traceFile ? { ZARVO_LAUNCH_TRACE: program.traceFile } : {},
    });
    for (const stream of [child.stdout, child.stderr]) {
      createInterface(stream).on('line', line => {
        this.#hear(line);
        this.#output.push(redacted(line, secrets).slice(0, KEPT_LINE_LENGTH));
        if (this.#output.length > KEPT_LINES) this.#output.shift();
      });
    }
    return child;
  }

  #hear(line: string): void {
    const news = readJson(line);
    if (!isRecord(news)) return;
    if (news.phase === 'lifting') {
      this.#lifted = [Number(news.done), Number(news.total)];
      this.#tellLifting();
    }
    // It isn't where it was told to be.
    if (typeof news.port === 'number') {
      this.engine = { ...this.engine, baseUrl: `http://127.0.0.1:${news.port}` };
    }
  }

  #tellLifting(): void {
    if (this.#lifted) this.#options.lifting?.(...this.#lifted);
  }

  async #endsWithin(patienceMs: number): Promise<boolean> {
    const patience = new AbortController();
    const timeout = pause(patienceMs, false, { signal: patience.signal }).catch(() => false);
    const isEnded = await Promise.race([this.ended.then(() => true), timeout]);
    patience.abort();
    return isEnded;
  }

  /** The engine's last words say what the user can do about it. */
  #failedStart(): string {
    const reason = this.#output.at(-1);
    return `The accounting service could not start${reason ? `: ${reason}` : ''}`;
  }
}

/** Null for a process that never got going, or that a signal has ended. */
function exitOf(child: ChildProcess): Promise<number | null> {
  return new Promise(resolve => {
    child.once('close', resolve);
    child.on('error', () => {
      if (child.pid === undefined) resolve(null);
    });
  });
}
