import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { buildAll } from './build.mjs';
import { giveUp, root, setUp } from './setup.mjs';

setUp();
await buildAll();

const hasDisplay = process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY;
if (!hasDisplay && !process.env.ZARVO_HEADLESS) {
  giveUp('There is no display here to show the window on. Set ZARVO_HEADLESS=1 to run Zarvo without one.');
}

const zarvo = spawn(process.execPath, ['--enable-source-maps', join(root, 'dist', 'desktop', 'main.js')], {
  stdio: 'inherit',
});
// This process waits for Zarvo, which asks and backs up before it ends: Ctrl+C and the end of the terminal reach both.
for (const signal of ['SIGINT', 'SIGHUP']) process.on(signal, () => undefined);
process.on('SIGTERM', () => zarvo.kill('SIGTERM'));
zarvo.on('exit', code => process.exit(code ?? 1));
