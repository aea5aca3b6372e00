import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { launchTrace } from './launch-trace';

export interface OwnControlService {
  origin: string;
  stop(): Promise<void>;
}

interface OwnControlServiceOptions {
  resources: string;
  userData: string;
  pageOrigin: string;
}

/** Runs the project's control service for this computer alone, so that nobody needs a server to begin. */
export async function startOwnControlService(options: OwnControlServiceOptions): Promise<OwnControlService> {
  const { resources, userData, pageOrigin } = options;
  const service = spawn(process.execPath, [join(resources, 'control', 'main.js')], {
    stdio: ['ignore', 'pipe', 'pipe'],
    windowsHide: true,
    env: {
      ...process.env,
      ZARVO_CONTROL_DATA: join(userData, 'control'),
      ZARVO_CONTROL_HOST: '127.0.0.1',
      ZARVO_CONTROL_PORT: '0',
      ZARVO_CONTROL_ENDS_WITH_PARENT: '1',
      ZARVO_PAGE_ORIGINS: pageOrigin,
    },
  });
  const ended = once(service, 'exit');
  let lastError = '';
  createInterface({ input: service.stderr }).on('line', line => {
    lastError = line;
    console.error(line);
  });
  const [answer] = await Promise.race([once(createInterface({ input: service.stdout }), 'line'), ended]);
  if (typeof answer !== 'string') throw new Error(`The account service could not be started: ${lastError}`);
  launchTrace('control-service-started');
  const { origin } = JSON.parse(answer);
  return {
    origin,
    stop: async () => {
      service.kill('SIGTERM');
      await ended;
    },
  };
}
