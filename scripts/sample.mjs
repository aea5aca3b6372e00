/*
 * Sets up and builds the program, makes the sample data if its folder is absent, then starts the
 * program in this same process. Later runs find the folder and go on with its books.
 */
import { spawnSync } from 'node:child_process';
import { existsSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { buildAll } from './build.mjs';
import { giveUp, root, setUp } from './setup.mjs';

// Starts Zarvo as a shop has it after a year, with data of its own: the user's stays as it is.

const SIGN_IN = { email: 'sample@shop.example', password: 'a sample shop' };
const folder = join(root, '.cache', 'sample');

setUp();
await buildAll();
if (!existsSync(folder)) {
  const { bundleTool } = await import('./bundle-tool.mjs');
  const maker = join(root, 'dist', 'scripts', 'sample-shop.js');
  await bundleTool(join(root, 'scripts', 'sample-shop.ts'), maker);
  console.log('Making a year of books…');
  const { status } = spawnSync(process.execPath, [maker, folder, SIGN_IN.email, SIGN_IN.password], {
    stdio: 'inherit',
  });
  // The folder's existence alone marks the sample as made, so a half-made one must go, or the next
  // run would start with it. A maker ended by a signal has the status null and lands here too.
  if (status !== 0) {
    rmSync(folder, { recursive: true, force: true });
    giveUp('The sample shop could not be made.');
  }
}
console.log(`Sign in as ${SIGN_IN.email} with the password “${SIGN_IN.password}”. Its data: ${folder}
Devices and Backups (Alt+8, X) makes this computer the main device, which may change the books.`);
// Must be set before the import, which runs the start script with this environment.
process.env.ZARVO_USER_DATA_DIR = folder;
delete process.env.ZARVO_CONTROL_URL;
await import('./start.mjs');
