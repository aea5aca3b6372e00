import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { makeKeys } from '../../../testing/update-feed';
import { openUpdater } from './open-updater';

const FEED = 'https://updates.example/zarvo';
const { publicKey } = makeKeys();
const SIGNED = { version: '0.1.0', updates: { feed: FEED, publicKey } };

test.runIf(process.platform === 'linux').each([
  ['a package that is started as one', SIGNED, 'zarvo', {}, true],
  [
    'one that is told the feed',
    { ...SIGNED, updates: { publicKey } },
    'zarvo',
    { ZARVO_UPDATE_FEED: FEED },
    true,
  ],
  ['one without a feed', { ...SIGNED, updates: { publicKey } }, 'zarvo', {}, false],
  ['one that nobody signs for', { version: '0.1.0' }, 'zarvo', { ZARVO_UPDATE_FEED: FEED }, false],
  ['one started past its start file', SIGNED, null, {}, false],
  ['one started from within another application', SIGNED, 'other', {}, false],
  ['a program built in place', null, 'zarvo', {}, false],
])('%s has updates or not', async (_, record, startFile, environment, has) => {
  const folder = await mkdtemp(join(tmpdir(), 'zarvo-package-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const resources = join(folder, '0.1.0/');
  await mkdir(resources);
  if (record) await writeFile(join(resources, 'package.json'), JSON.stringify(record));
  const started = startFile ? { APPIMAGE: join(folder, startFile) } : {};
  const log = vi.fn();
  const updater = await openUpdater(resources, { ...started, ...environment }, log);
  expect([updater !== null, log.mock.calls]).toEqual([has, []]);
});
