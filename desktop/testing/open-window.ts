import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { chromium, type FrameLocator, type Page } from 'playwright';
import type { AppWindow, WindowOptions } from '../src/platform/platform';
import { startWindow } from '../src/platform/window-start';

export interface TestWindow {
  window: AppWindow;
  /** The window as its user has it: real keys, clicks and pictures. */
  screen: Page;
  frame(viewId: string): FrameLocator;
  close(): Promise<void>;
}

/** Scripts and pages are taken from where the processes are built. */
export const BUILT = fileURLToPath(new URL('../../dist/', import.meta.url));

/** How long tests wait for the browser, which may take its time on a busy machine. */
export const BROWSER_WAIT_MS = 60_000;

/** Opens a real window without a display. Every address shows the page given, with its path as the title. */
export async function openTestWindow(
  html: string,
  options: Partial<WindowOptions> = {},
): Promise<TestWindow> {
  const folder = await mkdtemp(join(tmpdir(), 'zarvo-window-'));
  const start = await startWindow({
    userData: folder,
    resources: BUILT,
    downloads: folder,
    title: 'Zarvo',
    width: 1000,
    height: 700,
    environment: { ...process.env, ZARVO_HEADLESS: '1', ZARVO_DEBUG_PORT: '0' },
  });
  if (!start) throw new Error('The folder has a window already');
  const window = await start.open({
    pageOrigin: PAGE_ORIGIN,
    serve: async () => ({ type: 'text/html; charset=utf-8', body: Buffer.from(html) }),
    bridge: {},
    keys: [],
    request: async () => undefined,
    ...options,
  });
  const screen = await watchScreen(folder);
  return {
    window,
    screen,
    frame: viewId => screen.frameLocator(`iframe[name="${viewId}"]`),
    close: async () => {
      await window.close();
      start.release();
      await rm(folder, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}

/** The window of a process on this user data folder that has its port for tests open. */
export async function watchScreen(userData: string): Promise<Page> {
  const [port = ''] = (await readFile(join(userData, 'browser', 'DevToolsActivePort'), 'utf8')).split('\n');
  const observer = await chromium.connectOverCDP(`http://127.0.0.1:${port}`, { noDefaults: true });
  const screen = observer.contexts()[0]?.pages()[0];
  if (!screen) throw new Error('The browser shows no window');
  // Without a listener, the test's own connection would agree to the window's closing.
  screen.on('dialog', () => undefined);
  return screen;
}
