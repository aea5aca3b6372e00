import { once } from 'node:events';
import { createServer, type Socket } from 'node:net';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { startBrowser } from './browser';
import { findBrowser } from './find-browser.mjs';
import { makeFolder } from './folders';
import { hostPage } from './host-page';
import { type Answer, holdInstance } from './instance';
import { readPageScripts } from './page-script';
import type { AppWindow, WindowOptions } from './platform';
import { keepLook, readLook, type WindowLook } from './window-look';

// The browser takes longest of all at a start, so this comes before everything else, and needs little of the program.

interface WindowStartOptions {
  userData: string;
  /** The folder that the application's processes and pages were built into. */
  resources: string;
  downloads?: string;
  title: string;
  width: number;
  height: number;
  /** ZARVO_BROWSER_BIN names the browser, ZARVO_HEADLESS=1 runs it without a display, ZARVO_DEBUG_PORT opens a port for tests. */
  environment?: NodeJS.ProcessEnv;
}

/** A window on its way: it shows, but has no views yet. */
export interface WindowStart {
  open(options: WindowOptions): Promise<AppWindow>;
  /** Lets another instance have the user data. */
  release(): void;
}

/** Settings of a new profile: the window is an application's, not a browser's. */
const PREFERENCES = {
  download: { prompt_for_download: true },
  credentials_enable_service: false,
  profile: { password_manager_enabled: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
  translate: { enabled: false },
};

/** Starts the window; null when another instance runs on the same user data, whose window then comes to the front. */
export async function startWindow(options: WindowStartOptions): Promise<WindowStart | null> {
  const {
    userData,
    resources,
    downloads = join(homedir(), 'Downloads'),
    environment = process.env,
  } = options;
  const headless = isHeadless(environment);
  checkDisplay(environment, headless);
  const binary = browserBinary(environment);
  let window: AppWindow | undefined;
  let isEnding = () => false;
  const show = async (): Promise<Answer> => {
    if (isEnding()) throw new Error('The window is about to close');
    await window?.toFront();
    return headless ? 'no window' : 'shown';
  };
  makeFolder(userData);
  const page = hostPage(options.title, readLook(userData));
  const [instance, server] = await Promise.all([holdInstance(userData, show), servePage(page)]);
  if (!instance) {
    server.close();
    return null;
  }

  const starting = startBrowser({
    binary,
    profile: join(userData, 'browser'),
    headless,
    preferences: PREFERENCES,
    arguments: windowArguments(server.url, options, environment.ZARVO_DEBUG_PORT),
  });
  // Whoever opens the window learns of a failure.
  starting.catch(() => undefined);
  return {
    open: async wanted => {
      if (wanted.isEnding) isEnding = wanted.isEnding;
      const [browser, scripts, { BrowserWindow }] = await Promise.all([
        starting,
        readPageScripts(resources),
        import('./window'),
      ]);
      const host = { url: server.url, page };
      const keep = (look: WindowLook): void => keepLook(userData, look);
      window = await BrowserWindow.open(browser, {
        ...wanted,
        host,
        scripts,
        headless,
        downloads,
        keepLook: keep,
      });
      server.close();
      return window;
    },
    release: () => instance.release(),
  };
}

/**
 * Serves the window's page, which the browser can ask for before it answers anything else; later requests for it need
 * no server. Reading Node's own server of pages would hold up the start.
 */
async function servePage(html: string): Promise<{ url: string; close(): void }> {
  const head = ['HTTP/1.1 200 OK', 'Content-Type: text/html; charset=utf-8', 'Connection: close'];
  const sockets = new Set<Socket>();
  const server = createServer(socket => {
    sockets.add(socket);
    socket.on('error', () => undefined).on('close', () => sockets.delete(socket));
    socket.once('data', () => socket.end(`${head.join('\r\n')}\r\n\r\n${html}`));
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const address = server.address();
  return {
    url: `http://zarvo.localhost:${typeof address === 'object' && address?.port}/`,
    close: () => {
      server.close();
      for (const socket of sockets) socket.destroy();
    },
  };
}

function windowArguments(url: string, { width, height }: WindowStartOptions, debugPort?: string): string[] {
  return [
    `--app=${url}`,
    `--window-size=${width},${height}`,
    '--class=Zarvo',
    ...(debugPort ? [`--remote-debugging-port=${debugPort}`] : []),
  ];
}

export function isHeadless({ ZARVO_HEADLESS }: NodeJS.ProcessEnv): boolean {
  return ZARVO_HEADLESS === '1';
}

export function browserBinary(environment: NodeJS.ProcessEnv): string {
  const binary = findBrowser(environment);
  if (binary) return binary;
  throw new Error(
    'Zarvo needs a browser to show its window. Install Chromium, Google Chrome or Microsoft Edge.',
  );
}

function checkDisplay({ DISPLAY, WAYLAND_DISPLAY }: NodeJS.ProcessEnv, headless: boolean): void {
  if (headless || process.platform !== 'linux' || DISPLAY || WAYLAND_DISPLAY) return;
  throw new Error('There is no display for the window. Set ZARVO_HEADLESS=1 to run without one.');
}
