import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { keyPlaces, ownerFile } from './key-places';
import type { Platform } from './platform';
import { PrintBrowser } from './print-view';
import { listPrinters } from './printers';
import { openSecrets } from './secrets';
import { openUpdater } from './updates/open-updater';
import type { PackageUpdater } from './updates/package-updater';
import { browserBinary, isHeadless } from './window-start';

interface PlatformOptions {
  userData: string;
  /** The folder that the application's processes and pages were built into. */
  resources: string;
  environment?: NodeJS.ProcessEnv;
}

/** The platform on the user's own Chromium-family browser. */
export function browserPlatform({
  userData,
  resources,
  environment = process.env,
}: PlatformOptions): Platform {
  const headless = isHeadless(environment);
  let printing: PrintBrowser | null = null;
  let updater: PackageUpdater | null = null;

  return {
    userData,
    resources,
    temp: tmpdir(),
    printers: () => listPrinters(),
    openPrintView: (htmlFile, kind) => {
      printing ??= new PrintBrowser({
        binary: browserBinary(environment),
        profile: join(userData, 'print-browser'),
      });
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
      await updater?.end();
    },
  };
}
