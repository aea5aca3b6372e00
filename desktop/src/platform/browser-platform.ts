import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import { startBrowser } from './browser';
import { showFatalBox } from './fatal-box';
import { findBrowser } from './find-browser.mjs';
import { serveFirstPage } from './first-page';
import { makeFolder } from './folders';
import { emptyPage } from './host-page';
import { holdInstance, type Instance } from './instance';
import { keyPlaces, ownerFile } from './key-places';
import { readPageScripts } from './page-script';
import type { Platform, WindowOptions } from './platform';
import { PrintBrowser } from './print-view';
import { listPrinters } from './printers';
import { openSecrets } from './secrets';
import { openUpdater } from './updates/open-updater';
import type { PackageUpdater } from './updates/package-updater';
import { BrowserWindow } from './window';

interface PlatformOptions {
  userData: string;
  /** The folder that the application's processes and pages were built into. */
  resources: string;
  downloads?: string;
  /** ZARVO_BROWSER_BIN names the browser, ZARVO_HEADLESS=1 runs it without a display, ZARVO_DEBUG_PORT opens a port for tests. */
  environment?: NodeJS.ProcessEnv;
}

/** Written into a new profile: the window is an application's, not a browser's. */
const PREFERENCES = {
  download: { prompt_for_download: true },
  credentials_enable_service: false,
  profile: { password_manager_enabled: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
  translate: { enabled: false },
};

/** The platform on the user's own Chromium-family browser. */
export function browserPlatform({
  userData,
  resources,
  downloads = join(homedir(), 'Downloads'),
  environment = process.env,
}: PlatformOptions): Platform {
  const headless = environment.ZARVO_HEADLESS === '1';
  let instance: Instance | null = null;
  let printing: PrintBrowser | null = null;
  let updater: PackageUpdater | null = null;

  const browserBinary = (): string => {
    const binary = findBrowser(environment);
    if (binary) return binary;
    throw new Error(
      'Zarvo needs a browser to show its window. Install Chromium, Google Chrome or Microsoft Edge.',
    );
  };

  return {
    userData,
    resources,
    downloads,
    temp: tmpdir(),
    holdInstance: async onSecondStart => {
      await makeFolder(userData);
      instance = await holdInstance(userData, onSecondStart);
      return instance !== null;
    },
    fatalBox: async (title, text) => {
      console.error(`${title}: ${text}`);
      if (!headless) await showFatalBox(findBrowser(environment), title, text);
    },
    openWindow: async options => {
      checkDisplay(environment, headless);
      const firstPage = await serveFirstPage(emptyPage(options.title, options.background));
      try {
        const [scripts, browser] = await Promise.all([
          readPageScripts(resources),
          startBrowser({
            binary: browserBinary(),
            profile: join(userData, 'browser'),
            headless,
            preferences: PREFERENCES,
            arguments: windowArguments(firstPage.url, options, environment.ZARVO_DEBUG_PORT),
          }),
        ]);
        return await BrowserWindow.open(browser, { ...options, scripts, headless, downloads });
      } finally {
        firstPage.close();
      }
    },
    printers: () => listPrinters(),
    openPrintView: (htmlFile, kind) => {
      printing ??= new PrintBrowser({ binary: browserBinary(), profile: join(userData, 'print-browser') });
      return printing.open(htmlFile, kind);
    },
    // A run without a display has no keyring, or not one that it should fill.
    secrets: openSecrets(headless ? [ownerFile(userData)] : keyPlaces(userData)),
    openUpdater: async log => {
      updater = await openUpdater(resources, environment, log);
      return updater;
    },
    close: async () => {
      await printing?.close();
      instance?.release();
      await updater?.end();
    },
  };
}

function windowArguments(url: string, { width, height }: WindowOptions, debugPort?: string): string[] {
  return [
    `--app=${url}`,
    `--window-size=${width},${height}`,
    '--class=Zarvo',
    ...(debugPort ? [`--remote-debugging-port=${debugPort}`] : []),
  ];
}

function checkDisplay({ DISPLAY, WAYLAND_DISPLAY }: NodeJS.ProcessEnv, headless: boolean): void {
  if (headless || process.platform !== 'linux' || DISPLAY || WAYLAND_DISPLAY) return;
  throw new Error('There is no display for the window. Set ZARVO_HEADLESS=1 to run without one.');
}
