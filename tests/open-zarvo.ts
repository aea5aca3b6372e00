import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { onTestFinished } from 'vitest';
import { startControlService } from '../control/src/service';
import { temporaryFolder } from '../control/testing/shop';
import { BUILT } from '../desktop/testing/open-window';
import { startZarvo, type Zarvo } from '../desktop/testing/start-zarvo';
import { Typist } from './typing';

/** Makes a computer's disk: whoever opens Zarvo on it again finds what was there. */
export async function newComputer(): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'zarvo-computer-'));
  // The folder may need several tries, since the browser of a killed process writes for another moment.
  onTestFinished(() => rm(folder, { recursive: true, force: true, maxRetries: 10 }));
  return folder;
}

export async function openZarvo(
  folder: string,
  environment: NodeJS.ProcessEnv = {},
  program = join(BUILT, 'desktop', 'main.js'),
): Promise<Zarvo> {
  const zarvo = await startZarvo({ program, folder, environment });
  onTestFinished(async () => {
    zarvo.process.kill('SIGKILL');
    await zarvo.ended;
  });
  return zarvo;
}

/** A service that several computers share, and how one is switched on with it. */
export async function openSharedService(leaseMs: number) {
  const service = await startControlService({
    dataFolder: await temporaryFolder(),
    leaseMs,
    pageOrigins: [PAGE_ORIGIN],
  });
  onTestFinished(() => service.close());
  const start = async (disk: string) => {
    const zarvo = await openZarvo(disk, { ZARVO_CONTROL_URL: service.origin });
    return { ...zarvo, typist: await Typist.at(zarvo) };
  };
  return { start };
}
