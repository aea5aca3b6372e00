import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { createServer } from 'node:net';
import { EngineProcess, type EngineWaits } from './engine-process';
import type { EngineProgram } from './engine-program';
import { withOneShotFile } from './one-shot-file';

export interface EngineLaunch {
  program: EngineProgram;
  waits: EngineWaits;
  /** Where the file lies that tells the engine its secrets, while it starts. */
  root: string;
  /** As which device the engine speaks to the control service, and where its books lie. */
  access: {
    control_url: string;
    store_id: string;
    ledger_id: string;
    device_id: string;
    device_secret: string;
    data_dir: string;
  };
  epoch: number;
  writable: boolean;
  /** Gets the process before it's ready: it may have to be stopped. */
  onStarted?(process: EngineProcess): void;
  /** Hears how far older books are lifted to the engine's schema, which has no limit. */
  lifting?(done: number, total: number): void;
}

/** Starts an engine over one year's books and waits until it serves them. */
export async function launchEngine(launch: EngineLaunch): Promise<EngineProcess> {
  const { program, waits, access, epoch } = launch;
  const port = await findFreePort();
  const secret = randomBytes(32).toString('base64url');
  const role = launch.writable ? 'primary' : 'secondary';
  const config = { ...access, host: '127.0.0.1', port: String(port), runtime_secret: secret, epoch, role };
  return withOneShotFile(launch.root, 'runtime', config, async configFile => {
    const process = new EngineProcess({
      program,
      configFile,
      folder: access.data_dir,
      engine: { baseUrl: `http://127.0.0.1:${port}`, secret },
      secrets: [secret, access.device_secret],
      waits,
      lifting: launch.lifting,
    });
    launch.onStarted?.(process);
    await process.untilReady({ store_id: access.store_id, device_id: access.device_id, epoch });
    return process;
  });
}

export async function findFreePort(): Promise<number> {
  const listener = createServer().listen(0, '127.0.0.1');
  await once(listener, 'listening');
  const address = listener.address();
  listener.close();
  if (typeof address === 'object' && address) return address.port;
  throw new Error('This computer has no free port for the accounting service');
}
