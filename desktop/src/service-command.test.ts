/*
 * Runs the built command in a process of its own and compares what it writes to the error output,
 * once with an empty data folder and once with an accounts folder named by the environment.
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { BUILT } from '../testing/open-window';

test('a command on a computer without accounts says what to do first, and names only a folder that was set', () => {
  const folder = mkdtempSync(join(tmpdir(), 'zarvo-command-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  // The case's own variables come last, so that they win over those inherited from the test run.
  const refusal = (environment: NodeJS.ProcessEnv) =>
    spawnSync(process.execPath, [join(BUILT, 'desktop', 'service-command.js'), 'next-year'], {
      encoding: 'utf8',
      env: { ...process.env, ZARVO_USER_DATA_DIR: folder, ...environment },
    }).stderr;
  expect(refusal({})).toBe(
    'Zarvo has no accounts on this computer yet. Open it and create your company, then give this command again.\n',
  );
  const set = join(folder, 'elsewhere');
  expect(refusal({ ZARVO_CONTROL_DATA: set })).toBe(
    `There are no accounts in ${set}, the folder that ZARVO_CONTROL_DATA names.\n`,
  );
});
