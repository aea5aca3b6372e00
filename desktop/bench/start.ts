import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import type { LaunchTraceLine } from '../src/launch-trace';
import { startBrowser } from '../src/platform/browser';

// How long the user waits for the window, read from the launch trace, beside what the browser takes for itself.

/** Beside this file's bundle. */
const MAIN = fileURLToPath(new URL('../main.js', import.meta.url));
const STARTS = 7;
const WANTED_MS = 1_000;
const PAUSE_MS = 50;
const LONGEST_START_MS = 60_000;
const STEPS = {
  'browser alone, until it answers': 'browser-alone',
  'script of the process begins': 'main-start',
  'browser ready for the pages': 'window-created',
  'first paint of the strip': 'strip-painted',
  'first paint of the page': 'tab-painted',
};

const folder = await mkdtemp(join(tmpdir(), 'zarvo-start-'));
try {
  // The first start makes the browser's profile, which happens once on a computer.
  await traceStart(0);
  const starts: Map<string, number>[] = [];
  for (let start = 1; start <= STARTS; start += 1) {
    const alone = await browserAloneMs();
    starts.push((await traceStart(start)).set('browser-alone', alone));
  }
  console.log(`From process start, ${STARTS} starts${' '.repeat(15)}median   slowest`);
  for (const [text, step] of Object.entries(STEPS)) {
    const times = starts.map(start => start.get(step) ?? Number.NaN).sort((a, b) => a - b);
    const [median, slowest] = [times[(STARTS - 1) / 2], times.at(-1)].map(time =>
      `${time?.toFixed(0)} ms`.padStart(10),
    );
    const wanted = step.endsWith('-painted') ? `   wanted below ${WANTED_MS} ms` : '';
    console.log(`${text.padEnd(36)}${median}${slowest}${wanted}`);
  }
} finally {
  await rm(folder, { recursive: true, force: true, maxRetries: 5 });
}

/** Milliseconds from the start of the process to each step. */
async function traceStart(number: number): Promise<Map<string, number>> {
  const file = join(folder, `trace-${number}`);
  const env = {
    ...process.env,
    ZARVO_HEADLESS: '1',
    ZARVO_USER_DATA_DIR: join(folder, 'data'),
    ZARVO_LAUNCH_TRACE: file,
  };
  const zarvo = spawn(process.execPath, [MAIN], { env, stdio: ['ignore', 'ignore', 'inherit'] });
  const ended = once(zarvo, 'exit');
  const limit = setTimeout(() => zarvo.kill('SIGKILL'), LONGEST_START_MS);
  let steps = new Map<string, number>();
  while (!(steps.has('strip-painted') && steps.has('tab-painted'))) {
    if (zarvo.exitCode !== null || zarvo.signalCode !== null) throw new Error('The pages were not painted');
    await pause(PAUSE_MS);
    steps = await readSteps(file);
  }
  clearTimeout(limit);
  zarvo.kill('SIGTERM');
  await ended;
  return steps;
}

async function browserAloneMs(): Promise<number> {
  const begin = performance.now();
  const profile = join(folder, 'browser');
  const browser = await startBrowser({
    binary: process.env.ZARVO_BROWSER_BIN ?? '',
    profile,
    headless: true,
  });
  const took = performance.now() - begin;
  await browser.close();
  return took;
}

async function readSteps(file: string): Promise<Map<string, number>> {
  const text = await readFile(file, 'utf8').catch(() => '');
  const lines = text.split('\n').flatMap((line): LaunchTraceLine[] => (line ? [JSON.parse(line)] : []));
  const begin = lines.find(line => line.name === 'process-start')?.t ?? 0;
  return new Map(lines.map(line => [line.name, line.t - begin]));
}
