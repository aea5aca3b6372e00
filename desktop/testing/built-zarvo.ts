import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { startZarvo, type Zarvo } from './start-zarvo';

// The built application as benches use it.

/** Everything that was built; a bench's own bundle lies two folders further down. */
export const BUILT = fileURLToPath(new URL('../..', import.meta.url));
const LOOK_EVERY_MS = 50;

export function openBuilt(folder: string, environment?: NodeJS.ProcessEnv): Promise<Zarvo> {
  return startZarvo({
    program: join(BUILT, 'desktop', 'main.js'),
    folder,
    ...(environment && { environment }),
  });
}

export async function end({ process, ended }: Zarvo): Promise<void> {
  process.kill('SIGTERM');
  await ended;
}

/** Makes the first company by the window's own form. */
export async function createCompany({ tab, screen }: Zarvo): Promise<void> {
  await tab.getByLabel('Email').waitFor();
  await screen.keyboard.press('F9');
  const entries = {
    'Your name': 'Lakshmi',
    'Business name': 'Sri Lakshmi Traders',
    GSTIN: '37ABCDE1234F1ZZ',
    Place: 'Guntur',
    Email: 'lakshmi@example.in',
    Password: 'a long password',
  };
  for (const [label, text] of Object.entries(entries))
    await tab.getByLabel(label, { exact: true }).fill(text);
  await screen.keyboard.press('F3');
  await tab.getByRole('button', { name: 'Sri Lakshmi Traders' }).waitFor();
}

/** Waits until the year of the saved tab is open, and gives the steps until then. */
export async function untilYearOpen(zarvo: Zarvo): Promise<Map<string, number>> {
  for (;;) {
    const steps = await zarvo.steps();
    if (steps.has('menu-ready')) return steps;
    await pause(LOOK_EVERY_MS);
  }
}
