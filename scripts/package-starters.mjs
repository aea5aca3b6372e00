import { copyFileSync, mkdirSync, writeFileSync } from 'node:fs';
import { EOL } from 'node:os';
import { join } from 'node:path';
import { CURRENT_FILE, START_FILE } from '../desktop/src/platform/updates/release.mjs';
import { root } from './setup.mjs';

// What a package is started by, and its commands such as `zarvo next-year`. Both run the version that `current` names.

const STARTER = join(root, 'desktop', 'starter');

/** The commands for Windows, whose shell needs these ends of lines. */
const WINDOWS_COMMANDS = `@echo off
setlocal
if "%~1"=="" goto window
set /p version=<"%~dp0${CURRENT_FILE}"
"%~dp0%version%\\node.exe" "%~dp0%version%\\desktop\\service-command.js" %*
exit /b %errorlevel%
:window
start "" "%~dp0${START_FILE}"
`.replaceAll('\n', '\r\n');

const START = `"$program/node" --enable-source-maps "$program/desktop/main.js"`;

const SCRIPT = `folder=$(dirname "$(readlink -f "$0")")
read -r version < "$folder/${CURRENT_FILE}"
program=$folder/$version
[ $# = 0 ] || exec "$program/node" "$program/desktop/service-command.js" "$@"
`;

const LINUX_SCRIPT = `#!/bin/sh
${SCRIPT}export APPIMAGE="$folder/${START_FILE}"
exec ${START}
`;

/**
 * Finder starts no application whose script still runs, and Zarvo's second start brings its window to the front. What a
 * script leaves behind ends with it, unless it has a process group of its own, by `set -m`.
 */
const MAC_SCRIPT = `#!/bin/bash
${SCRIPT}set -m
${START} < /dev/null > /dev/null 2>&1 &
`;

/** @param {string} folder The package's. @param {string} version */
export function addStarters(folder, version) {
  writeFileSync(join(folder, CURRENT_FILE), version + EOL);
  if (process.platform === 'win32') {
    copyFileSync(join(STARTER, 'start-zarvo.exe'), join(folder, START_FILE));
    writeFileSync(join(folder, 'zarvo.cmd'), WINDOWS_COMMANDS);
  } else {
    const script = process.platform === 'darwin' ? MAC_SCRIPT : LINUX_SCRIPT;
    writeFileSync(join(folder, START_FILE), script, { mode: 0o755 });
  }
}

/**
 * The record by which Finder shows the folder as one icon. The window is the browser's, so this application has no
 * place of its own in the Dock.
 */
const APPLICATION = `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>
  <key>CFBundleIdentifier</key><string>zarvo.desktop</string>
  <key>CFBundleName</key><string>Zarvo</string>
  <key>CFBundlePackageType</key><string>APPL</string>
  <key>CFBundleExecutable</key><string>${START_FILE}</string>
  <key>CFBundleIconFile</key><string>zarvo</string>
  <key>LSUIElement</key><true/>
</dict>
</plist>
`;

/** Makes an application of macOS out of the folder around a package. @param {string} contents */
export function addApplication(contents) {
  writeFileSync(join(contents, 'Info.plist'), APPLICATION);
  const resources = join(contents, 'Resources');
  mkdirSync(resources);
  copyFileSync(join(STARTER, 'zarvo.icns'), join(resources, 'zarvo.icns'));
}
