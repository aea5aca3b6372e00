import { writeSync } from 'node:fs';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { Refusal } from '@zarvo/service/refusal';
import { refusalOf } from '@zarvo/service/storage-refusal';
import { installYear } from './install/install-year';
import { mayReplace } from './install/replaced-lock';
import { liftYear } from './lift-year';
import { BUILD } from './outside/build';
import { readInstallConfig, readManagedConfig } from './outside/managed-config';
import { serveYear } from './process/serve-year';

const COMMANDS: Record<string, (file: string) => Promise<void> | void> = {
  '--build-info': () => console.log(JSON.stringify(BUILD)),
  '--install-config': async file => installYear(await readInstallConfig(file), tellProgress, readTyped),
  '--may-replace': async folder =>
    console.log(
      JSON.stringify({ may_replace: await mayReplace(join(folder, 'data.db'), await readTyped()) }),
    ),
  '--lift-config': async file => liftYear(await readManagedConfig(file), tellProgress),
  '--managed-config': async file => serveYear(await readManagedConfig(file)),
};

const [argument = ''] = process.argv.slice(2);
const [name = '', file = ''] = argument.split(/=(.*)/s);
const command = Object.hasOwn(COMMANDS, name) ? COMMANDS[name] : undefined;

try {
  if (!command) throw new Refusal(400, 'Zarvo starts this program by itself.');
  await command(file);
} catch (error) {
  if (!(error instanceof Refusal)) console.error(error);
  // The last line is shown to the user as it stands.
  const sentence = refusalOf(error)?.message ?? 'The books of this year cannot be opened.';
  process.stderr.write(`${sentence}\n`, () => process.exit(1));
}

/** What the user has typed comes this way: it stands in no file, and in no list of processes. */
function readTyped(): Promise<string> {
  return text(process.stdin);
}

/** At once, also in the middle of work that lets nothing else have its turn. */
function tellProgress(phase: string, done: number, total: number): void {
  writeSync(process.stdout.fd, `${JSON.stringify({ phase, done, total })}\n`);
}
