import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as pause } from 'node:timers/promises';
import { findFreePort } from '@zarvo/native-runtime/launch-engine';
import { LastFailure } from '@zarvo/service/last-failure';
import { startedByThis } from '@zarvo/service/parent-watch';
import { messageOf } from '@zarvo/values/message-of';
import { launchTrace } from './launch-trace';

export interface OwnControlService {
  origin: string;
  /** Why the service didn't start; empty once it has. */
  problem: string;
  stop(): Promise<void>;
}

interface OwnControlServiceOptions {
  resources: string;
  userData: string;
  pageOrigin: string;
}

interface ServiceProcess {
  child: ChildProcess;
  ended: Promise<unknown>;
  /** The service's address, known once it answers. */
  origin: Promise<string>;
}

/**
 * The pause before a new start: long enough for what ended the service to pass, and shorter than anybody's patience.
 */
const RESTART_PAUSE_MS = 1_000;

/**
 * Runs the project's control service for this computer alone, so that nobody needs a server to begin. One that ends by
 * itself is started again at the same address: pages and engines know it by then. One that doesn't start is tried again
 * as well, since the books on this computer open without it.
 */
export async function startOwnControlService(options: OwnControlServiceOptions): Promise<OwnControlService> {
  let running = runService(options, '0');
  let problem = '';
  const lastFailure = new LastFailure();
  const tell = (error: unknown) => {
    if (!lastFailure.isSame(messageOf(error))) console.error(outputOf(error));
  };
  const origin = await running.origin.catch(async error => {
    problem = messageOf(error);
    tell(error);
    return `http://127.0.0.1:${await findFreePort()}`;
  });
  launchTrace('control-service-started');

  const { port } = new URL(origin);
  const stopping = new AbortController();
  const { signal } = stopping;
  const keepRunning = async (): Promise<void> => {
    for (;;) {
      await running.ended;
      await pause(RESTART_PAUSE_MS, null, { signal }).catch(() => undefined);
      if (signal.aborted) return;
      running = runService(options, port);
      running.origin.catch(tell);
    }
  };
  const stopped = keepRunning();
  return {
    origin,
    problem,
    stop: () => {
      stopping.abort();
      running.child.kill('SIGTERM');
      return stopped;
    },
  };
}

/** All that a service said which didn't start. */
function outputOf(error: unknown): string {
  return (error instanceof Error && String(error.cause ?? '')) || messageOf(error);
}

function runService(
  { resources, userData, pageOrigin }: OwnControlServiceOptions,
  port: string,
): ServiceProcess {
  const child = spawn(process.execPath, [join(resources, 'control', 'main.js')], {
    stdio: ['ignore', 'pipe', 'pipe'],
    windowsHide: true,
    env: {
      ...process.env,
      ...startedByThis(),
      ZARVO_CONTROL_DATA: join(userData, 'control'),
      // The copy of the accounts lies beside the books: whatever happens to the service's folder, they can be opened
      // with the same sign-in.
      ZARVO_CONTROL_COPY: join(userData, 'managed', 'accounts.db'),
      ZARVO_CONTROL_HOST: '127.0.0.1',
      ZARVO_CONTROL_PORT: port,
      ZARVO_CONTROL_ENDS_WITH_PARENT: '1',
      ZARVO_PAGE_ORIGINS: pageOrigin,
    },
  });
  const ended = once(child, 'exit').catch(error => console.error(error));
  /** Until the service runs: one that doesn't start says in its last line why. */
  let held: string[] | null = [];
  createInterface({ input: child.stderr }).on('line', line => {
    if (held) held.push(line);
    else console.error(line);
  });
  const firstLine = once(createInterface({ input: child.stdout }), 'line');
  // Its last words may come after its end.
  const closed = once(child, 'close').catch(() => undefined);
  const origin = Promise.race([firstLine, closed]).then(answer => {
    const lines = held ?? [];
    held = null;
    const [line] = answer ?? [];
    if (typeof line !== 'string') {
      const reason = lines.at(-1) ?? '';
      throw new Error(`Zarvo's service could not be started, and backups wait for it: ${reason}`, {
        cause: lines.join('\n'),
      });
    }
    for (const each of lines) console.error(each);
    return String(JSON.parse(line).origin);
  });
  return { child, ended, origin };
}
