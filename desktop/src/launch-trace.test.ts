/*
 * Loads a small page into a tab of a test window and checks the lines that traceTab has written
 * about it. The trace module reads its environment variable once, while it loads, so the variable
 * is set first and the module imported afterwards, inside the test.
 */
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { BROWSER_WAIT_MS, openTestWindow } from '../testing/open-window';

/**
 * Of the three requests only the company's counts as data: the status is left out by name and the
 * logo isn't under /api/. The mark "other" lacks the prefix and must not be traced.
 */
const HTML = `<!doctype html><title>Tab</title><p>Menu
<script>
  Promise.all(['/api/zarvo/company', '/api/zarvo/runtime/status', '/logo.png'].map(path => fetch(path))).then(() => {
    performance.mark('other');
    performance.mark('zarvo:company');
    performance.mark('zarvo:menu-ready');
  });
</script>`;

test(
  'a tab tells its paints, its own marks and when its first data was there',
  async () => {
    const folder = await mkdtemp(join(tmpdir(), 'zarvo-trace-'));
    const file = join(folder, 'trace');
    vi.stubEnv('ZARVO_LAUNCH_TRACE', file);
    const { traceTab } = await import('./launch-trace');
    const open = await openTestWindow(HTML);
    const tab = open.window.createView('tab');
    traceTab(tab, 'tab');
    open.window.layout({ barHeight: 0, shown: 'tab', stripVisible: false, fullScreen: false });
    await tab.load('/');
    const lines = await vi.waitFor(
      async () => {
        const text = await readFile(file, 'utf8');
        // This line ends the last text that the page hands over, so once it is there the marks and
        // paints are too.
        expect(text).toContain('first-data-done');
        return text.split('\n').flatMap(line => (line ? [JSON.parse(line)] : []));
      },
      { timeout: BROWSER_WAIT_MS },
    );
    await open.close();
    await rm(folder, { recursive: true });

    const names = lines.filter(line => line.p === 'tab').map(line => line.name);
    expect(names).toEqual(expect.arrayContaining(['tab-navigate', 'tab-dom-ready', 'first-paint']));
    expect(names.slice(-3)).toEqual(['company', 'menu-ready', 'first-data-done']);
    expect(lines.at(-1).detail).toBe('1 requests');
    expect(Math.abs(lines.at(-1).t - Date.now())).toBeLessThan(BROWSER_WAIT_MS);
  },
  BROWSER_WAIT_MS,
);
