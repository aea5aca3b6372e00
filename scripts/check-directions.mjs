import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, relative, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';

// Imports run one way. The linter finds circles between files; this finds imports that point the wrong way and
// folders beside each other that lean on each other in a circle.

const root = fileURLToPath(new URL('..', import.meta.url));
const PROCESSES = ['desktop', 'engine', 'control', 'reader'];
const PAGE_LEVELS = [
  ['runtime'],
  ['kit'],
  ['stores', 'frame', 'masters', 'stock', 'entry', 'bills', 'vouchers', 'photos', 'reports'],
  ['app'],
];
const PACKAGES = 'packages';
const ROOMS = [PACKAGES, ...PROCESSES, 'pages'];
const IMPORT = /(?:\bfrom\s*|\bimport\s*\(\s*|\bimport\s+)(['"])([^'"]+)\1/g;

/** Which folders beside a folder it imports from, each with one import that does so. @type {Map<string, Map<string, string>>} */
const leanings = new Map();

const problems = ROOMS.flatMap(room => sourceFiles(join(root, room))).flatMap(checkFile);
problems.push(...circles());
for (const problem of problems) console.error(problem);
process.exitCode = problems.length ? 1 : 0;
if (!problems.length) console.log('All imports point the right way.');

/** @param {string} folder @returns {string[]} */
function sourceFiles(folder) {
  return readdirSync(folder, { withFileTypes: true }).flatMap(entry => {
    if (['node_modules', 'dist'].includes(entry.name)) return [];
    const path = join(folder, entry.name);
    if (entry.isDirectory()) return sourceFiles(path);
    return /\.(ts|tsx|mjs)$/.test(entry.name) ? [path] : [];
  });
}

/** @param {string} file @returns {string[]} */
function checkFile(file) {
  if (/\.test\.tsx?$|[/\\]bench\b/.test(file)) return [];
  const from = relative(root, file).replaceAll('\\', '/');
  return [...readFileSync(file, 'utf8').matchAll(IMPORT)].flatMap(match => {
    const to = target(file, match[2] ?? '');
    if (to) noteLeaning(from, to);
    const reason = to && refusal(from, to);
    return reason ? [`${from} imports ${to}: ${reason}`] : [];
  });
}

/** Where an import of our own leads, as a path from the root; null for libraries. @param {string} file @param {string} name */
function target(file, name) {
  if (name.startsWith('~/')) return `pages/${name.slice(2)}`;
  if (name.startsWith('.')) return relative(root, resolve(dirname(file), name)).replaceAll('\\', '/');
  const own = /^@zarvo\/([^/]+)\/?(.*)$/.exec(name);
  if (!own) return null;
  const room = own[1] ?? '';
  return [...PROCESSES, 'pages'].includes(room) ? `${room}/src/${own[2]}` : `packages/${room}/src/${own[2]}`;
}

/** @param {string} from @param {string} to @returns {string | null} */
function refusal(from, to) {
  const [room = '', area = ''] = from.split('/');
  const [otherRoom = '', otherArea = ''] = to.split('/');
  if (room === PACKAGES && otherRoom !== PACKAGES)
    return 'packages serve the processes and need none of them';
  if (PROCESSES.includes(room) && otherRoom !== room && otherRoom !== PACKAGES) {
    const makesBooks = room === 'control' && /^engine\/src\/(new-books|next-year|found-books)$/.test(to);
    return makesBooks ? null : 'processes share packages and nothing else';
  }
  if (room !== 'pages') return null;
  // A test's engine answers with what the real one does.
  const isPage = area !== 'testing';
  if (otherRoom === PACKAGES) {
    return isPage && to.startsWith('packages/service/') ? 'pages have no Node.js' : null;
  }
  if (otherRoom !== 'pages') return 'pages know no process';
  if (level(otherArea) > level(area)) return `${area} stands below ${otherArea}`;
  return area !== otherArea && level(area) === 2 && /\/screen$/.test(to)
    ? 'a screen links to another area instead'
    : null;
}

/** @param {string} area */
function level(area) {
  const found = PAGE_LEVELS.findIndex(names => names.includes(area));
  return found < 0 ? PAGE_LEVELS.length : found;
}

/** @param {string} from @param {string} to */
function noteLeaning(from, to) {
  const [path, otherPath] = [from.split('/'), to.split('/')];
  const parting = path.findIndex((name, place) => name !== otherPath[place]);
  // What lies directly in the folder above is no folder: it may use them and serve them at once.
  if (parting < 0 || parting >= Math.min(path.length, otherPath.length) - 1) return;
  const folder = path.slice(0, parting + 1).join('/');
  const known = leanings.get(folder) ?? new Map();
  leanings.set(folder, known.set(otherPath.slice(0, parting + 1).join('/'), `${from} imports ${to}`));
}

/** @returns {string[]} */
function circles() {
  /** @type {string[]} */
  const found = [];
  /** @type {Set<string>} */
  const done = new Set();
  /** @param {string} folder @param {string[]} way */
  const follow = (folder, way) => {
    const start = way.indexOf(folder);
    if (start >= 0) {
      const steps = way.slice(start).map((from, place, all) => {
        return leanings.get(from)?.get(all[place + 1] ?? folder);
      });
      found.push(`Folders lean on each other in a circle:\n  ${steps.join('\n  ')}`);
    }
    if (start >= 0 || done.has(folder)) return;
    for (const next of leanings.get(folder)?.keys() ?? []) follow(next, [...way, folder]);
    done.add(folder);
  };
  for (const folder of leanings.keys()) follow(folder, []);
  return found;
}
