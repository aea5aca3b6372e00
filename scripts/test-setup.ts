import { buildProcesses } from './build-processes.mjs';

/** Tests that start a process or a worker thread run the bundle, as users do. */
export const setup = buildProcesses;
