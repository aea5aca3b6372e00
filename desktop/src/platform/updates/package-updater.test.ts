/*
 * Drives the updater from a signed feed to the switched folder, with archives packed by tar and a
 * feed that the tests control. install() lays out a folder in which 0.1.0 runs and hands back the
 * feed, the collected log and offers, and start(), which makes an updater over them. A test offers
 * a release, lets check() fetch it and end() switch to it, then reads 'current' and the folder's
 * listing. The table of cases takes the same path with one thing wrong each time and expects the
 * folder as it was.
 */
import { execFileSync } from 'node:child_process';
import { mkdir, mkdtemp, readdir, readFile, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { makeKeys, UpdateFeed } from '../../../testing/update-feed';
import { Installation } from './installation';
import { PackageUpdater } from './package-updater';

const RUNS = 'echo \'{"version":"0.2.0"}\'';
/**
 * The sorted listing of the folder as install() leaves it, so a new version's folder or a leftover
 * 'update.download' would show.
 */
const UNCHANGED = ['0.1.0', 'current', 'zarvo'];

async function makeFolder(): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'zarvo-updates-'));
  onTestFinished(() => rm(folder, { recursive: true, force: true, maxRetries: 5 }));
  return folder;
}

/** The engines of these packages are scripts, which Windows doesn't run. */
const unixTest = test.skipIf(process.platform === 'win32');

/**
 * Copies 'current' at the moment of its start, so 'opened' tells which version was current when
 * the program was opened.
 */
const STARTER = '#!/bin/sh\ncd "$(dirname "$0")" && cp current opened\n';

/** As small as a package can be: its engine says what it is. */
async function makeArchive(version: string, engine = RUNS): Promise<Buffer> {
  const folder = await makeFolder();
  const backend = join(folder, 'zarvo', version, 'backend');
  await mkdir(backend, { recursive: true });
  await writeFile(join(backend, 'zarvo-backend'), `#!/bin/sh\n${engine}\n`, { mode: 0o755 });
  await writeFile(join(folder, 'zarvo', 'zarvo'), STARTER, { mode: 0o755 });
  return execFileSync('tar', ['-cz', '-C', folder, 'zarvo']);
}

async function install() {
  const folder = await makeFolder();
  await mkdir(join(folder, '0.1.0'));
  await writeFile(join(folder, 'current'), '0.1.0\n');
  await writeFile(join(folder, 'zarvo'), 'of an older package');
  const feed = await UpdateFeed.open();
  const log: string[] = [];
  const offers: string[] = [];
  // Another call is like another run of the application: a new updater that remembers nothing,
  // over the same folder, feed, log and offers.
  const start = (running = '0.1.0') => {
    const updater = new PackageUpdater({
      installation: new Installation(folder, running),
      feed: feed.url,
      publicKey: feed.publicKey,
      log: (_, message) => log.push(String(message)),
    });
    updater.on('downloaded', version => offers.push(version));
    return updater;
  };
  const current = async () => (await readFile(join(folder, 'current'), 'utf8')).trim();
  const files = async () => (await readdir(folder)).toSorted();
  return { folder, feed, log, offers, start, current, files };
}

type Shop = Awaited<ReturnType<typeof install>>;

unixTest('a newer version lies beside the running one until the end, which can lead to it', async () => {
  const { folder, feed, offers, start, current, files } = await install();
  const updater = start();
  feed.offer('0.2.0', await makeArchive('0.2.0'));
  await updater.check();
  // The second check compares 0.2.0 with the 0.2.0 that is already there, so it neither downloads
  // nor offers it again.
  await updater.check();
  expect([offers, feed.downloads, await current()]).toEqual([['0.2.0'], 1, '0.1.0']);

  updater.openAgain();
  await updater.end();
  expect(await current()).toBe('0.2.0');
  // The started script writes this file in its own time; until then a missing file reads as empty
  // and the poll goes on.
  const opened = () => readFile(join(folder, 'opened'), 'utf8').catch(() => '');
  await expect.poll(opened).toBe('0.2.0\n');

  const next = start('0.2.0');
  // Newer by its numbers, though as text '0.10.0' sorts before '0.2.0'.
  feed.offer('0.10.0', await makeArchive('0.10.0'));
  await next.check();
  await next.end();
  expect(await current()).toBe('0.10.0');
  // The switch to 0.10.0 keeps 0.2.0, which ran until now, and clears away 0.1.0.
  expect(await files()).toEqual(['0.10.0', '0.2.0', 'current', 'opened', 'zarvo']);
});

unixTest('what has downloaded before the power went is offered again without a download', async () => {
  const { feed, offers, start } = await install();
  feed.offer('0.2.0', await makeArchive('0.2.0'));
  await start().check();
  // The first updater never came to end(). This one finds the folder of 0.2.0, skips the download
  // and still emits the offer.
  await start().check();
  expect([offers, feed.downloads]).toEqual([['0.2.0', '0.2.0'], 1]);
});

unixTest('a version that somebody has put in by hand is not replaced by an older one', async () => {
  const { folder, feed, start, current } = await install();
  const updater = start();
  feed.offer('0.2.0', await makeArchive('0.2.0'));
  await updater.check();
  // Written between check() and end(): the updater still holds 0.2.0 as downloaded, so the
  // comparison with 'current' has to happen at the switch itself.
  await writeFile(join(folder, 'current'), '0.3.0\n');
  await updater.end();
  expect(await current()).toBe('0.3.0');
});

const CASES: [string, (shop: Shop) => unknown, string][] = [
  [
    'signed by somebody else',
    async ({ feed }) => feed.offer('0.2.0', await makeArchive('0.2.0'), makeKeys()),
    'is not signed by Zarvo',
  ],
  [
    'an old release under a new number',
    async ({ feed }) => {
      feed.offer('0.0.9', await makeArchive('0.0.9'));
      // The version is among the signed bytes, so the signature made for 0.0.9 doesn't hold for
      // 0.2.0.
      if (feed.release) feed.release.version = '0.2.0';
    },
    'is not signed by Zarvo',
  ],
  ['no release at all', () => undefined, 'is not signed by Zarvo'],
  ['older', async ({ feed }) => feed.offer('0.0.9', await makeArchive('0.0.9')), '0.1.0 is the newest'],
  ['the same', async ({ feed }) => feed.offer('0.1.0', await makeArchive('0.1.0')), '0.1.0 is the newest'],
  [
    'cut off on the way',
    async ({ feed }) => {
      feed.offer('0.2.0', await makeArchive('0.2.0'));
      // The connection breaks once the first 50 bytes are written, so the body ends in an error
      // before any size or hash is compared.
      feed.send = response => {
        response.write(feed.archive.subarray(0, 50), () => response.destroy());
      };
    },
    'terminated',
  ],
  [
    'another file than the one that was signed',
    async ({ feed }) => {
      feed.offer('0.2.0', await makeArchive('0.2.0'));
      // Zeros of the same length pass the count of bytes, so here the hash has to tell the
      // difference.
      feed.archive = Buffer.alloc(feed.archive.length);
    },
    'is not the file that was signed',
  ],
  [
    'longer than what was signed',
    async ({ feed }) => {
      feed.offer('0.2.0', await makeArchive('0.2.0'));
      // Twice the signed size: the updater stops reading at the chunk that goes beyond it, and the
      // count no longer matches.
      feed.archive = Buffer.concat([feed.archive, feed.archive]);
    },
    'is not the file that was signed',
  ],
  ['no archive', ({ feed }) => feed.offer('0.2.0', Buffer.from('no archive')), 'tar'],
  [
    'made for a newer system than this',
    async ({ feed }) => feed.offer('0.2.0', await makeArchive('0.2.0', 'exit 1')),
    'Zarvo 0.2.0 does not run on this computer',
  ],
];

unixTest.each(CASES)(
  'an update that is %s leaves the running version as it is',
  async (_, prepare, sentence) => {
    const shop = await install();
    await prepare(shop);
    const updater = shop.start();
    await updater.check();
    // Nothing has downloaded, so end() has to return without touching 'current'.
    await updater.end();
    expect([shop.offers, await shop.current(), await shop.files()]).toEqual([[], '0.1.0', UNCHANGED]);
    expect(shop.log).toEqual([expect.stringContaining(sentence)]);
  },
);

test.runIf(process.platform === 'linux')('so does a full disk', async () => {
  const { folder, feed, log, start, current, files } = await install();
  feed.offer('0.2.0', await makeArchive('0.2.0'));
  // Every write to /dev/full fails for want of space. The link has the name that the updater
  // downloads to, and must itself be gone afterwards.
  await symlink('/dev/full', join(folder, 'update.download'));
  await start().check();
  expect([await current(), await files()]).toEqual(['0.1.0', UNCHANGED]);
  expect(log).toEqual([expect.stringContaining('no space left on device')]);
});
