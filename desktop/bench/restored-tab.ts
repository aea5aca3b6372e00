import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { createCompany, end, openBuilt, untilYearOpen } from '../testing/built-zarvo';
import type { Zarvo } from '../testing/start-zarvo';

// How long a shopkeeper waits in the morning: from the start of the process to the tab of yesterday, with its year open.
// A second tab then shows how quickly one gives way to the other.

const STARTS = 7;
const LIMIT_MS = 2_000;
const FRAME_MS = 1_000 / 60;
const SWITCHES = 20;
const PAUSE_MS = 50;
const SETTLED_MS = 1_000;

const STEPS = {
  'script of the process begins': 'main-start',
  'account service answers': 'control-service-started',
  'saved account read': 'account-loaded',
  'engine started': 'backend-spawn',
  'engine ready': 'backend-ready',
  'browser ready for the pages': 'window-created',
  'first paint of the page': 'tab-painted',
  'company of the open year shown': 'company',
  'menu can be used': 'menu-ready',
};

const folder = await mkdtemp(join(tmpdir(), 'zarvo-morning-'));
try {
  const first = await openBuilt(folder);
  await createCompany(first);
  await end(first);

  const starts: Map<string, number>[] = [];
  const switches: number[] = [];
  for (let start = 0; start < STARTS; start += 1) {
    const zarvo = await openBuilt(folder);
    starts.push(await untilYearOpen(zarvo));
    if (start === STARTS - 1) switches.push(...(await switchTabs(zarvo)));
    await end(zarvo);
  }
  console.log(`From process start, ${STARTS} starts${' '.repeat(15)}median   slowest`);
  for (const [text, step] of Object.entries(STEPS)) {
    const limit = step === 'menu-ready' ? `   (limit ${LIMIT_MS} ms)` : '';
    print(
      text,
      starts.map(steps => steps.get(step) ?? Number.NaN),
      limit,
    );
  }
  print('\nFrom the key to the other tab’s frame', switches, `   (a frame takes ${FRAME_MS.toFixed(0)} ms)`);
} finally {
  await rm(folder, { recursive: true, force: true, maxRetries: 10 });
}

/**
 * Measures from the key to the moment when the window's own page shows the other frame; the way of the key is counted
 * too.
 */
async function switchTabs({ screen, strip }: Zarvo): Promise<number[]> {
  await screen.keyboard.press('Control+Shift+D');
  await strip.getByRole('tab').nth(1).waitFor();
  await pause(SETTLED_MS);
  await screen.evaluate(`{
    window.shownAt = [];
    new MutationObserver(() => shownAt.push(performance.timeOrigin + performance.now()))
      .observe(document.body, { subtree: true, attributeFilter: ['class'] });
  }`);
  const spans: number[] = [];
  for (let number = 0; number < SWITCHES; number += 1) {
    await screen.evaluate('shownAt.length = 0');
    const pressed = performance.timeOrigin + performance.now();
    await screen.keyboard.press('Control+Tab');
    await pause(PAUSE_MS);
    spans.push(Number(await screen.evaluate('shownAt[0]')) - pressed);
  }
  return spans;
}

function print(text: string, times: number[], note = ''): void {
  times.sort((one, other) => one - other);
  const [median, slowest] = [times[Math.floor(times.length / 2)], times.at(-1)].map(time =>
    `${time?.toFixed(0)} ms`.padStart(10),
  );
  console.log(`${text.padEnd(39)}${median}${slowest}${note}`);
}
