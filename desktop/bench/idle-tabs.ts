import { mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { FULL_YEAR, makeSampleBooks } from '../../engine/src/sample/sample-books';
import { startOwnControlService } from '../src/own-control-service';
import { type Activity, WorkSoFar } from '../testing/activity';
import { BUILT, createCompany, end, openBuilt, untilYearOpen } from '../testing/built-zarvo';
import type { Zarvo } from '../testing/start-zarvo';

// What ten open tabs of a large shop's year take of a computer while nobody touches them: it may be a laptop that stands
// on the counter without a plug. The
// service that keeps the accounts isn't counted: a shop has it on another computer.

const TABS = 10;
const LIMITS: Activity = { wakeUps: 50, busyPercent: 2 };
const SPAN_MS = 30_000;
/** The backup of the whole year is made and checked by then, and fields have their caret at rest. */
const SETTLED_MS = 60_000;

/** By what the command of a process has in it, the first that does. */
const KINDS = {
  '--type=renderer': 'pages',
  '--type=gpu-process': 'drawing',
  '--type=': 'browser’s services',
  '--remote-debugging-pipe': 'browser',
  '--managed-config': 'engine',
  'desktop/main.js': 'desktop process',
};

if (process.platform === 'linux') await measure();
else console.log('Only Linux tells how often processes wake.');

async function measure(): Promise<void> {
  const folder = await mkdtemp(join(tmpdir(), 'zarvo-idle-'));
  const service = await startOwnControlService({
    resources: BUILT,
    userData: join(folder, 'accounts'),
    pageOrigin: PAGE_ORIGIN,
  });
  const environment = { ZARVO_CONTROL_URL: service.origin };
  let zarvo: Zarvo | undefined;
  try {
    zarvo = await openBuilt(folder, environment);
    await createCompany(zarvo);
    await end(zarvo);
    await enlargeYear(join(folder, 'data'));

    zarvo = await openBuilt(folder, environment);
    await untilYearOpen(zarvo);
    await openTabs(zarvo);
    // Whoever watches the pages wakes them.
    await zarvo.screen.context().browser()?.close();
    await pause(SETTLED_MS);
    const before = workOf(zarvo);
    await pause(SPAN_MS);
    print(workOf(zarvo).since(before));
    await end(zarvo);
  } finally {
    // Asked to end after a failure, it would wait for somebody to answer its questions.
    zarvo?.process.kill('SIGKILL');
    await service.stop();
    await rm(folder, { recursive: true, force: true, maxRetries: 10 });
  }
}

async function enlargeYear(data: string): Promise<void> {
  const files = await readdir(data, { recursive: true });
  const books = join(data, files.find(file => basename(file) === 'data.db') ?? '');
  await rm(books);
  makeSampleBooks(books, FULL_YEAR);
}

async function openTabs({ screen, strip, tab }: Zarvo): Promise<void> {
  const tabs = strip.getByRole('tab');
  for (let open = await tabs.count(); open < TABS; open += 1) {
    await screen.keyboard.press('Control+T');
    await tabs.nth(open).waitFor();
    await tab.getByRole('status', { name: 'Backups' }).waitFor();
  }
}

function workOf({ process }: Zarvo): WorkSoFar {
  return new WorkSoFar(process.pid ?? 0, command => {
    const [, kind] = Object.entries(KINDS).find(([part]) => command.includes(part)) ?? [];
    return kind ?? 'others';
  });
}

function print(kinds: ReadonlyMap<string, Activity>): void {
  console.log(`${TABS} tabs that nobody touches${' '.repeat(5)}wake-ups a second   share of a processor`);
  const total = { wakeUps: 0, busyPercent: 0 };
  for (const [kind, activity] of kinds) {
    printLine(kind, activity);
    total.wakeUps += activity.wakeUps;
    total.busyPercent += activity.busyPercent;
  }
  printLine('together', total, `   (limits ${LIMITS.wakeUps} and ${LIMITS.busyPercent} %)`);
}

function printLine(kind: string, { wakeUps, busyPercent }: Activity, note = ''): void {
  console.log(
    `${kind.padEnd(30)}${wakeUps.toFixed(1).padStart(19)}${busyPercent.toFixed(2).padStart(21)} %${note}`,
  );
}
