/*
 * Prints through a real headless browser wrapped in a shell script, whose sleep plays the part of
 * a slow printer driver. The process therefore outlives the browser, and `printInKiosk` has to
 * wait for its end or give up.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { BROWSER_WAIT_MS } from '../../testing/open-window';
import { findBrowser } from './find-browser.mjs';
import { printInKiosk } from './kiosk-print';

test.skipIf(process.platform === 'win32')(
  'a print is done once the browser has handed it over, and has failed when it never does',
  async () => {
    const folder = await mkdtemp(join(tmpdir(), 'zarvo-kiosk-test-'));
    onTestFinished(() => rm(folder, { recursive: true, force: true, maxRetries: 5 }));
    const bill = join(folder, 'bill.html');
    await writeFile(bill, '<!doctype html><p>Bill');
    const print = async (driverSeconds: number, handOverMs?: number) => {
      const browser = join(folder, `browser-${driverSeconds}`);
      // The file `paper` appears only after the sleep, so finding it proves that the print waited
      // for the whole process.
      const script = `"${findBrowser()}" --headless "$@"; sleep ${driverSeconds}; echo done > "${folder}/paper"`;
      await writeFile(browser, `#!/bin/sh\n${script}\n`, { mode: 0o755 });
      await printInKiosk(browser, bill, 'report', '', handOverMs);
    };
    await print(1);
    expect(await readFile(join(folder, 'paper'), 'utf8')).toBe('done\n');
    // The driver needs 60 seconds but gets 100 ms, so closing runs out of time.
    await expect(print(60, 100)).rejects.toThrow('The printer did not take all pages in time.');
  },
  BROWSER_WAIT_MS,
);
