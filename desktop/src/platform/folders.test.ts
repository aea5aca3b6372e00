/*
 * Checks the choice between the local and the roaming folder of Windows, within a temporary home.
 */
import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { userDataFolder } from './folders';

test('books on Windows stay off the network, unless they have lain there before', async () => {
  const home = await mkdtemp(join(tmpdir(), 'zarvo-home-'));
  onTestFinished(() => rm(home, { recursive: true }));
  const [APPDATA, LOCALAPPDATA] = [join(home, 'Roaming'), join(home, 'Local')];
  // A function, since the answer depends on the disk: the same call is made before and after the
  // roaming folder exists.
  const folder = () => userDataFolder({ APPDATA, LOCALAPPDATA }, 'win32');
  expect(folder()).toBe(join(LOCALAPPDATA, 'Zarvo'));
  await mkdir(join(APPDATA, 'Zarvo'), { recursive: true });
  expect(folder()).toBe(join(APPDATA, 'Zarvo'));
});
