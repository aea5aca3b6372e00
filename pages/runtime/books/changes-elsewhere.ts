import { type DatedTables, MAIN_DEVICE_MOVED } from '@zarvo/native-contract/dated-tables';
import { hostBridge } from '../host/bridges';
import { askStatusNow } from '../session/active-session';
import { refreshOutdated } from './query-cache';

/** What this page saves by itself is asked for anew at once, and has come after this time. */
const SETTLES_AFTER_MS = 200;

/**
 * Keeps what was read of the books as true as they are, whoever changes them; the answer ends that. `replaced` hears that
 * they are others than before.
 */
export function followChangesElsewhere(replaced: () => void): () => void {
  let heard: DatedTables = { at: 0, tables: [] };
  let timer: ReturnType<typeof setTimeout> | undefined;
  const pass = () => {
    timer = undefined;
    refreshOutdated(heard);
    heard = { at: 0, tables: [] };
  };
  const stopHearing = hostBridge()?.onBooksChanged?.(({ at, tables, books }) => {
    if (tables.includes(MAIN_DEVICE_MOVED)) askStatusNow();
    if (books) replaced();
    heard = { at: Math.max(at, heard.at), tables: [...heard.tables, ...tables] };
    timer ??= setTimeout(pass, SETTLES_AFTER_MS);
  });
  return () => {
    clearTimeout(timer);
    stopHearing?.();
  };
}
