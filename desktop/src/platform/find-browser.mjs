import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

// This is plain JavaScript on Node's own modules: the first start calls it before any package is installed.

const NAMES = [
  'chromium',
  'google-chrome-stable',
  'google-chrome',
  'microsoft-edge-stable',
  'chromium-browser',
];

const MAC_APPLICATIONS = ['Google Chrome', 'Microsoft Edge', 'Chromium'];

/** Where each browser lies under Windows' folders of programs. Every Windows comes with the first one. */
const WINDOWS_PROGRAMS = [
  ['Microsoft', 'Edge', 'Application', 'msedge.exe'],
  ['Google', 'Chrome', 'Application', 'chrome.exe'],
  ['Chromium', 'Application', 'chrome.exe'],
];

/**
 * The browser that the setting names, else the first Chromium-family browser on PATH or where installers put it.
 * @param {Record<string, string | undefined>} environment
 * @returns {string | null}
 */
export function findBrowser(environment = process.env, system = process.platform) {
  const chosen = environment.ZARVO_BROWSER_BIN;
  if (chosen) return chosen;
  const folders = (environment.PATH ?? '').split(delimiter).filter(Boolean);
  const onPath = NAMES.flatMap(name => folders.map(folder => join(folder, name)));
  return [...onPath, ...installPlaces(environment, system)].find(isExecutable) ?? null;
}

/** @param {Record<string, string | undefined>} environment @param {string} system */
function installPlaces({ HOME = '', ...environment }, system) {
  if (system === 'darwin') {
    return ['/Applications', join(HOME, 'Applications')].flatMap(folder =>
      MAC_APPLICATIONS.map(name => join(folder, `${name}.app`, 'Contents', 'MacOS', name)),
    );
  }
  if (system !== 'win32') return [];
  const roots = [environment['ProgramFiles(x86)'], environment.ProgramFiles, environment.LOCALAPPDATA];
  return WINDOWS_PROGRAMS.flatMap(program => roots.flatMap(root => (root ? [join(root, ...program)] : [])));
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
