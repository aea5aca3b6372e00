import { readStoredText, writeStoredText } from '../stored-text';
import { searchList } from './search-readers';

// Marked rows stand in the address, so that a link to a list is a link to its marks. Hundreds of them would make it
// longer than a tab may keep: these stay in the tab's own storage, and the address names them.

const KEY = 'zarvo-marks';
const MOST_CHARACTERS = 6_000;
/** How many lists of marks are kept: a way back may lead to earlier ones, and more than one link may be on its way. */
const MOST_KEPT = 5;
/** How many characters an id takes in the address beside its own letters. */
const AROUND_ID = 9;

interface KeptMarks {
  name: string;
  ids: string[];
}

type Storage = 'sessionStorage' | 'localStorage';

export function searchMarks(value: unknown): string[] {
  const listed = searchList(value);
  const [name = ''] = listed;
  if (!name.startsWith('~')) return listed;
  return marksOf(name)?.ids ?? [];
}

/** The marks as the address holds them. */
export function addressMarks(ids: readonly string[]): readonly string[] {
  const length = ids.reduce((sum, id) => sum + id.length + AROUND_ID, 0);
  if (length <= MOST_CHARACTERS) return ids;
  const name = nameOf(ids);
  return keep({ name, ids: [...ids] }, 'sessionStorage') ? [name] : ids;
}

/**
 * Lets other tabs of this computer read the marks of a link. False for an address that holds its marks itself, which
 * any computer can read.
 */
export function shareMarks(address: string): boolean {
  // The name of kept marks begins with "~", which the address itself writes as "%7E".
  const choices = [...new URL(address).searchParams.values()].join();
  const named = [...choices.matchAll(/~[\da-z]+/g)].flatMap(([name]) => marksOf(name) ?? []);
  return named.map(marks => keep(marks, 'localStorage')).includes(true);
}

function marksOf(name: string): KeptMarks | undefined {
  const isWanted = (marks: KeptMarks) => marks.name === name;
  return keptMarks('sessionStorage').find(isWanted) ?? keptMarks('localStorage').find(isWanted);
}

function keep(marks: KeptMarks, storage: Storage): boolean {
  const kept = keptMarks(storage);
  if (kept.some(({ name }) => name === marks.name)) return true;
  return writeStoredText(KEY, JSON.stringify([marks, ...kept.slice(0, MOST_KEPT - 1)]), storage);
}

function keptMarks(storage: Storage): KeptMarks[] {
  const text = readStoredText(KEY, storage);
  try {
    return text ? JSON.parse(text) : [];
  } catch {
    return [];
  }
}

/**
 * The name under which marks are kept. It is made of the marks themselves, so that another tab has the same name for no
 * others.
 */
function nameOf(ids: readonly string[]): string {
  let [one, other] = [0x811c9dc5, 0x9e3779b9];
  for (const letter of ids.join()) {
    const code = letter.charCodeAt(0);
    one = Math.imul(one ^ code, 0x01000193);
    other = Math.imul(other ^ code, 0x85ebca6b);
    other ^= other >>> 13;
  }
  return `~${(one >>> 0).toString(36)}${(other >>> 0).toString(36)}`;
}
