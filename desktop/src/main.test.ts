/*
 * Starts the built program as a child process and judges it from outside, by its trace file, its
 * error output, its exit code and the processes that run. Each test has its own temporary folder
 * for user data and trace, which start passes on through the environment.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readFile, readlink, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BROWSER_WAIT_MS, BUILT } from '../testing/open-window';
import type { LaunchTraceLine } from './launch-trace';

const WAIT = { timeout: BROWSER_WAIT_MS, interval: 50 };

let folder: string;
let traceFile: string;
const started: ChildProcess[] = [];

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'zarvo-main-'));
  traceFile = join(folder, 'trace');
});

afterEach(async () => {
  // splice empties the list as it hands the children over, so the next test begins with none.
  for (const child of started.splice(0)) child.kill('SIGKILL');
  // Killed processes may take a moment to let go of the folder, so its removal is tried again
  // until it works.
  await vi.waitFor(() => rm(folder, { recursive: true, force: true }), WAIT);
}, BROWSER_WAIT_MS);

function start(environment: NodeJS.ProcessEnv = {}): ChildProcess {
  // The caller's values come last, so a test can replace any of the defaults.
  const env = {
    ...process.env,
    ZARVO_HEADLESS: '1',
    ZARVO_USER_DATA_DIR: join(folder, 'data'),
    ZARVO_LAUNCH_TRACE: traceFile,
    ...environment,
  };
  const child = spawn(process.execPath, [join(BUILT, 'desktop', 'main.js')], {
    env,
    stdio: ['ignore', 'ignore', 'pipe'],
  });
  started.push(child);
  return child;
}

async function trace(): Promise<LaunchTraceLine[]> {
  const text = await readFile(traceFile, 'utf8');
  return text.split('\n').flatMap(line => (line ? [JSON.parse(line)] : []));
}

async function traced(...names: string[]): Promise<LaunchTraceLine[]> {
  // Until the program has written its first line the file is missing; that failure is retried just
  // like a missing name.
  return vi.waitFor(async () => {
    const lines = await trace();
    expect(lines.map(line => line.name)).toEqual(expect.arrayContaining(names));
    return lines;
  }, WAIT);
}

/** Finds the browser's process, which the browser names in the lock of its profile. */
async function browserProcess(): Promise<number> {
  const lock = await readlink(join(folder, 'data', 'browser', 'SingletonLock'));
  // The link's target is the host name, a hyphen and the process id. The host name may have
  // hyphens itself, so the last one counts: "my-host-4711" gives 4711.
  return Number(lock.slice(lock.lastIndexOf('-') + 1));
}

function runs(processId: number): boolean {
  try {
    // Signal 0 is not delivered; it only tests whether the process exists, and throws when it
    // doesn't.
    return process.kill(processId, 0);
  } catch {
    return false;
  }
}

test.runIf(process.platform === 'linux')(
  'a start is traced step by step, a second one ends at once, and a killed process leaves no browser',
  async () => {
    const first = start();
    const lines = await traced('window-shown', 'strip-painted', 'tab-painted');
    // Pages report their lines later than the steps happened, so the order in the file says
    // little. Each line's own time decides.
    const steps = lines.toSorted((a, b) => a.t - b.t).map(line => line.name);
    expect(steps[0]).toBe('process-start');
    expect(steps).toEqual(
      expect.arrayContaining([
        'main-start',
        'crash-reports-started',
        'ready',
        'window-created',
        'strip-navigate',
        'strip-dom-ready',
        'tab-dom-ready',
      ]),
    );

    const browser = await browserProcess();
    // The second start shares the first one's data folder. Its relative trace path turns tracing
    // off, so the first one's record stays as it is.
    const second = start({ ZARVO_LAUNCH_TRACE: 'relative' });
    const [told] = await once(second.stderr ?? second, 'data');
    expect(String(told)).toContain('Zarvo runs here already, without a window.');
    expect(await once(second, 'exit')).toEqual([1, null]);
    // The first process has no exit code yet and its browser still runs, so the second start has
    // disturbed neither.
    expect([first.exitCode, runs(browser)]).toEqual([null, true]);

    // SIGKILL can't be handled, so the browser has to go without any help from the process that
    // started it.
    first.kill('SIGKILL');
    await vi.waitUntil(() => !runs(browser), WAIT);
  },
  BROWSER_WAIT_MS,
);

test.each([
  ['a relative setting', { ZARVO_USER_DATA_DIR: 'data' }, 'ZARVO_USER_DATA_DIR must be an absolute path'],
  [
    'a computer without a browser',
    {
      PATH: '',
      HOME: '',
      ProgramFiles: '',
      'ProgramFiles(x86)': '',
      LOCALAPPDATA: '',
      ZARVO_BROWSER_BIN: '',
    },
    'Install Chromium, Google Chrome or Microsoft Edge.',
  ],
  [
    'a browser that is none',
    { ZARVO_BROWSER_BIN: '/nowhere/browser' },
    '/nowhere/browser could not be started',
  ],
])(
  '%s stops the start with its sentence',
  async (_, environment, sentence) => {
    const child = start(environment);
    let errors = '';
    child.stderr?.on('data', text => {
      errors += text;
    });
    // "close" waits for the end of the error output, so the whole text is there to be checked.
    expect(await once(child, 'close')).toEqual([1, null]);
    expect(errors).toContain(sentence);
    // Indented lines that begin with "at" are stack frames; the user is to see the sentence
    // without them.
    expect(errors).not.toMatch(/^\s+at /m);
  },
  BROWSER_WAIT_MS,
);

test('a folder that cannot be written stops the start with its sentence', async () => {
  // No folder can be made beneath a plain file, whatever rights the test runs with.
  await writeFile(join(folder, 'file'), '');
  const child = start({ ZARVO_USER_DATA_DIR: join(folder, 'file', 'data') });
  const [text] = await once(child.stderr ?? child, 'data');
  expect(String(text)).toContain(`The folder ${join(folder, 'file', 'data')} cannot be written`);
  expect(await once(child, 'close')).toEqual([1, null]);
});
