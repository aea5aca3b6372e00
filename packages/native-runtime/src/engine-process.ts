import type { ChildProcess } from 'node:child_process';
import { createInterface } from 'node:readline';
import { setTimeout as pause } from 'node:timers/promises';
import { type RuntimeStatus, readRuntimeStatus, shutDownEngine } from '@zarvo/native-contract/runtime';
import { requestJson } from '@zarvo/service/http-client';
import { RequestFailure } from '@zarvo/service/request-failure';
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
}

/** One engine, from its start to its end. */
export class EngineProcess {
  readonly folder: string;
  readonly engine: RunningEngine;
  /** Settles once the process is gone. */
  readonly ended: Promise<void>;
  readonly #program: EngineProgram;
  readonly #child: ChildProcess;
  readonly #waits: EngineWaits;
  readonly #output: string[] = [];
  #isEnded = false;

  constructor({ program, configFile, folder, engine, secrets, waits }: EngineProcessOptions) {
    this.folder = folder;
    this.engine = engine;
    this.#waits = waits;
    program.trace('backend-spawn');
    const child = program.run(`--managed-config=${configFile}`, {
      cwd: folder,
      env: program.traceFile ? { ZARVO_LAUNCH_TRACE: program.traceFile } : {},
    });
    this.#program = program;
    this.#child = child;
    this.ended = new Promise(resolve => {
      const end = () => {
        this.#isEnded = true;
        resolve();
      };
      child.once('close', end);
      child.on('error', () => {
        if (child.pid === undefined) end();
      });
    });
    for (const stream of [child.stdout, child.stderr]) {
      createInterface(stream).on('line', line => {
        this.#output.push(redacted(line, secrets).slice(0, KEPT_LINE_LENGTH));
        if (this.#output.length > KEPT_LINES) this.#output.shift();
      });
    }
  }

  /** Waits until the engine serves what it was started for. */
  async untilReady(expected: Pick<RuntimeStatus, 'store_id' | 'device_id' | 'epoch'>): Promise<void> {
    const giveUpAt = performance.now() + this.#waits.readyMs;
    while (performance.now() < giveUpAt) {
      if (this.#isEnded) throw new Error(this.#failedStart());
      const timeoutMs = Math.ceil(giveUpAt - performance.now());
      const status = await this.request<RuntimeStatus>(readRuntimeStatus.path, { timeoutMs }).catch(
        () => null,
      );
      const isExpected =
        status?.ready === true &&
        status.store_id === expected.store_id &&
        status.device_id === expected.device_id &&
        status.epoch === expected.epoch;
      if (isExpected) {
        this.#program.trace('backend-ready');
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
        headers: { 'X-Zarvo-Runtime-Secret': this.engine.secret },
        timeoutMs: timeoutMs ?? REQUEST_TIMEOUT_MS,
      });
    } catch (error) {
      if (!(error instanceof RequestFailure) || error.status !== 0) throw error;
      throw new RequestFailure('The accounting service does not answer.', 0);
    }
  }

  async stop(): Promise<void> {
    const { method, path } = shutDownEngine;
    if (!this.#isEnded) await this.request(path, { method }).catch(() => undefined);
    if (await this.#endsWithin(this.#waits.stopMs)) return;
    this.#child.kill('SIGKILL');
    if (await this.#endsWithin(this.#waits.killMs)) return;
    throw new Error('The previous accounting process has not stopped. Its files will not be replaced.');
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
