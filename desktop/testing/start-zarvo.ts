import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Frame, FrameLocator, Page } from 'playwright';
import type { LaunchTraceLine } from '../src/launch-trace';
import { BROWSER_WAIT_MS, watchScreen } from './open-window';

const LOOK_EVERY_MS = 20;

/** The whole application, as its user has it. */
export interface Zarvo extends ZarvoWindow {
  process: ChildProcess;
  /** The exit code, once the process has ended. */
  ended: Promise<number | null>;
}

export interface ZarvoWindow {
  /** The window as its user has it: real keys, clicks and pictures. */
  screen: Page;
  strip: FrameLocator;
  /** The shown tab's page. */
  tab: FrameLocator;
  /** The pages themselves, to run scripts in. */
  page(view: 'strip' | 'tab'): Promise<Frame>;
  /** Milliseconds from the start of the process to each step so far. */
  steps(): Promise<Map<string, number>>;
}

export interface ZarvoStart {
  /** The script of the built process, or what a package is started by. */
  program: string;
  /** Everything that the process keeps; one folder is one computer. */
  folder: string;
  environment?: NodeJS.ProcessEnv;
}

export async function startZarvo({ program, folder, environment }: ZarvoStart): Promise<Zarvo> {
  await rm(traceOf(folder), { force: true });
  const command = program.endsWith('.js') ? [process.execPath, '--enable-source-maps', program] : [program];
  const [file = '', ...parameters] = command;
  const child = spawn(file, parameters, {
    env: {
      ...process.env,
      // The browser saves files here where it shows no dialog.
      HOME: folder,
      ZARVO_HEADLESS: '1',
      ZARVO_DEBUG_PORT: '0',
      ZARVO_USER_DATA_DIR: join(folder, 'data'),
      ZARVO_LAUNCH_TRACE: traceOf(folder),
      ...environment,
    },
    stdio: ['ignore', 'ignore', 'inherit'],
  });
  const ended = once(child, 'exit').then(([code]) => code);
  return { process: child, ended, ...(await windowOf(folder, () => child.exitCode === null)) };
}

/** The window of whichever process has this computer's disk, once it is open. */
export async function windowOf(folder: string, isRunning = () => true): Promise<ZarvoWindow> {
  const limit = Date.now() + BROWSER_WAIT_MS;
  const steps = () => readSteps(traceOf(folder));
  while (!(await steps()).has('tabs-started')) {
    if (!isRunning() || Date.now() > limit) throw new Error('The window has not opened');
    await pause(LOOK_EVERY_MS);
  }
  const screen = await watchScreen(join(folder, 'data'));
  return {
    screen,
    strip: screen.frameLocator('iframe.strip'),
    tab: screen.frameLocator('iframe.tab.shown'),
    page: async view => {
      const frame = await (await screen.waitForSelector(`iframe.${view}.shown`)).contentFrame();
      if (!frame) throw new Error(`The window shows no ${view}`);
      return frame;
    },
    steps,
  };
}

/** Where the steps of a start are written down. */
export function traceOf(folder: string): string {
  return join(folder, 'trace');
}

async function readSteps(file: string): Promise<Map<string, number>> {
  const text = await readFile(file, 'utf8').catch(() => '');
  const whole = text.slice(0, text.lastIndexOf('\n') + 1).split('\n');
  const lines = whole.flatMap((line): LaunchTraceLine[] => (line ? [JSON.parse(line)] : []));
  const begin = lines.find(line => line.name === 'process-start')?.t ?? 0;
  return new Map(lines.map(line => [line.name, line.t - begin]));
}
