import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Frame, FrameLocator, Page } from 'playwright';
import type { LaunchTraceLine } from '../src/launch-trace';
import { BROWSER_WAIT_MS, watchScreen } from './open-window';

const LOOK_EVERY_MS = 20;

/** The whole desktop process, as its user has it. */
export interface Zarvo {
  process: ChildProcess;
  /** The window: real keys, clicks and pictures. */
  screen: Page;
  strip: FrameLocator;
  /** The shown tab's page. */
  tab: FrameLocator;
  /** The pages themselves, to run scripts in. */
  page(view: 'strip' | 'tab'): Promise<Frame>;
  /** Milliseconds from the start of the process to each step so far. */
  steps(): Promise<Map<string, number>>;
  /** The exit code, once the process has ended. */
  ended: Promise<number | null>;
}

export interface ZarvoStart {
  /** The script of the built process. */
  main: string;
  /** Everything that the process keeps; one folder is one computer. */
  folder: string;
  environment?: NodeJS.ProcessEnv;
}

export async function startZarvo({ main, folder, environment }: ZarvoStart): Promise<Zarvo> {
  const userData = join(folder, 'data');
  const trace = join(folder, 'trace');
  await rm(trace, { force: true });
  const child = spawn(process.execPath, ['--enable-source-maps', main], {
    env: {
      ...process.env,
      // Where files are saved without a dialog.
      HOME: folder,
      ZARVO_HEADLESS: '1',
      ZARVO_DEBUG_PORT: '0',
      ZARVO_USER_DATA_DIR: userData,
      ZARVO_LAUNCH_TRACE: trace,
      ...environment,
    },
    stdio: ['ignore', 'ignore', 'inherit'],
  });
  const ended = once(child, 'exit').then(([code]) => code);
  const limit = Date.now() + BROWSER_WAIT_MS;
  const steps = () => readSteps(trace);
  while (!(await steps()).has('tabs-started')) {
    if (child.exitCode !== null || Date.now() > limit) throw new Error('The window has not opened');
    await pause(LOOK_EVERY_MS);
  }
  const screen = await watchScreen(userData);
  return {
    process: child,
    screen,
    strip: screen.frameLocator('iframe.strip'),
    tab: screen.frameLocator('iframe.tab.shown'),
    page: async view => {
      const frame = await (await screen.waitForSelector(`iframe.${view}.shown`)).contentFrame();
      if (!frame) throw new Error(`The window shows no ${view}`);
      return frame;
    },
    steps,
    ended,
  };
}

async function readSteps(file: string): Promise<Map<string, number>> {
  const text = await readFile(file, 'utf8').catch(() => '');
  const whole = text.slice(0, text.lastIndexOf('\n') + 1).split('\n');
  const lines = whole.flatMap((line): LaunchTraceLine[] => (line ? [JSON.parse(line)] : []));
  const begin = lines.find(line => line.name === 'process-start')?.t ?? 0;
  return new Map(lines.map(line => [line.name, line.t - begin]));
}
