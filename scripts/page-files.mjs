import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { discardSync } from '../packages/service/src/held-files.mjs';

// A window that is open during a build goes on with the pages that it began with, and asks for the files of a screen when
// that is first opened. File names carry their content's digest, so the pages of several builds can lie side by side.

/** Zarvo is closed at least once while so many builds are made, and then its window has newer pages. */
const KEPT_BUILDS = 10;

/**
 * Notes what a build has just written, and removes what none of the last builds wrote.
 * @param {string} dist
 * @param {string[]} written
 */
export function keepLastPages(dist, written) {
  const ui = join(dist, 'ui');
  const present = readdirSync(join(ui, 'assets')).map(name => `assets/${name}`);
  const earlier = existsSync(recordOf(dist)) ? readBuilds(dist) : [present];
  const builds = [written, ...earlier].slice(0, KEPT_BUILDS);
  const kept = new Set(builds.flat());
  for (const file of present) {
    if (!kept.has(file)) discardSync(join(ui, file));
  }
  writeFileSync(recordOf(dist), builds.map(files => files.join('\n')).join('\n\n'));
}

/** The files of the last build alone, by their paths in `ui`. @param {string} dist */
export function builtPageFiles(dist) {
  return readBuilds(dist)[0] ?? [];
}

/** What each build wrote, the last one first. @param {string} dist */
function readBuilds(dist) {
  return readFileSync(recordOf(dist), 'utf8')
    .split('\n\n')
    .map(files => files.split('\n'));
}

/** @param {string} dist */
function recordOf(dist) {
  return join(dist, '.pages');
}
