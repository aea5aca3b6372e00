import { type ChildProcess, spawn } from 'node:child_process';
import { rmSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { createInterface } from 'node:readline';

/** Tests and benchmarks run in the project's folder. */
const ENGINE = resolve('dist/engine/main.js');

/** Starts an engine and stays, as the desktop process does. */
const PARENT = `require('node:child_process').spawn(process.execPath, process.argv.slice(1), { stdio: 'inherit' })`;

const DEVICE = {
  store_id: 'store',
  ledger_id: 'year',
  device_id: 'device',
  device_secret: 'a secret of the device',
};

export interface EngineSetup {
  /** Holds `data.db`. */
  folder: string;
  role?: 'primary' | 'secondary';
  controlUrl?: string;
  epoch?: number;
  device?: typeof DEVICE;
  /** Puts a process in between, which can be killed in place of the desktop's. */
  hasParent?: boolean;
}

export interface EngineAnswer {
  status: number;
  headers: Headers;
  // biome-ignore lint/suspicious/noExplicitAny: a test reads what it expects.
  body: any;
}

/** An engine as the desktop process starts it: the built process with its one-shot configuration. */
export class RunningEngine {
  constructor(
    readonly process: ChildProcess,
    readonly folder: string,
    readonly origin: string,
    readonly secret: string,
  ) {}

  async call(
    method: string,
    path: string,
    body?: unknown,
    headers: Record<string, string> = {},
  ): Promise<EngineAnswer> {
    const answer = await fetch(this.origin + path, {
      method,
      headers: { 'x-zarvo-runtime-secret': this.secret, ...headers },
      ...(body !== undefined && { body: JSON.stringify(body) }),
    });
    const text = await answer.text();
    return { status: answer.status, headers: answer.headers, body: text ? JSON.parse(text) : null };
  }

  /** As the desktop process ends it; resolves with the exit code. */
  async stop(): Promise<number | null> {
    const ended = exitOf(this.process);
    await this.call('POST', '/api/zarvo/runtime/shutdown');
    return ended;
  }

  /** As a power cut or a crash ends it. */
  async kill(): Promise<void> {
    const ended = exitOf(this.process);
    this.process.kill('SIGKILL');
    await ended;
  }
}

export async function launchEngine(setup: EngineSetup): Promise<RunningEngine> {
  const { folder } = setup;
  const secret = 's'.repeat(43);
  const config = join(folder, 'runtime.json');
  const values = {
    ...(setup.device ?? DEVICE),
    data_dir: folder,
    host: '127.0.0.1',
    port: '0',
    runtime_secret: secret,
    control_url: setup.controlUrl ?? 'http://127.0.0.1:9',
    epoch: setup.epoch ?? 1,
    role: setup.role ?? 'primary',
  };
  writeFileSync(config, JSON.stringify(values), { mode: 0o600 });
  const child = runExecutable(`--managed-config=${config}`, setup.hasParent);
  const port = await portOf(child);
  rmSync(config);
  return new RunningEngine(child, folder, `http://127.0.0.1:${port}`, secret);
}

export function runExecutable(argument: string, hasParent = false): ChildProcess {
  const { PATH, SystemRoot } = process.env;
  return spawn(process.execPath, [...(hasParent ? ['-e', PARENT] : []), ENGINE, argument], {
    stdio: ['ignore', 'pipe', 'pipe'],
    env: { PATH, SystemRoot },
  });
}

export function exitOf(child: ChildProcess): Promise<number | null> {
  if (child.exitCode !== null || child.signalCode !== null) return Promise.resolve(child.exitCode);
  return new Promise(resolve => child.once('exit', resolve));
}

/** It takes any, and says which once it answers there. */
function portOf(engine: ChildProcess): Promise<number> {
  const messages: string[] = [];
  engine.stderr?.on('data', data => messages.push(String(data)));
  return new Promise((resolve, reject) => {
    if (engine.stdout) {
      createInterface(engine.stdout).once('line', line => resolve(JSON.parse(line).port));
    }
    engine.once('close', () => reject(new Error(`The engine ended at once: ${messages.join('')}`)));
  });
}
