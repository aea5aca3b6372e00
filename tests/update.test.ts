/*
 * Takes one installed package through an update on Linux, from the offer to the restarted window
 * and then its command line. Both packages carry the address and key of the same feed: 0.1.0 is
 * laid out on the disk of the test computer, 0.2.0 is archived and offered. The old and the new
 * window share that disk, so the tabs of one can be compared with those of the other.
 */
import { execFileSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { mkdir, readFile, readlink, rm, symlink } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { traceOf, windowOf, type ZarvoWindow } from '../desktop/testing/start-zarvo';
import { UpdateFeed } from '../desktop/testing/update-feed';
import { layOutPackage } from '../scripts/package.mjs';
import { newComputer, openZarvo } from './open-zarvo';

const PATIENCE = { timeout: 30_000, interval: 50 };

async function makePackage(folder: string, version: string, { url, publicKey }: UpdateFeed): Promise<string> {
  await mkdir(folder, { recursive: true });
  layOutPackage(folder, { version, updates: { feed: url, publicKey } });
  // A link does for this computer, and a hundred megabytes less go through the archive.
  const node = join(folder, version, basename(process.execPath));
  // A link can't be made where a file already has its name, so the one that was laid out goes
  // first.
  await rm(node);
  await symlink(process.execPath, node);
  return folder;
}

/** Ends an application that this test didn't start itself, by its browser. */
async function endBrowser(disk: string): Promise<void> {
  // The target of the link ends in a hyphen and the process number. The last hyphen counts, as a
  // computer's name may have its own: `my-pc-4242` gives 4242. Without a link nothing is ended.
  const lock = await readlink(join(disk, 'data', 'browser', 'SingletonLock')).catch(() => null);
  if (lock) process.kill(Number(lock.slice(lock.lastIndexOf('-') + 1)), 'SIGKILL');
}

const tabsOf = async (zarvo: ZarvoWindow): Promise<string[]> => {
  const state = await (await zarvo.page('strip')).evaluate(() => Reflect.get(window, 'zarvoTabs').state());
  return state.tabs.map(({ url }: { url: string }) => url);
};

test.runIf(process.platform === 'linux')(
  'a package offers a newer version, restarts into it with the same tabs, and has the commands of the service',
  async () => {
    const feed = await UpdateFeed.open();
    const disk = await newComputer();
    const installed = await makePackage(join(disk, 'zarvo'), '0.1.0', feed);
    const made = join(disk, 'made');
    await makePackage(join(made, 'zarvo'), '0.2.0', feed);
    execFileSync('tar', ['-cf', 'archive', 'zarvo'], { cwd: made });
    feed.offer('0.2.0', await readFile(join(made, 'archive')));

    const environment = { ZARVO_FIRST_UPDATE_CHECK_MS: '0' };
    const before = await openZarvo(disk, environment, join(installed, 'zarvo'));
    await (await before.page('strip')).evaluate(() =>
      Reflect.get(window, 'zarvoTabs').create({ url: '/accounts' }),
    );
    const tabs = await tabsOf(before);
    expect(tabs).toHaveLength(2);
    // With this tab marked, the steps below expect a second question, `Restart Zarvo?`, after the
    // first is answered.
    await (await before.page('tab')).evaluate(() => Reflect.get(window, 'zarvoTabs').update({ dirty: true }));

    await before.strip.getByRole('button', { name: 'Update' }).click();
    await before.screen.getByText('Restart Zarvo to update to 0.2.0?').waitFor();
    // Goes before the restart, so that a trace found afterwards can't be the one of the old
    // window.
    await rm(traceOf(disk));
    // Registered before the click: a step that fails after the restart would otherwise leave the
    // new application running.
    onTestFinished(() => endBrowser(disk));
    await before.screen.getByRole('button', { name: 'Restart now' }).click();
    await before.screen.getByText('Restart Zarvo?').waitFor();
    await before.screen.getByRole('button', { name: 'Continue' }).click();
    expect(await before.ended).toBe(0);

    const after = await windowOf(disk);
    expect(await tabsOf(after)).toEqual(tabs);
    const log = () => readFile(join(disk, 'data', 'logs', 'updates.log'), 'utf8');
    await expect.poll(log, PATIENCE).toContain('Zarvo 0.2.0 is the newest version');
    await after.screen.close({ runBeforeUnload: true });
    // The command below is to run after the application has ended, not beside it.
    await expect.poll(() => existsSync(join(disk, 'data', 'instance.sock')), PATIENCE).toBe(false);

    const command = execFileSync(join(installed, 'zarvo'), ['next-year'], {
      env: { ...process.env, ZARVO_USER_DATA_DIR: join(disk, 'data') },
    });
    expect(String(command)).toBe('There is no company yet. Create it in Zarvo first.\n');
  },
);
