import { buildAll } from './build.mjs';

/** Tests that start a process, a worker thread or the pages run the build, as users do. */
export const setup = buildAll;
