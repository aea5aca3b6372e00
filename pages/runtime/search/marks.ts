import { readStoredText, writeStoredText } from '../stored-text';
import { searchList } from './search-readers';

// Marked rows stand in the address, so that a link to a list is a link to its marks. Hundreds of them would make it
// longer than a tab may keep: these stay in the tab's own storage, and the address names them.

const KEY = 'zarvo-marks';
const MOST_CHARACTERS = 6_000;
/** A way back may lead to earlier marks. */
const MOST_KEPT = 5;
/** What an id takes in the address beside its letters. */
const AROUND_ID = 9;

interface KeptMarks {
  name: string;
  ids: string[];
}

export function searchMarks(value: unknown): string[] {
  const listed = searchList(value);
  const [name = ''] = listed;
  if (!name.startsWith('~')) return listed;
  return keptMarks().find(kept => kept.name === name)?.ids ?? [];
}

/** The marks as the address holds them. */
export function addressMarks(ids: readonly string[]): readonly string[] {
  const length = ids.reduce((sum, id) => sum + id.length + AROUND_ID, 0);
  if (length <= MOST_CHARACTERS) return ids;
  const kept = keptMarks();
  const same = kept.find(
    marks => marks.ids.length === ids.length && marks.ids.every((id, at) => id === ids[at]),
  );
  if (same) return [same.name];
  const name = `~${Number(kept[0]?.name.slice(1) ?? 0) + 1}`;
  const next = [{ name, ids: [...ids] }, ...kept.slice(0, MOST_KEPT - 1)];
  return writeStoredText(KEY, JSON.stringify(next), 'sessionStorage') ? [name] : ids;
}

function keptMarks(): KeptMarks[] {
  const text = readStoredText(KEY, 'sessionStorage');
  try {
    return text ? JSON.parse(text) : [];
  } catch {
    return [];
  }
}
