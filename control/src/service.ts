import { mkdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { startHttpServer } from '@zarvo/service/http-server';
import { routeFinder } from '@zarvo/service/routes';
import { SerialQueue } from '@zarvo/service/serial-queue';
import type { Control } from './control';
import { controlRoutes } from './routes';
import { openControlDatabase } from './schema';
import { SignInTries } from './sign-in-tries';
import { thinBackups } from './thinning';

export interface ControlServiceOptions {
  /** Holds everything that the service keeps. */
  dataFolder: string;
  host?: string;
  /** 0 takes any free port. */
  port?: number;
  /** Where pages come from that may read the answers in a browser. */
  pageOrigins?: string[];
  now?: () => number;
  leaseMs?: number;
  thinEveryMs?: number;
}

export interface ControlService {
  origin: string;
  /** What the calls work with, for tests that look behind them. */
  control: Control;
  close(): Promise<void>;
}

/** The page list of a 4 GiB file. */
const MAX_BODY_BYTES = 32 * 1024 * 1024;

export async function startControlService(options: ControlServiceOptions): Promise<ControlService> {
  const { dataFolder, host = '127.0.0.1', now = Date.now } = options;
  const scratch = join(dataFolder, 'scratch');
  await rm(scratch, { recursive: true, force: true });
  await mkdir(scratch, { recursive: true, mode: 0o700 });

  const control: Control = {
    database: openControlDatabase(join(dataFolder, 'control.db')),
    now,
    leaseMs: options.leaseMs ?? 60_000,
    scratch,
    signInTries: new SignInTries(now),
    signUps: new SerialQueue(),
  };
  const findRoute = routeFinder(controlRoutes);
  const server = await startHttpServer({
    host,
    port: options.port ?? 0,
    origins: options.pageOrigins ?? [],
    maxBodyBytes: MAX_BODY_BYTES,
    answer: async request => {
      const { route, parameters } = findRoute(request.method, request.url);
      return route.answer(request, parameters, control);
    },
    failed: (error, request) => reportFailure(`${request.method} ${request.url.replace(/\?.*/s, '')}`, error),
  });
  const thinning = setInterval(
    () => void thinBackups(control).catch(error => reportFailure('Thinning the backups', error)),
    options.thinEveryMs ?? 600_000,
  );
  thinning.unref();

  return {
    origin: `http://${host.includes(':') ? `[${host}]` : host}:${server.port}`,
    control,
    async close() {
      clearInterval(thinning);
      await server.close();
      control.database.close();
    },
  };
}

function reportFailure(work: string, error: unknown): void {
  console.error(`${work} failed:`, error);
}
