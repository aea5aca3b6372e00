/*
 * Lays out a package folder for each case and checks whether openUpdater gives an updater or null,
 * without logging anything. The cases run on Linux alone, where the start file in APPIMAGE counts.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { makeKeys } from '../../../testing/update-feed';
import { openUpdater } from './open-updater';

const FEED = 'https://updates.example/zarvo';
const { publicKey } = makeKeys();
const SIGNED = { version: '0.1.0', updates: { feed: FEED, publicKey } };
/**
 * The key without a feed: updates then depend on the feed that the environment names.
 */
const WITHOUT_FEED = { version: '0.1.0', updates: { publicKey } };

test.runIf(process.platform === 'linux').each([
  ['a package that is started as one', true, SIGNED, 'zarvo', {}],
  ['one that is told the feed', true, WITHOUT_FEED, 'zarvo', { ZARVO_UPDATE_FEED: FEED }],
  ['one without a feed', false, WITHOUT_FEED, 'zarvo', {}],
  ['one that nobody signs for', false, { version: '0.1.0' }, 'zarvo', { ZARVO_UPDATE_FEED: FEED }],
  ['one started past its start file', false, SIGNED, null, {}],
  ['one started from within another application', false, SIGNED, 'other', {}],
  ['a program built in place', false, null, 'zarvo', {}],
])('%s has updates: %s', async (_, has, record, startFile, environment) => {
  const folder = await mkdtemp(join(tmpdir(), 'zarvo-package-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  // The trailing slash must not matter: the parent of "0.1.0/" is still the package folder.
  const resources = join(folder, '0.1.0/');
  await mkdir(resources);
  // Without a record no package.json is written, which is how a program built in place looks.
  if (record) await writeFile(join(resources, 'package.json'), JSON.stringify(record));
  const started = startFile ? { APPIMAGE: join(folder, startFile) } : {};
  const log = vi.fn();
  const updater = await openUpdater(resources, { ...started, ...environment }, log);
  expect([updater !== null, log.mock.calls]).toEqual([has, []]);
});
