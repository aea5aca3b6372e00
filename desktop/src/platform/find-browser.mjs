import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

// Plain JavaScript on Node's own modules: the first start calls it before any package is installed.

const NAMES = [
  'chromium',
  'google-chrome-stable',
  'google-chrome',
  'microsoft-edge-stable',
  'chromium-browser',
];

/**
 * The browser that the setting names, else the first Chromium-family browser on PATH.
 * @param {Record<string, string | undefined>} environment
 * @returns {string | null}
 */
export function findBrowser(environment = process.env) {
  const chosen = environment.ZARVO_BROWSER_BIN;
  if (chosen) return chosen;
  const folders = (environment.PATH ?? '').split(delimiter).filter(Boolean);
  return NAMES.flatMap(name => folders.map(folder => join(folder, name))).find(isExecutable) ?? null;
}

/** @param {string} file */
function isExecutable(file) {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
