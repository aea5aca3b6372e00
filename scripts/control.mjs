import { setUpPackages } from './setup.mjs';

// The control service by itself, for a server: no window, no browser.

setUpPackages();
const { buildProcesses } = await import('./build-processes.mjs');
await buildProcesses();
process.setSourceMapsEnabled(true);
await import('../dist/control/main.js');
